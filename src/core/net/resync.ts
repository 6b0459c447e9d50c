/** Lets screens ask for the session sync, which stands above them in the shell. */
interface SessionSync {
  resync: () => Promise<void>
  refresh: () => Promise<void>
}

let sync: SessionSync | null = null
export const provideSessionSync = (given: SessionSync): void => {
  sync = given
}

/** Brings the app in line with the server after a sign-in. */
export const resyncSession = async (): Promise<void> => sync?.resync()

/** Reads the account again: its standing, profile, balances and counts. */
export const refreshMe = async (): Promise<void> => sync?.refresh()
