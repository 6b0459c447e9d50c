/** Gives lower layers access to `app/session/sessionSync.ts`. */
interface SessionSync {
  resync: () => Promise<void>
  /** Resolves to false if it fails. */
  refresh: (withLists: boolean) => Promise<unknown>
}

let sync: SessionSync | null = null
export const provideSessionSync = (given: SessionSync): void => {
  sync = given
}

/** Syncs the app with the server after a sign-in. */
export const resyncSession = async (): Promise<void> => sync?.resync()

/** Reloads the account and the user's lists, which takes some twenty requests. Returns false if the first one failed. */
export const refreshMe = async (): Promise<boolean> => (await sync?.refresh(true)) !== false

/** Reloads only the account and what many screens show, such as follows. Returns false if the account failed. */
export const refreshAccount = async (): Promise<boolean> => (await sync?.refresh(false)) !== false
