/** Gives lower layers access to `app/session/sessionSync.ts`. */
interface SessionSync {
  resync: () => Promise<void>
  /** Resolves to false if it fails. */
  refresh: (onlyStanding?: boolean) => Promise<unknown>
}

let sync: SessionSync | null = null
export const provideSessionSync = (given: SessionSync): void => {
  sync = given
}

/** Syncs the app with the server after a sign-in. */
export const resyncSession = async (): Promise<void> => sync?.resync()

/** Reloads the account: its standing, profile, balances and counts. Returns false if that failed. */
export const refreshMe = async (): Promise<boolean> => (await sync?.refresh()) !== false

/** Reloads only the account's standing, which takes a single request. */
export const refreshStanding = async (): Promise<boolean> => (await sync?.refresh(true)) !== false
