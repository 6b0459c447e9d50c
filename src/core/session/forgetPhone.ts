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

/** The tokens of an account that has left this phone, until the server knows. */
const OPEN = phoneKey('kv.forgetting')
/** A user who signs in meanwhile waits for this. */
const TIMEOUT_MS = 6 * SECOND

interface Open extends TokenPair {
  userId: string | null
  /** The user has only signed out, so the phone stays among those that the account knows. */
  staysKnown: boolean
}

/** Removes this phone from the account's devices, which also ends its session. False: the server hasn't answered. */
export async function forgetPhone(): Promise<boolean> {
  return !hasSession() || (await removeDevice((await getDeviceId()).id, { keepalive: true })).ok
}

/** Lets a later start finish `forgetPhone`, or `logout` if the phone stays known. */
export async function endSessionLater(staysKnown = false): Promise<void> {
  const { userId } = useSessionStore.getState()
  writeJson(OPEN, { userId, staysKnown, token: await getAccessToken(), refresh_token: await getRefreshToken() })
}

function readOpen(): Open | null {
  const { userId, staysKnown, token, refresh_token } = fieldsOf(readJson(OPEN))
  if (!textOf(token)) return null
  return { userId: textOf(userId), staysKnown: staysKnown === true, token: token as string, refresh_token: textOf(refresh_token) }
}

const isOver = (error: unknown) => error instanceof ApiError && [401, 403, 404].includes(error.status)

async function endSession({ token, staysKnown }: Open): Promise<void> {
  const { id } = await getDeviceId()
  const options = { changes: [], timeout: TIMEOUT_MS, headers: { Authorization: `Bearer ${token}`, 'X-Device-Id': id } }
  if (staysKnown) await apiRequest('/auth/logout', { method: 'POST', ...options })
  else await apiRequest(`/auth/devices/${encodeURIComponent(id)}`, { method: 'DELETE', ...options })
}

async function fetchNewTokens(open: Open): Promise<Open> {
  const { refresh_token } = open
  const isValidResponse = (response: unknown) => !!textOf(fieldsOf(response).token)
  const options = { json: { refresh_token }, headers: WITHOUT_TOKEN, timeout: TIMEOUT_MS }
  const pair = (await apiRequest('/auth/refresh', { method: 'POST', changes: [], once: true, isValidResponse, ...options })) as TokenPair
  const renewed = { ...open, ...pair }
  writeJson(OPEN, renewed)
  return renewed
}

const finish = dedupe(async (): Promise<void> => {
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

let latest = Promise.resolve()
/** Ends the session of an account that the user left without a network. Never fails. */
export function finishForgetting(): Promise<void> {
  latest = finish()
  return latest
}

/**
 * For a sign-in, which may be to the same account: a request that is on its way could end the new session. Starts none, because on a slow
 * connection the user would wait for it.
 */
export const untilForgettingEnds = (): Promise<void> => latest
