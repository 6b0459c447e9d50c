import { applyServerSettings } from '#/account/settingsSync'
import { passFirstSteps } from '#/account/setup/quickStartGate'
import { askGuestToSignIn } from '#/account/signIn/signInFlow'
import { parseAccess, useAccessStore } from '#/core/access/accessStore'
import { type AccountNotice, type Sanction, useAccountStore } from '#/core/access/accountStore'
import { parseBootstrap, useBootstrapStore } from '#/core/access/bootstrapStore'
import { onNewDay } from '#/core/clock/newDay'
import { serverNow } from '#/core/clock/serverClock'
import { distributionChannel } from '#/core/device/distribution'
import { whenFree } from '#/core/interruptions/queue'
import { apiRequest, hasFields, isRefusal, onRequestSucceeded, setClientHeaders, wereOnlyRefused } from '#/core/net/apiClient'
import { dedupe } from '#/core/net/dedupe'
import { onReturnOrReconnect } from '#/core/net/onReturnOrReconnect'
import { retryUntilSuccess, retryWithBackoff } from '#/core/net/retry'
import { shouldRefetch } from '#/core/net/shouldRefetch'
import { areValuesFromGuest, endGuestTransfer } from '#/core/net/syncedValues'
import { queuedKinds, sendQueuedWrites } from '#/core/net/writeQueue'
import { dropDeletion, wasDeleted } from '#/core/session/deleteAccount'
import { getDeviceId } from '#/core/session/deviceId'
import { finishForgetting } from '#/core/session/forgetPhone'
import { provideSessionSync } from '#/core/session/resync'
import { duringSession, isSessionEnded } from '#/core/session/sessionChange'
import { currentAccountId, useSessionStore } from '#/core/session/sessionStore'
import { currentSessionId, getAccessToken, hasSession } from '#/core/session/tokens'
import { isSigningIn, signInGuest } from '#/core/signIn/signInApi'
import { perUserMemory } from '#/core/storage/persistedStore'
import { currentAppVersion, currentBundleId, readAppInfo } from '#/core/updates/runningApp'
import { MINUTE, SECOND, pause as wait } from '#/lib/time'
import { whenIdle } from '#/lib/whenIdle'
import { sendPurchases } from '#/rewards/purchases'
import { loadTexts } from '#/ui/i18n/dictionaries'
import { applyProfile, applyWallet } from './applyMe'
import { hasEntered } from './hasEntered'
import { type Me, parseMe } from './parseMe'
import './unsentData'

/** One sync: identifies the client, loads the server's settings and the account, and then everything that depends on the user. */
async function run(): Promise<void> {
  void showKeptChats()
  await identifyClient()
  void finishForgetting()
  // In parallel, because each response takes a second on a slow connection, and the socket waits for the account.
  const settings = loadBootstrap()
  // Without them, the stored settings apply.
  settings.catch(() => {})
  const me = await enterAndRead()
  await settings.catch(() => void retryWithBackoff(loadBootstrap))
  if (!me) return endInboxWait('ready')
  // The steps may show messages to the user.
  await loadTexts().catch(() => {})
  await duringSession(pageDrawn)
  void follow(me, [...account, ...beginnings])
}

/** React renders an opening page only while idle, so each store that changes meanwhile would delay it. */
const pageDrawn = () => new Promise<void>((resolve) => whenIdle(resolve))

/** Returns `null` if nobody is signed in. */
async function enterAndRead(): Promise<Me | null> {
  try {
    if (!(await ensureAccount())) return null
    await sendPurchases()
    return await readAccount()
  } finally {
    if (wasDeleted()) await (await import('#/core/session/signOut')).signOut('delete')
  }
}

/** Shows the stored conversations before any response. Years of them take long to read, so a page that shows none renders first. */
async function showKeptChats(): Promise<void> {
  if (!location.pathname.startsWith('/messages')) await pageDrawn()
  const userId = currentAccountId()
  if (!userId) return
  await (await import('#/messages/store/sync')).primeFromCache(Number(userId))
  // Offline, its code may not load. The first sync loads it again.
  void import('#/messages/voice/keptTakes').then(({ persistRecordings }) => persistRecordings()).catch(() => {})
}

/**
 * Shows the stored conversations first, or a full inbox would look empty. If another user has signed in meanwhile, their wait continues.
 */
async function endInboxWait(inbox: 'ready' | 'failed'): Promise<void> {
  if (!hasEntered()) return
  const sessionId = currentSessionId()
  await showKeptChats()
  const { endInboxWait } = await import('#/messages/store/sync')
  if (sessionId === currentSessionId()) endInboxWait(inbox)
}

/** The token determines the account, not the stored session. */
async function readAccount(): Promise<Me> {
  const requestedAt = performance.now()
  const me = parseMe(await apiRequest('/me'), requestedAt)
  dropDeletion()
  const { userId, known, guestAt, signIn, adoptId } = useSessionStore.getState()
  const id = String(me.user.id)
  const isGuest = guestAt !== null && !me.user.email && !me.user.phone
  if (userId && userId !== id) {
    signIn(id, null, known, me.user.username)
    if (isGuest) useSessionStore.setState({ guestAt })
  } else adoptId(id)
  return me
}

/** Steps import their feature when they run, so that the initial code doesn't grow with the features. */
type Step = (me: Me) => unknown

const memory = perUserMemory(() => ({
  /** When the account's response was last applied. */
  readAt: 0,
}))
function noteReading(): void {
  memory().readAt = serverNow()
}

/** Runs each time the account has been loaded. */
const account: Step[] = [
  noteReading,
  takeStanding,
  takeAccess,
  passFirstSteps,
  applyProfile,
  applyWallet,
  ({ user, requestedAt }) => applyServerSettings(user.settings, requestedAt),
  async ({ user }) => (await import('#/safety/staff/staffFlag')).setStaffFlag(user.flags?.is_admin === true),
  async ({ blocks, requestedAt }) => (await import('#/people/blocksStore')).useBlocksStore.getState().absorb(blocks, requestedAt),
  async () => (await import('#/ui/identity/styleStore')).useStyleStore.getState().sync(),
  async ({ user }) => (await import('#/account/quickStartStore')).applyQuickStart(user.quick_start),
  async (me) => (await import('#/account/ownPhotos')).applyOwnPhotos(me),
  async ({ user }) => (await import('#/rewards/celebrations/winStore')).showWelcomeGift(user.welcome_gift),
  async () => (await import('#/rewards/badges/badgeSync')).syncBadges(),
  async () => (await import('#/rewards/missions/missionsApi')).syncMissions(),
  async () => (await import('#/competitions/syncCompetitions')).syncCompetitions(),
  async () => (await import('#/people/followStore')).syncFollows(),
  async () => (await import('#/people/peopleListsStore')).usePeopleListsStore.getState().loadAll(true),
  async ({ user }) => (await import('#/account/ownCounts')).applyServerCounts(user.counts),
]

/** Also runs when the whole account is refreshed. At the start, each of these loads by itself. */
const refreshed: Step[] = [
  async () => (await import('#/notifications/notificationsApi')).refreshNotifications(),
  async () => (await import('#/rewards/wheel/wheelSpins')).syncWheel(),
  async () => (await import('#/rewards/cards/rewardCards')).loadRewardCards(),
  async () => (await import('#/rewards/ads/adsConfigStore')).loadAdsConfig(),
  async () => (await import('#/games/platform/hub/refreshHub')).refreshGamesHub(),
  async () => (await import('#/posts/localPosts')).loadMyPosts(true),
]

/** All code with values that a guest takes along to a new account. */
const VALUES = [
  () => import('#/account/profileValues'),
  () => import('#/messages/chatSettingsStore'),
  () => import('#/notifications/notificationsStore'),
  () => import('#/rewards/badges/badgeStore'),
  () => import('#/rewards/gifts/giftCalls'),
  () => import('#/games/football/stall/loadoutCalls'),
  () => import('#/games/ludo/ludoLoadout'),
  () => import('#/discovery/deck/deckFiltersStore'),
]

async function transferGuestValues(): Promise<void> {
  if (!areValuesFromGuest()) return
  await Promise.all(VALUES.map((load) => load()))
  endGuestTransfer()
}

/** Runs after that at the start and after every sign-in. */
const beginnings: Step[] = [
  sendQueuedWrites,
  // They are sent as soon as their code is loaded.
  transferGuestValues,
  async () => void (queuedKinds().includes('wishes') && (await import('#/rewards/gifts/giftCalls'))),
  async () => void (queuedKinds().some((kind) => /^comment\b/.test(kind)) && (await import('#/posts/comments/commentsStore'))),
  async () => (await import('#/safety/reports/reportQueue')).flushReports(),
  async () => (await import('#/safety/blocks/blockedPeople')).watchBlocks(),
  async () => (await import('#/account/profileSync')).startProfileSync(),
  async () => void (await import('#/core/signIn/telegramLink')).resumeTelegram(),
  async () => (await import('#/messages/store/live')).startMessages(),
  async () => (await import('#/messages/voice/voiceCache')).dropOthersNotes(),
  async () => (await import('#/messages/voice/keptTakes')).persistRecordings(),
  async () => (await import('#/rewards/invites/inviteStore')).syncInvite(),
  async () => (await import('#/rewards/invites/followInvite')).resumeInvite(),
  async () => (await import('#/rewards/watchActions')).watchActions(),
  async () => (await import('#/games/tab/startGames')).startGames(),
  async () => (await import('#/rewards/wheel/wheelSpins')).syncWheel(),
  startChannels,
  async () => (await import('./staleLists')).followNotifications(),
  async () => (await import('#/notifications/notificationsApi')).startNotifications(),
  async () => (await import('#/notifications/readMessages')).watchReadMessages(),
  async () => (await import('#/account/presenceHeartbeat')).startPresenceHeartbeat(),
  async () => (await import('#/account/ownCounts')).watchCounts(),
  async () => (await import('#/account/invisibleBrowsing')).watchInvisibleBrowsing(),
  async () => (await import('#/profile/people/profileViews')).listenForProfileViews(),
  async () => (await import('#/rewards/ads/adsConfigStore')).loadAdsConfig(),
  async () => (await import('#/notifications/registerDevice')).registerDevice(),
  async () => (await import('#/posts/compose/uploadQueue')).resumeUploads(),
  async () => (await import('#/posts/localPosts')).loadMyPosts(true),
]

/** A banned user gets no response from /me, so an earlier ban is over. */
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
  // Another user may have signed in while the code was loading.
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

/** Steps that have not succeeded yet. */
const behind = perUserMemory(() => new Map<Step, Me>())

/** A step fails by throwing or returning `false`. */
async function take(step: Step, me: Me): Promise<void> {
  behind().set(step, me)
  const began = performance.now()
  try {
    if ((await step(me)) !== false || wereOnlyRefused(began)) behind().delete(step)
  } catch (error) {
    if (!isSessionEnded(error)) console.warn('[session]', error)
    // The server has refused, and would do so again, so there is no retry.
    if (isRefusal(error)) behind().delete(step)
  }
}

/** Retries failed steps with increasing pauses, and when the network or the user returns. */
const catchUp = dedupe(() =>
  retryWithBackoff(async () => {
    await Promise.all([...behind()].map(([step, me]) => take(step, me)))
    return behind().size === 0
  }),
)

/** Starts all steps in order and waits for all of them. They run in parallel, and a failed one doesn't affect the others. */
async function follow(me: Me, steps: Step[]): Promise<void> {
  await Promise.all(steps.map((step) => take(step, me)))
  if (behind().size) void catchUp()
}

/** A plugin of the phone may never answer. */
const PLUGIN_WAIT_MS = 3 * SECOND

async function identifyClient(): Promise<void> {
  const identified = Promise.all([getDeviceId(), readAppInfo()]).then(([{ id }]) =>
    setClientHeaders({
      deviceId: id,
      platform: 'android',
      appVersion: currentAppVersion(),
      bundle: currentBundleId(),
      channel: distributionChannel(),
    }),
  )
  identified.catch(() => {})
  await Promise.race([identified, wait(PLUGIN_WAIT_MS)])
}

async function loadBootstrap(): Promise<void> {
  const query = new URLSearchParams({ platform: 'android', version: currentAppVersion(), channel: distributionChannel() })
  const response = await apiRequest(`/app/bootstrap?${query}`)
  // An empty response would delete the stored settings.
  if (!hasFields(response)) throw new Error('the start was not answered')
  const bootstrap = parseBootstrap(response)
  useBootstrapStore.getState().set(bootstrap)
  const access = parseAccess(bootstrap.access)
  if (access) useAccessStore.getState().setPhone(access)
  void import('#/core/updates/stageBundle').then(({ stageBundle }) => stageBundle(bootstrap))
}

/** Creates the account of a user who entered as a guest, perhaps offline. Returns false if nobody is signed in. */
async function ensureAccount(): Promise<boolean> {
  if (await getAccessToken()) return true
  const { userId, guestAt } = useSessionStore.getState()
  if (userId || !guestAt) return false
  // A user who is signing in needs no guest account.
  if (isSigningIn()) throw new Error('somebody is signing in')
  // It throws only if this phone gets no guest account for good, so there is no point in retrying.
  const guest = await signInGuest().catch((error) => {
    whenFree('result', () => askGuestToSignIn(error))
    return null
  })
  if (guest && !guest.ok) throw new Error('no guest account')
  return guest !== null
}

let running: Promise<void> | null = null
/** The last sync failed. It is retried with increasing pauses, and when the network or the user returns. */
let unfinished = false
const FIRST_PAUSE_MS = 2000
const MAX_PAUSE_MS = MINUTE
let pause = FIRST_PAUSE_MS
let timer: ReturnType<typeof setTimeout> | undefined

function tryLater(): void {
  // Shows the posts that were published before the app closed.
  if (!unfinished) void import('#/posts/compose/uploadQueue').then(({ resumeUploads }) => resumeUploads()).catch(() => {})
  unfinished = true
  void endInboxWait('failed')
  timer = setTimeout(() => {
    if (!document.hidden) void syncSession()
  }, pause)
  pause = Math.min(MAX_PAUSE_MS, pause * 2)
}

/** Syncs the app with the server, at the start and after every sign-in. Never fails. Only one sync runs at a time. */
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

/** Waits for a running sync first, so that every sign-in is followed by a complete one. */
async function resyncSession(): Promise<void> {
  await running
  await syncSession()
}

const readAll = async (steps = [...account, ...refreshed]) => follow(await readAccount(), steps)

/** If the request fails, the current data stays. Without an account, there is nothing to read, so that is no failure. */
async function refreshMe(onlyStanding = false): Promise<boolean> {
  if (!hasSession()) return true
  return readAll(onlyStanding ? [takeStanding] : undefined).then(
    () => true,
    () => false,
  )
}

/** Several requests may succeed at once. */
const checkBan = dedupe(() => refreshMe())
/** While the ban screen is open, a request that succeeds may mean that the ban was lifted. */
const watchBan = () =>
  onRequestSucceeded((_, path) => {
    if (path !== '/me' && hasSession() && useAccountStore.getState().banned) void checkBan()
  })

/** How long the app assumes that the user has changed nothing on another phone. */
const ALONE_MS = 3 * MINUTE
/** Shows changes from the user's other phones, so that this phone's older data doesn't overwrite them. */
const catchUpMe = dedupe(async () => {
  // A running sync loads the account, too.
  await running
  if (!shouldRefetch(memory().readAt, ALONE_MS)) return
  const me = await readAccount().catch(() => null)
  // The response itself is applied at once. Callers don't wait for the steps that need further requests.
  if (me) void follow(me, account)
})

/** The server counts the user's active days by this request. Some phones run for weeks without a restart. */
const beginDay = dedupe(async () => {
  void retryUntilSuccess(loadBootstrap)
  return hasSession() && retryUntilSuccess(readAll)
})

provideSessionSync({ resync: resyncSession, refresh: refreshMe })

/** Starts the sync. Retries a failed one when the network or the user returns, and otherwise looks for changes then. */
export function keepSessionInSync(): () => void {
  const stop = onReturnOrReconnect(async () => {
    // The network may return while a sync still waits for a response that will never arrive.
    await running
    await (unfinished ? syncSession() : catchUpMe())
  })
  const endDays = onNewDay(beginDay)
  const endWatch = watchBan()
  void syncSession()
  return () => {
    clearTimeout(timer)
    stop()
    endDays()
    endWatch()
  }
}
