import { useSessionStore } from '#/core/session/sessionStore'

/** Whether a user is signed in, with an account or as a guest. */
export const hasEntered = ({ userId, guestAt } = useSessionStore.getState()): boolean => !!userId || !!guestAt
