import { create } from 'zustand'
import { readText, writeText } from './storedText'

export interface TokenPair {
  token: string
  refresh_token?: string | null
}

const ACCESS_KEY = 'kv.token'
const REFRESH_KEY = 'kv.refresh'

/** In memory for the run. Storage is read once and then only written. */
let access = readText(ACCESS_KEY)
let refresh = readText(REFRESH_KEY)

/** Whether an access token is held: with one the app works against the server, without one it shows samples. */
export const useTokenStore = create<{ has: boolean }>(() => ({ has: !!access }))
export const hasSession = (): boolean => useTokenStore.getState().has

export const getAccessToken = async (): Promise<string | null> => access
export const getRefreshToken = async (): Promise<string | null> => refresh

/** Takes a new pair; without one the tokens are gone. */
export async function storeTokens(pair?: TokenPair | null): Promise<void> {
  access = pair?.token || null
  refresh = pair?.refresh_token || null
  writeText(ACCESS_KEY, access)
  writeText(REFRESH_KEY, refresh)
  useTokenStore.setState({ has: !!access })
}
