import { applyServerSettings, startSettingsSync } from '#/account/settingsSync'
import { passFirstSteps } from '#/account/setup/quickStartGate'
import { distributionChannel } from '#/core/device/distribution'
import { parseAccess, useAccessStore } from '#/core/net/accessStore'
import { type AccountNotice, type Sanction, useAccountStore } from '#/core/net/accountStore'
import { apiRequest, isRefusal, setClientHeaders } from '#/core/net/apiClient'
import { readBootstrap, useBootstrapStore } from '#/core/net/bootstrapStore'
import { sendDeeds } from '#/core/net/deeds'
import { getDeviceId } from '#/core/net/deviceId'
import { isDue } from '#/core/net/isDue'
import { onNewDay } from '#/core/net/newDay'
import { provideSessionSync } from '#/core/net/resync'
import { serverNow } from '#/core/net/serverClock'
import { signedInAs, useSessionStore } from '#/core/net/sessionStore'
import { sharedRead } from '#/core/net/sharedRead'
import { isSigningIn, signInGuest } from '#/core/net/signInApi'
import { currentVisit, getAccessToken, hasSession } from '#/core/net/tokens'
import { isVisitOver, whileHere } from '#/core/net/visit'
import { askAgain, askUntilAnswered, whenBack } from '#/core/net/whenBack'
import { fromServer } from '#/core/net/withoutAccount'
import { currentAppVersion, currentBundleId, readAppInfo } from '#/core/updates/runningApp'
import { ownMemory } from '#/lib/keptStore'
import { MINUTE } from '#/lib/time'
import { whenIdle } from '#/lib/whenIdle'
import { settlePurchases } from '#/rewards/purchases'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { applyProfile, applyWallet } from './applyMe'
import { hasEntered } from './hasEntered'
import { type Me, readMe } from './meReply'
import './whatWaits'

/** One run of the sync: who calls, what the server has set, whose account it is, and then all that follows the person. */
async function run(): Promise<void> {
  void showKeptChats()
  await identifyClient()
  // On a thin line each answer takes a second, and the socket waits for the account's.
  const [, me] = await Promise.all([loadBootstrap(), enterAndRead()])
  if (!me) return endInboxWait('ready')
  // What it finds may have to be told.
  await loadTexts().catch(() => {})
  await whileHere(pageDrawn)
  void follow(me, [...account, ...beginnings])
}

/** Every store that changes meanwhile would hold up the page that opens, which React draws when there is nothing else to do. */
const pageDrawn = () => new Promise<void>((resolve) => whenIdle(resolve))

/** `null`: nobody is signed in. */
async function enterAndRead(): Promise<Me | null> {
  if (!(await ensureAccount())) return null
  await settlePurchases()
  return readAccount()
}

/** The conversations as they were last time, before any answer. Those of years take long to read: a page that shows none comes first. */
async function showKeptChats(): Promise<void> {
  if (!location.pathname.startsWith('/messages')) await pageDrawn()
  const userId = signedInAs()
  if (userId) await (await import('#/messages/store/sync')).primeFromCache(Number(userId))
}

/** What is kept comes first, or an inbox that is full would look empty. Whoever enters later waits for conversations of their own. */
async function endInboxWait(inbox: 'ready' | 'failed'): Promise<void> {
  if (!hasEntered()) return
  const visit = currentVisit()
  await showKeptChats()
  const { endInboxWait } = await import('#/messages/store/sync')
  if (visit === currentVisit()) endInboxWait(inbox)
}

/** Whose account it is, the token says, and not what this phone remembers. */
async function readAccount(): Promise<Me> {
  const askedAt = performance.now()
  const me = readMe(await apiRequest('/me'), askedAt)
  const { userId, known, guestAt, signIn, adoptId } = useSessionStore.getState()
  const id = String(me.user.id)
  const isGuest = guestAt !== null && !me.user.email && !me.user.phone
  if (userId && userId !== id) {
    signIn(id, null, known, me.user.username)
    if (isGuest) useSessionStore.setState({ guestAt })
  } else adoptId(id)
  return me
}

/** It imports its feature when it runs, so that the start doesn't grow with the features. */
type Step = (me: Me) => unknown

const mine = ownMemory(() => ({
  /** When the account's answer was last taken over. */
  readAt: 0,
}))
function noteReading(): void {
  mine().readAt = serverNow()
}

/** What the account's answer brings, each time it is read. */
const account: Step[] = [
  noteReading,
  takeStanding,
  takeAccess,
  passFirstSteps,
  applyProfile,
  applyWallet,
  async ({ user }) => (await import('#/account/ownCounts')).takeCounts(user.counts),
  ({ user, askedAt }) => applyServerSettings(user.settings, askedAt),
  async ({ user }) => (await import('#/safety/staff/staffFlag')).setStaffFlag(user.flags?.is_admin === true),
  async ({ blocks, askedAt }) => (await import('#/people/blocksStore')).useBlocksStore.getState().absorb(blocks, askedAt),
  async () => (await import('#/ui/identity/styleStore')).useStyleStore.getState().sync(),
  async ({ user }) => (await import('#/account/quickStartStore')).applyQuickStart(user.quick_start),
  async (me) => (await import('#/account/ownPhotos')).takeOwnPhotos(me),
  async ({ user }) => (await import('#/rewards/celebrations/winStore')).showWelcomeGift(user.welcome_gift),
  async () => (await import('#/rewards/badges/badgeSync')).syncBadges(),
  async () => (await import('#/rewards/missions/missionsApi')).syncMissions(),
  async () => (await import('#/competitions/syncCompetitions')).syncCompetitions(),
  async () => (await import('#/people/followStore')).syncFollows(),
  async () => (await import('#/people/peopleListsStore')).usePeopleListsStore.getState().loadAll(true),
]

/** What a look at the whole account asks for too; at the start, each begins by itself. */
const refreshed: Step[] = [
  async () => (await import('#/notifications/notificationsApi')).refreshNotifications(),
  async () => (await import('#/rewards/wheel/wheelSpins')).syncWheel(),
  async () => (await import('#/rewards/cards/rewardCards')).loadRewardCards(),
  async () => (await import('#/rewards/ads/adsConfigStore')).loadAdsConfig(),
  async () => (await import('#/games/platform/hub/refreshHub')).refreshGamesHub(),
  async () => (await import('#/posts/localPosts')).loadMyPosts(true),
]

/** What begins for the person after that, at the start and after every sign-in. */
const beginnings: Step[] = [
  startSettingsSync,
  sendDeeds,
  async () => (await import('#/safety/reports/reportQueue')).flushReports(),
  async () => (await import('#/safety/blocks/blockedPeople')).watchBlocks(),
  async () => (await import('#/safety/support/resumeTicketDrafts')).resumeTicketDrafts(),
  async () => (await import('#/account/profileSync')).startProfileSync(),
  async () => void (await import('#/core/net/telegramLink')).resumeTelegram(),
  async () => (await import('#/messages/store/live')).startMessages(),
  async () => (await import('#/messages/voice/voiceCache')).dropOthersNotes(),
  async () => (await import('#/rewards/invites/inviteStore')).syncInvite(),
  async () => (await import('#/rewards/watchDeeds')).watchDeeds(),
  async () => (await import('#/games/tab/startGames')).startGames(),
  async () => (await import('#/rewards/wheel/wheelSpins')).syncWheel(),
  startChannels,
  async () => (await import('./staleLists')).followNotifications(),
  async () => (await import('#/notifications/notificationsApi')).startNotifications(),
  async () => (await import('#/notifications/readMessages')).watchReadMessages(),
  async () => (await import('#/account/presenceHeartbeat')).startPresenceHeartbeat(),
  async () => (await import('#/account/ownCounts')).watchCounts(),
  async () => (await import('#/profile/people/profileViews')).listenForProfileViews(),
  async () => (await import('#/rewards/ads/adsConfigStore')).loadAdsConfig(),
  async () => (await import('#/notifications/registerDevice')).registerDevice(),
  async () => (await import('#/posts/compose/uploadQueue')).resumeUploads(),
  async () => (await import('#/posts/localPosts')).loadMyPosts(true),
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
async function startChannels({ user }: Me): Promise<void> {
  const { onRealtimeEvent, startRealtime, watchChannel, watchUserChannel } = await import('#/core/realtime/socket')
  // Somebody else may have come in while the code was loaded.
  if (useSessionStore.getState().userId !== String(user.id)) return
  if (!watchesAccess)
    onRealtimeEvent((channel, { name }) => {
      if (name === 'access.changed' && channel.startsWith('private-user.')) void refreshMe()
    })
  watchesAccess = true
  startRealtime()
  watchUserChannel(String(user.id))
  watchChannel('private-channel')
}

/** Steps that have found no answer yet. */
const behind = ownMemory(() => new Map<Step, Me>())

/** A step that throws or gives `false` has failed. */
async function take(step: Step, me: Me): Promise<void> {
  behind().set(step, me)
  try {
    if ((await step(me)) !== false) behind().delete(step)
  } catch (error) {
    if (!isVisitOver(error)) console.warn('[session]', error)
    // That is an answer: asked every minute, the server would say the same.
    if (isRefusal(error)) behind().delete(step)
  }
}

/** Those that have failed come again, after ever longer pauses and when the network or the person returns. */
const catchUp = sharedRead(() =>
  askAgain(async () => {
    await Promise.all([...behind()].map(([step, me]) => take(step, me)))
    return behind().size === 0
  }),
)

/** Starts the steps in their order, and ends when the last of them has. None waits for the one before it, and one that fails stops none. */
async function follow(me: Me, steps: Step[]): Promise<void> {
  await Promise.all(steps.map((step) => take(step, me)))
  if (behind().size) void catchUp()
}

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
  const told = await apiRequest(`/app/bootstrap?${query}`)
  // An empty answer would take away what is known.
  if (!told || typeof told !== 'object') throw new Error('the start was not answered')
  const reply = readBootstrap(told)
  useBootstrapStore.getState().set(reply)
  const access = parseAccess(reply.access)
  if (access) useAccessStore.getState().setPhone(access)
  void import('#/core/updates/stageBundle').then(({ stageBundle }) => stageBundle(reply))
}

/** A person who chose to enter as a guest, perhaps without a network, gets their account now. False: nobody is signed in. */
async function ensureAccount(): Promise<boolean> {
  if (await getAccessToken()) return true
  const { userId, guestAt } = useSessionStore.getState()
  if (userId || !guestAt) return false
  // Who is about to sign in needs no guest account.
  if (isSigningIn()) throw new Error('somebody is signing in')
  // It fails only where this phone may have no more guest accounts, and asking again changes nothing.
  const guest = await signInGuest().catch(() => null)
  if (guest && !guest.ok) throw new Error('no guest account')
  return guest !== null
}

let running: Promise<void> | null = null
/** The last run found no answer: it is tried again after ever longer pauses, and at the next sign of a network. */
let unfinished = false
const FIRST_PAUSE_MS = 2000
const LONGEST_PAUSE_MS = MINUTE
let pause = FIRST_PAUSE_MS
let timer: ReturnType<typeof setTimeout> | undefined

function tryLater(): void {
  unfinished = true
  void endInboxWait('failed')
  timer = setTimeout(() => {
    if (!document.hidden) void syncSession()
  }, pause)
  pause = Math.min(LONGEST_PAUSE_MS, pause * 2)
}

/** Brings the app in line with the server: at the start, and after every sign-in. Never fails; one run at a time. */
export function syncSession(): Promise<void> {
  clearTimeout(timer)
  running ??= run()
    .then(() => {
      unfinished = false
      pause = FIRST_PAUSE_MS
    }, tryLater)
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

const readAll = async () => follow(await readAccount(), [...account, ...refreshed])

/** Without an answer, what is shown stays. */
const refreshMe = (): Promise<void> => fromServer(undefined, readAll)

/** So long the person is taken to be on this phone alone. */
const ALONE_MS = 3 * MINUTE
/** What they have changed on another one shows here, and isn't undone by what this one still has. */
const catchUpMe = sharedRead(() =>
  fromServer(undefined, async () => {
    // It reads the account, too.
    await running
    // What the answer itself says is taken over at once, and nobody waits for the rest.
    if (isDue(mine().readAt, ALONE_MS)) void follow(await readAccount(), account)
  }),
)

/** To have been here counts by the day, and the server knows it from this call. Some phones run for weeks without a start. */
const beginDay = sharedRead(async () => hasSession() && askUntilAnswered(readAll))

provideSessionSync({ resync: resyncSession, refresh: refreshMe, catchUp: catchUpMe })

/** Starts the sync, and again whenever the network or the person returns, until the account has been read. */
export function keepSessionInSync(): () => void {
  const stop = whenBack(async () => {
    // The network may return while a run still waits for an answer that will never come.
    await running
    await (unfinished ? syncSession() : catchUpMe())
  })
  const endDays = onNewDay(beginDay)
  void syncSession()
  return () => {
    clearTimeout(timer)
    stop()
    endDays()
  }
}
