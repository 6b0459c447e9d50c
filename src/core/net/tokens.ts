import { create } from 'zustand'
import { phoneText } from '#/lib/keptStore'
import { readText, writeText } from '#/lib/storedText'

export interface TokenPair {
  token: string
  refresh_token?: string | null
}

const ACCESS_KEY = phoneText('kv.token')
const REFRESH_KEY = phoneText('kv.refresh')

/** In memory for the run. Storage is read once and then only written. */
let access = readText(ACCESS_KEY)
let refresh = readText(REFRESH_KEY)
/** What this tab has left in storage: an older token than its own, where storage was full. */
let left = access

interface TokenState {
  /** Whether an access token is held: with one the app works against the server, without one it shows samples. */
  has: boolean
  /** Another number whenever somebody has come in or gone: what was begun before is not theirs. A renewed token is the same visit. */
  visit: number
}
export const useTokenStore = create<TokenState>(() => ({ has: !!access, visit: 0 }))
export const hasSession = (): boolean => useTokenStore.getState().has
export const useHasSession = (): boolean => useTokenStore(({ has }) => has)
export const currentVisit = (): number => useTokenStore.getState().visit

export const getAccessToken = async (): Promise<string | null> => access
export const getRefreshToken = async (): Promise<string | null> => refresh

function hold(pair: TokenPair | null | undefined, visit: number): void {
  access = pair?.token || null
  refresh = pair?.refresh_token || null
  writeText(ACCESS_KEY, access)
  writeText(REFRESH_KEY, refresh)
  left = readText(ACCESS_KEY)
  useTokenStore.setState({ has: !!access, visit })
}

/** Takes the pair of somebody who enters; without one the tokens are gone. Whose they are changes with them in `enterAccount`. */
export async function storeTokens(pair?: TokenPair | null): Promise<void> {
  hold(pair, currentVisit() + 1)
}

/** The same person's next pair. */
export const renewTokens = (pair: TokenPair): void => hold(pair, currentVisit())

/** Takes over the pair that another tab of this browser has got since. False: there is none. */
export function takeKeptPair(): boolean {
  const token = readText(ACCESS_KEY)
  if (!token || token === access || token === left) return false
  renewTokens({ token, refresh_token: readText(REFRESH_KEY) })
  return true
}
