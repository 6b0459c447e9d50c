import { useAccountStore } from '#/core/access/accountStore'
import { onNewDay } from '#/core/clock/newDay'
import { serverNow } from '#/core/clock/serverClock'
import { loadTexts } from '#/core/i18n/dictionaries'
import { onReturnOrReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { loadUntilSuccess, retryLater, retryUntilSuccess } from '#/core/net/connection/retry'
import { shouldRefetch } from '#/core/net/reading/shouldRefetch'
import { apiRequest, onRequestSucceeded } from '#/core/net/request/apiClient'
import { dedupe } from '#/core/net/request/dedupe'
import { dropDeletion, wasDeleted } from '#/core/session/deleteAccount'
import { finishForgetting } from '#/core/session/forgetPhone'
import { provideSessionSync } from '#/core/session/resync'
import { duringSession } from '#/core/session/sessionChange'
import { useSessionStore } from '#/core/session/sessionStore'
import { hasSession } from '#/core/session/tokens'
import { findSentOtp, isSigningIn } from '#/core/signIn/signInApi'
import { perUserMemory } from '#/core/storage/persistedStore'
import { orElse, rethrowBug } from '#/lib/rethrowBug'
import { HOUR, MINUTE, pause, SECOND } from '#/lib/time'
import { hasCities } from '#/people/citySlug'
import { sendPurchases } from '#/rewards/purchases'
import { identifyClient, loadBootstrap } from './bootstrap'
import { ensureAccount } from './ensureAccount'
import { hasEntered } from './hasEntered'
import { type Me, parseMe } from './parseMe'
import { ACCOUNT_STEPS, LIST_STEPS, REFRESH_STEPS, runSteps, START_STEPS, WATCHERS } from './sessionSteps'
import { showStoredChats, showStoredInbox, whenPageIsDrawn } from './storedChats'
import '../unsentData'

/** On a start without the account: shows the stored conversations, and the posts that were published before the app closed. */
function showStoredData(inbox: 'ready' | 'failed'): Promise<void> {
  if (hasEntered()) void import('#/posts/compose/uploadQueue').then(({ resumeUploads }) => resumeUploads()).catch(() => {})
  return showStoredInbox(inbox)
}

/** On a new phone, the account waits so long for the server's list of cities, because it names its own by a number from there. */
const CITIES_WAIT_MS = 3 * SECOND

/**
 * Ends the session that the user left without a network, but not while somebody signs in or has requested a code: they may enter the same
 * account, whose new session would end, too.
 */
const endFormerSession = () => isSigningIn() || findSentOtp() || finishForgetting()

/** One sync: identifies the client, loads the server's settings and the account, and then everything that depends on the user. */
async function runSync(): Promise<void> {
  void showStoredChats()
  await identifyClient()
  void endFormerSession()
  // In parallel, because each response takes a second on a slow connection, and the socket waits for the account.
  const settings = loadBootstrap()
  // Without them, the stored settings apply.
  settings.catch(() => {})
  const me = await enterAndRead()
  const loaded = settings.catch(() => retryLater(loadBootstrap))
  if (me && !hasCities()) {
    await Promise.race([loaded, pause(CITIES_WAIT_MS)])
    if (!hasCities()) void loaded.then(() => refresh(false))
  }
  if (!me) {
    // A guest whom the server refuses gets ads, too.
    if (hasEntered()) void import('#/rewards/ads/adsConfigStore').then(({ loadAdsConfig }) => loadAdsConfig()).catch(() => {})
    return showStoredData('ready')
  }
  // The steps may show messages to the user.
  await loadTexts().catch(() => {})
  await duringSession(whenPageIsDrawn)
  void applyAccount(me, START_STEPS)
}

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

/** The token determines the account, not the stored session. A response that was overtaken by a newer one doesn't count. */
async function readAccount(): Promise<Me> {
  const received = parseMe(await apiRequest('/me', { reads: ['account'] }))
  const { newest = received } = memory()
  const me = received.requestedAt < newest.requestedAt ? newest : received
  memory().newest = me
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

const memory = perUserMemory((): { accountAppliedAt: number; listsReadAt: number; newest?: Me } => ({
  accountAppliedAt: 0,
  listsReadAt: 0,
}))

/** Applies the loaded account, and then runs further steps, which always load the user's lists. */
function applyAccount(me: Me, furtherSteps: typeof LIST_STEPS = []): Promise<void> {
  memory().accountAppliedAt = serverNow()
  if (furtherSteps.length) memory().listsReadAt = serverNow()
  return runSteps(me, [...ACCOUNT_STEPS, ...furtherSteps])
}

let running: Promise<boolean> | null = null
/** Whether the last sync has succeeded. */
let isSynced = false

/** Only one sync runs at a time. Returns whether it succeeded. */
function attemptSync(): Promise<boolean> {
  running ??= runSync()
    .then(() => true, orElse(false))
    .then((hasSucceeded) => {
      isSynced = hasSucceeded
      running = null
      return hasSucceeded
    })
  return running
}

const retrySync = dedupe(async () => {
  // A retry ends when another user enters, who needs a sync as well.
  while (!isSynced) await retryLater(() => isSynced || (!document.hidden && attemptSync()))
})

/** Syncs the app with the server, at the start and after every sign-in. Never fails: a sync without success is repeated later. */
export async function syncSession(): Promise<void> {
  if (await attemptSync()) return
  void retrySync()
  void showStoredData('failed')
}

/** Waits for a running sync first, so that every sign-in is followed by a complete one. */
async function resyncSession(): Promise<void> {
  await running
  await syncSession()
}

/** If the request fails, the current data stays. Without an account, there is nothing to read, so that is no failure. */
async function refresh(withLists: boolean): Promise<boolean> {
  if (!hasSession()) return true
  try {
    const steps = applyAccount(await readAccount(), withLists ? REFRESH_STEPS : [])
    // The account itself is applied at once. A screen that shows nothing else doesn't wait for lists.
    if (withLists) await steps
    return true
  } catch (error) {
    rethrowBug(error)
    return false
  }
}

/** Several requests may succeed at once. */
const checkBan = dedupe(() => refresh(true))
/** While the ban screen is open, a request that succeeds may mean that the ban was lifted. */
const watchBan = () =>
  onRequestSucceeded((_, path) => {
    if (path !== '/me' && hasSession() && useAccountStore.getState().banned) void checkBan()
  })

/** How long the app assumes that the user has changed nothing on another phone. */
const ALONE_MS = 3 * MINUTE
/** The same for `LIST_STEPS`. Screens, notifications and a new day load these lists sooner. */
const LISTS_ALONE_MS = HOUR
/** Shows changes from the user's other phones, so that this phone's older data doesn't overwrite them. */
const showOtherPhonesChanges = dedupe(async () => {
  // A running sync loads the account, too, and a failed one is repeated by itself.
  await running
  const { accountAppliedAt, listsReadAt } = memory()
  if (!isSynced || !shouldRefetch(accountAppliedAt, ALONE_MS, [])) return
  const furtherSteps = shouldRefetch(listsReadAt, LISTS_ALONE_MS, []) ? LIST_STEPS : []
  const me = await readAccount().catch(orElse(null))
  // The response itself is applied at once. Callers don't wait for the lists.
  if (me) void applyAccount(me, furtherSteps)
})

/** The server counts the user's active days by this request. Some phones run for weeks without a restart. */
const beginDay = dedupe(() => {
  void retryUntilSuccess(loadBootstrap)
  // This loads everything, so the user's return needn't load anything.
  memory().accountAppliedAt = serverNow()
  return retryUntilSuccess(() => refresh(true))
})

provideSessionSync({ resync: resyncSession, refresh })

let areWatchersStarted = false
async function startWatchers(): Promise<void> {
  if (areWatchersStarted) return
  areWatchersStarted = true
  await whenPageIsDrawn()
  for (const start of WATCHERS) void loadUntilSuccess(start)
}

/** Starts the sync, and looks for changes when the network or the user returns. */
export function keepSessionInSync(): () => void {
  // In this order, because a return may begin a new day.
  const endings = [onNewDay(beginDay), onReturnOrReconnect(showOtherPhonesChanges), onReturnOrReconnect(endFormerSession), watchBan()]
  void syncSession()
  void startWatchers()
  return () => {
    for (const end of endings) end()
  }
}
