import { useSessionStore } from '#/core/net/sessionStore'

/** A guest may make posts before they have an account. By when they came in they are known in it, too. */
const guest = () => {
  const { guestAt } = useSessionStore.getState()
  return guestAt === null ? null : `guest ${guestAt}`
}

/** For whom this phone keeps what is made now. */
export const keptFor = (): string | null => useSessionStore.getState().userId ?? guest()
export const isKeptForMe = (owner: unknown): boolean => owner === keptFor() || (!!owner && owner === guest())
