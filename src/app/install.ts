import { useEffect } from 'react'
import { canOpenQuickStart } from '#/account/setup/quickStartGate'
import { nativePlugin } from '#/core/device/nativeShell'
import { inviteCodeFromLink, inviteCodeFromReferrer, routeForLink } from '#/core/links/deepLinks'
import { apiRequest } from '#/core/net/request/apiClient'
import { useSessionStore } from '#/core/session/sessionStore'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { usePendingActionStore } from '#/discovery/pendingActionStore'
import { fieldsOf, textOf } from '#/lib/readFields'
import { useReferralStore } from '#/rewards/invites/referralStore'
import { hasEntered } from './session/hasEntered'

const STAMP = phoneKey('kv.install.stamp')
const OPENED = phoneKey('kv.install.opened')
const PINNED = phoneKey('kv.install.pinned')
/** The code from the store, or the route of a link without one. The store sends it at every start, also after the server has refused it. */
const REFERRER = phoneKey('kv.install.referrer')

/** The stamp that the download page has added to this installation, from which the server knows who shared the link. */
async function installStamp(): Promise<string | null> {
  const known = readText(STAMP)
  if (known) return known
  try {
    const answer = await nativePlugin<{ get: () => Promise<{ stamp?: string }> }>('InstallStamp')?.get()
    if (!/^[a-z0-9]{6,12}$/.test(answer?.stamp ?? '')) return null
    writeText(STAMP, answer!.stamp)
    return answer!.stamp!
  } catch {
    return null
  }
}

const ONCE = { method: 'POST', changes: [], once: true } as const

async function reportInstall(): Promise<void> {
  const stamp = await installStamp()
  if (!stamp || readText(OPENED) === stamp) return
  const { data } = fieldsOf(await apiRequest('/app/install', { ...ONCE, json: { stamp } }))
  writeText(OPENED, stamp)
  const invite = textOf(fieldsOf(data).invite)
  if (invite) useReferralStore.getState().capture(invite, 'referrer')
}

async function reportOwner(userId: string): Promise<void> {
  const stamp = await installStamp()
  const pinned = (readText(PINNED) ?? '').split(',').filter(Boolean)
  if (!stamp || pinned.includes(userId)) return
  await apiRequest('/me/install', { ...ONCE, json: { stamp } })
  writeText(PINNED, [...pinned, userId].join(','))
}

/** Reports this installation once, and each account on it once. Failed requests are repeated at the next start. */
export function useInstallStamp(): void {
  const userId = useSessionStore((session) => session.userId)
  useEffect(() => void reportInstall().catch(() => {}), [])
  useEffect(() => {
    if (userId) reportOwner(userId).catch(() => {})
  }, [userId])
}

async function captureReferrer(): Promise<void> {
  const answer = await nativePlugin<{ get: () => Promise<{ referrer?: string }> }>('InstallReferrer')?.get()
  if (!answer?.referrer) return
  const query = new URLSearchParams(answer.referrer)
  const candidate = query.get('i') ?? query.get('ref') ?? query.get('invite')
  const link = query.get('url') ?? answer.referrer
  const code = (candidate && inviteCodeFromReferrer(candidate)) || inviteCodeFromLink(link)
  const route = routeForLink(link)
  const found = code ?? route
  if (!found || readText(REFERRER) === found) return
  writeText(REFERRER, found)
  if (code) useReferralStore.getState().capture(code, 'referrer')
  // A link to a friend's table or post opens after the first steps, which the user may have reached before this answer.
  if (route && (!hasEntered() || canOpenQuickStart())) usePendingActionStore.getState().park(route, true)
}

/** Saves the invite code and the link with which the store page was opened. */
export function useInstallReferrer(): void {
  useEffect(() => void captureReferrer().catch(() => {}), [])
}
