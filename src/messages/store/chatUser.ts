import { useSessionStore } from '#/core/net/sessionStore'

/** Whose conversations these are; -1: nobody's whom the server knows. */
export const chatUser = (): number => Number(useSessionStore.getState().userId) || -1
