/** Ends the quiz from outside, without bringing its code to who plays none. */
export const quitQuiz = async () => (await import('./quizStore')).useQuizStore.getState().quit()
