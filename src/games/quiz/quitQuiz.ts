/** Ends the quiz from outside. The dynamic import keeps the quiz's code away from users who don't play it. */
export const quitQuiz = async () => (await import('./quizStore')).useQuizStore.getState().quit()
