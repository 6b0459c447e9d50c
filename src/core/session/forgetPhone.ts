import { apiRequest, WITHOUT_TOKEN } from '#/core/net/request/apiClient'
import { ApiError } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { phoneKey } from '#/core/storage/persistedStore'
import { readJson, removeText, writeJson } from '#/core/storage/storedText'
import { fieldsOf, textOf } from '#/lib/readFields'
import { SECOND } from '#/lib/time'
import { getDeviceId } from './deviceId'
import { removeDevice } from './deviceSessionsApi'
import { currentAccountId, useSessionStore } from './sessionStore'
import { getAccessToken, getRefreshToken, hasSession, type TokenPair } from './tokens'

/** The tokens of an account that was removed from this phone, until the server knows. */
const OPEN = phoneKey('kv.forgetting')
/** A user who signs in waits for this. */
const TIMEOUT_MS = 6 * SECOND

interface Open extends TokenPair {
  userId: string | null
}

/** Removes this phone from the account's devices, which also ends its session. False: the server hasn't answered. */
export async function forgetPhone(): Promise<boolean> {
  return !hasSession() || (await removeDevice((await getDeviceId()).id, { keepalive: true })).ok
}

/** Lets a later start finish `forgetPhone`. */
export async function forgetPhoneLater(): Promise<void> {
  const { userId } = useSessionStore.getState()
  writeJson(OPEN, { userId, token: await getAccessToken(), refresh_token: await getRefreshToken() })
}

function readOpen(): Open | null {
  const { userId, token, refresh_token } = fieldsOf(readJson(OPEN))
  return textOf(token) ? { userId: textOf(userId), token: token as string, refresh_token: textOf(refresh_token) } : null
}

const isOver = (error: unknown) => error instanceof ApiError && [401, 403, 404].includes(error.status)

async function endSession({ token }: TokenPair): Promise<void> {
  const path = `/auth/devices/${encodeURIComponent((await getDeviceId()).id)}`
  const headers = { Authorization: `Bearer ${token}` }
  await apiRequest(path, { method: 'DELETE', changes: [], timeout: TIMEOUT_MS, headers })
}

async function fetchNewTokens({ userId, refresh_token }: Open): Promise<TokenPair> {
  const isValidResponse = (response: unknown) => !!textOf(fieldsOf(response).token)
  const options = { json: { refresh_token }, headers: WITHOUT_TOKEN, timeout: TIMEOUT_MS }
  const pair = (await apiRequest('/auth/refresh', { method: 'POST', changes: [], once: true, isValidResponse, ...options })) as TokenPair
  writeJson(OPEN, { ...pair, userId })
  return pair
}

/**
 * Finishes removing this phone from an account that the user left without a network. Must end before a sign-in, which may be to the same
 * account. Never fails.
 */
export const finishForgetting = dedupe(async (): Promise<void> => {
  const open = readOpen()
  if (!open) return
  // The user has signed in to the account again, so this phone stays among its devices.
  if (open.userId && open.userId === currentAccountId()) return removeText(OPEN)
  try {
    await endSession(open).catch(async (error) => {
      if (error instanceof ApiError && error.status === 401 && open.refresh_token) return endSession(await fetchNewTokens(open))
      throw error
    })
    removeText(OPEN)
  } catch (error) {
    if (isOver(error)) removeText(OPEN)
  }
})
