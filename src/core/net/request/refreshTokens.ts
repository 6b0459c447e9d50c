import { buildSettings } from '#/core/build/buildSettings'
import { serverNow } from '#/core/clock/serverClock'
import { isNative } from '#/core/device/nativeShell'
import { restartApp } from '#/core/session/restartApp'
import { useSessionStore } from '#/core/session/sessionStore'
import { adoptStoredTokens, getAccessToken, getRefreshToken, hasSession, renewTokens, storeTokens } from '#/core/session/tokens'
import { isOwnerChangedInOtherTab } from '#/core/storage/persistedStore'
import { fieldsOf, textOf } from '#/lib/readFields'
import { pause, SECOND } from '#/lib/time'
import { dedupe } from './dedupe'
import { noteBan } from './errorEffects'
import { isPage, parseReplyBody } from './replyBody'
import { clientHeaders } from './requestHeaders'

/** Whether there is a newer access token than the refused one, or a refresh produces one. */
export async function renewed(refused: string): Promise<boolean> {
  const token = await getAccessToken()
  return token !== null && (refused !== `Bearer ${token}` || (await refreshTokens()))
}

const MAX_WAIT_MS = 20 * SECOND
/** Interval at which the stored tokens are checked for another tab's refresh. */
const OTHER_TAB_MS = SECOND / 2

/** Refreshes the tokens once for all concurrent callers. True if there is a new token. */
export const refreshTokens = dedupe(refresh)

/** Other browser tabs share the tokens, and a refresh token works once, so tabs take turns if the browser supports locks. */
const turns = typeof navigator === 'object' ? navigator.locks : undefined
const mayHaveOtherTabs = typeof navigator === 'object' && !isNative

/** If another user has signed in in another tab, the stored data is theirs, so this tab restarts. */
function restartForOtherUser(): boolean {
  if (!isOwnerChangedInOtherTab()) return false
  restartApp()
  return true
}

async function refresh(): Promise<boolean> {
  if (!turns) return renew()
  // A tab that the browser has suspended may hold the lock for hours.
  return turns.request('kv.refresh', { signal: AbortSignal.timeout(MAX_WAIT_MS) }, renew).catch(() => false)
}

async function renew(): Promise<boolean> {
  if (restartForOtherUser()) return false
  if (adoptStoredTokens()) return true
  const refreshToken = await getRefreshToken()
  if (!refreshToken) return false
  try {
    const response = await fetch(`${buildSettings.apiRoot}/auth/refresh`, {
      method: 'POST',
      headers: [...clientHeaders, ['Accept', 'application/json'], ['Content-Type', 'application/json']],
      body: JSON.stringify({ refresh_token: refreshToken }),
      // All requests with the old token wait for this one.
      signal: AbortSignal.timeout(MAX_WAIT_MS),
    })
    const body = parseReplyBody(await response.text())
    const pair = fieldsOf(response.ok ? body : null)
    const token = textOf(pair.token)
    // The user has signed in or out meanwhile, so the response belongs to obsolete tokens.
    if ((await getRefreshToken()) !== refreshToken) return (await getAccessToken()) !== null
    if (restartForOtherUser()) return false
    // The ban screen explains it, so the account stays on the phone.
    if (noteBan(body)) return false
    if (token) renewTokens({ token, refresh_token: textOf(pair.refresh_token) })
    else if ((response.status === 401 || response.status === 403) && !isPage(body)) {
      // Without locks, the response to another tab may still be pending.
      for (let looks = mayHaveOtherTabs && !turns ? MAX_WAIT_MS / OTHER_TAB_MS : 0; ; looks--) {
        if ((await getRefreshToken()) !== refreshToken) return hasSession()
        if (restartForOtherUser()) return false
        if (adoptStoredTokens()) return true
        if (looks <= 0) break
        await pause(OTHER_TAB_MS)
      }
      await signOutLocally()
    }
    return !!token
  } catch {
    return false
  }
}

async function signOutLocally(): Promise<void> {
  await storeTokens()
  const { guestAt, username, known } = useSessionStore.getState()
  // Only this offer brings a guest back.
  const guest = { name: '', photo: null, masked: username ?? '', identity: null, guest: true }
  const isGuest = guestAt !== null
  useSessionStore.setState({
    userId: null,
    identity: null,
    username: null,
    guestAt: null,
    endedAt: serverNow(),
    known: isGuest ? guest : known,
  })
}
