import { create } from 'zustand'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'

export interface TokenPair {
  token: string
  refresh_token?: string | null
}

const ACCESS_KEY = phoneKey('kv.token')
const REFRESH_KEY = phoneKey('kv.refresh')

/** Kept in memory. Storage is read once and then only written. */
let access = readText(ACCESS_KEY)
let refresh = readText(REFRESH_KEY)
/** The access token in storage after this tab's last write. If storage was full, it is an older one. */
let left = access

interface TokenState {
  /** Whether there is an access token: see `hasSession`. */
  has: boolean
  /** Changes whenever a user signs in or out, so that earlier requests can be recognised. Refreshing the token doesn't change it. */
  sessionId: number
}
export const useTokenStore = create<TokenState>(() => ({ has: !!access, sessionId: 0 }))
/**
 * Whether the user is signed in to the server. Otherwise they see samples, and their earnings and purchases exist only on this phone. Don't
 * ask before a call: `apiRequest` throws without a session.
 */
export const hasSession = (): boolean => useTokenStore.getState().has
export const useHasSession = (): boolean => useTokenStore(({ has }) => has)
export const currentSessionId = (): number => useTokenStore.getState().sessionId

export const getAccessToken = async (): Promise<string | null> => access
export const getRefreshToken = async (): Promise<string | null> => refresh

function setTokens(pair: TokenPair | null | undefined, sessionId: number): void {
  access = pair?.token || null
  refresh = pair?.refresh_token || null
  writeText(ACCESS_KEY, access)
  writeText(REFRESH_KEY, refresh)
  left = readText(ACCESS_KEY)
  useTokenStore.setState({ has: !!access, sessionId })
}

/**
 * Stores the tokens of a user who signs in; without an argument, removes them. `enterAccount` changes the owner of the stored data at the
 * same time.
 */
export async function storeTokens(pair?: TokenPair | null): Promise<void> {
  setTokens(pair, currentSessionId() + 1)
}

/** Stores refreshed tokens of the same user. */
export const renewTokens = (pair: TokenPair): void => setTokens(pair, currentSessionId())

/** Takes over tokens that another tab has refreshed. False: there are none. */
export function adoptStoredTokens(): boolean {
  const token = readText(ACCESS_KEY)
  if (!token || token === access || token === left) return false
  renewTokens({ token, refresh_token: readText(REFRESH_KEY) })
  return true
}
