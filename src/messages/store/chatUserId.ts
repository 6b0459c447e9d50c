import { useSessionStore } from '#/core/session/sessionStore'

/** Id of the user whose conversations these are; -1 if the server doesn't know the user. */
export const chatUserId = (): number => Number(useSessionStore.getState().userId) || -1
