import { type Bootstrap, useBootstrapStore } from '#/account/bootstrapStore'
import { useCountsStore } from '#/account/countsStore'
import { applyServerSettings, startSettingsSync } from '#/account/settingsSync'
import { distributionChannel } from '#/core/device/distribution'
import { parseAccess, useAccessStore } from '#/core/net/accessStore'
import { type AccountNotice, type Sanction, useAccountStore } from '#/core/net/accountStore'
import { apiRequest, setClientHeaders } from '#/core/net/apiClient'
import { getDeviceId } from '#/core/net/deviceId'
import { provideSessionSync } from '#/core/net/resync'
import { useSessionStore } from '#/core/net/sessionStore'
import { signInGuest } from '#/core/net/signInApi'
import { getAccessToken, hasSession } from '#/core/net/tokens'
import { onRealtimeEvent, startRealtime, watchChannel, watchUserChannel } from '#/core/realtime/socket'
import { currentAppVersion, currentBundleId, readAppInfo } from '#/core/updates/runningApp'
import { stageBundle } from '#/core/updates/stageBundle'
import { redeemHeldCode } from '#/rewards/referralStore'
import { useStyleStore } from '#/ui/identity/styleStore'
import { applyProfile, applyWallet } from './applyMe'
import { type Me, readMe } from './meReply'

/** One run of the sync: who calls, what the server has set, whose account it is, and then all that follows the person. */
async function run(): Promise<void> {
  await identifyClient()
  await loadBootstrap()
  if (!(await ensureAccount())) return
  const me = readMe(await read('/me'))
  useSessionStore.getState().adoptId(String(me.user.id))
  void follow(me, [...account, ...beginnings])
}

type Step = (me: Me) => unknown

/** What the account's answer brings, each time it is read. */
const account: Step[] = [
  takeStanding,
  takeAccess,
  applyProfile,
  applyWallet,
  ({ user }) => useCountsStore.getState().set(user.counts),
  ({ user }) => applyServerSettings(user.settings),
  () => useStyleStore.getState().sync(),
]

/** What begins for the person after that, at the start and after every sign-in. */
const beginnings: Step[] = [
  startSettingsSync,
  redeemHeldCode,
  watchAccessChanged,
  startRealtime,
  ({ user }) => watchUserChannel(String(user.id)),
  () => watchChannel('private-channel'),
]

/** Whoever reaches /me is not banned, whatever an earlier answer said. */
function takeStanding({ sanctions, notices }: Me): void {
  useAccountStore.getState().hydrate({ sanctions: sanctions as Sanction[], notices: notices as AccountNotice[], banned: null })
}

function takeAccess({ user, access }: Me): void {
  const prefs = parseAccess(access)
  if (prefs) useAccessStore.getState().setPerson(String(user.id), prefs)
}

let watchesAccess = false
function watchAccessChanged(): void {
  if (watchesAccess) return
  watchesAccess = true
  onRealtimeEvent((channel, { name }) => {
    if (name === 'access.changed' && channel.startsWith('private-user.')) void refreshMe()
  })
}

/** Starts the steps in their order, and ends when the last of them has. None waits for the one before it, and one that fails stops none. */
const follow = (me: Me, steps: Step[]) =>
  Promise.all(
    steps.map(async (step) => {
      try {
        await step(me)
      } catch (error) {
        console.warn('[session]', error)
      }
    }),
  )

const LONGEST_WAIT_MS = 30_000
/** Gives up on a connection that died on the way, so that the sync can be run again. */
const read = (path: string) => apiRequest(path, { signal: AbortSignal.timeout(LONGEST_WAIT_MS) })

async function identifyClient(): Promise<void> {
  const [{ id }] = await Promise.all([getDeviceId(), readAppInfo()])
  setClientHeaders({
    deviceId: id,
    platform: 'android',
    appVersion: currentAppVersion(),
    bundle: currentBundleId(),
    channel: distributionChannel(),
  })
}

async function loadBootstrap(): Promise<void> {
  const query = new URLSearchParams({ platform: 'android', version: currentAppVersion(), channel: distributionChannel() })
  const reply = (await read(`/app/bootstrap?${query}`)) as Bootstrap
  useBootstrapStore.getState().set(reply ?? {})
  const access = parseAccess(reply?.access)
  if (access) useAccessStore.getState().setPhone(access)
  void stageBundle(reply ?? {})
}

/** A person who chose to enter as a guest, perhaps without a network, gets their account now. False: nobody is signed in. */
async function ensureAccount(): Promise<boolean> {
  if (await getAccessToken()) return true
  const { userId, guestAt, enterAsGuest } = useSessionStore.getState()
  if (userId || !guestAt) return false
  const guest = await signInGuest()
  if (!guest.ok) throw new Error('no guest account')
  enterAsGuest(guest.username, guest.userId)
  return true
}

let running: Promise<void> | null = null
/** The last run found no answer: the next sign of a network tries again. */
let unfinished = false

/** Brings the app in line with the server: at the start, and after every sign-in. Never fails; one run at a time. */
export function syncSession(): Promise<void> {
  running ??= run()
    .then(
      () => {
        unfinished = false
      },
      () => {
        unfinished = true
      },
    )
    .finally(() => {
      running = null
    })
  return running
}

/** Runs after the one that may be on its way, so that a sign-in is always followed by a whole run. */
async function resyncSession(): Promise<void> {
  await running
  await syncSession()
}

async function refreshMe(): Promise<void> {
  if (!hasSession()) return
  try {
    const me = readMe(await read('/me'))
    // Somebody else may have signed in meanwhile.
    if (String(me.user.id) === useSessionStore.getState().userId) await follow(me, account)
  } catch {
    // what is shown stays
  }
}

provideSessionSync({ resync: resyncSession, refresh: refreshMe })

/** Starts the sync, and again whenever the network or the person returns, until the account has been read. */
export function keepSessionInSync(): () => void {
  const retry = async () => {
    // The network may return while a run still waits for an answer that will never come.
    await running
    if (unfinished && !document.hidden) await syncSession()
  }
  addEventListener('online', retry)
  document.addEventListener('visibilitychange', retry)
  void syncSession()
  return () => {
    removeEventListener('online', retry)
    document.removeEventListener('visibilitychange', retry)
  }
}
