/** Ends the quiz that covers the games tab, if there is one. The dynamic import keeps the quiz's code away from users who don't play it. */
export const closeQuiz = async () => (await import('./store/quizStore')).useQuizStore.getState().quit()
