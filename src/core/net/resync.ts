/** Lets screens ask for the session sync, which stands above them in the shell. */
interface SessionSync {
  resync: () => Promise<void>
  refresh: () => Promise<void>
  catchUp: () => Promise<void>
}

let sync: SessionSync | null = null
export const provideSessionSync = (given: SessionSync): void => {
  sync = given
}

/** Brings the app in line with the server after a sign-in. */
export const resyncSession = async (): Promise<void> => sync?.resync()

/** Reads the account again: its standing, profile, balances and counts. */
export const refreshMe = async (): Promise<void> => sync?.refresh()

/** For who is about to build on what stands here: the account is read again first where the last reading is some minutes old. Never fails. */
export const catchUpMe = async (): Promise<void> => sync?.catchUp()
