import { applyServerSettings } from '#/account/settingsSync'
import { canOpenQuickStart, passFirstSteps, quickStartGate } from '#/account/setup/quickStartGate'
import { parseAccess, useAccessStore } from '#/core/access/accessStore'
import { type AccountNotice, type Sanction, useAccountStore } from '#/core/access/accountStore'
import { retryLater } from '#/core/net/connection/retry'
import { hasOnlyRefusals } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { areValuesFromGuest, endGuestTransfer } from '#/core/net/writing/syncedValues'
import { sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { waitForState } from '#/core/session/leaving'
import { refreshMe } from '#/core/session/resync'
import { duringSession } from '#/core/session/sessionChange'
import { useSessionStore } from '#/core/session/sessionStore'
import { hasSession } from '#/core/session/tokens'
import { perUserMemory } from '#/core/storage/persistedStore'
import { isInBackground, onBackground } from '#/lib/foreground'
import { rethrowBug } from '#/lib/rethrowBug'
import { SYNCED_VALUES } from '../queuedWrites'
import { applyProfile, applyWallet } from './applyMe'
import type { Me } from './parseMe'

/**
 * Something that follows the loading of the account. It fails by throwing or returning `false`, and is then retried. It imports its feature
 * when it runs, so that the initial code doesn't grow with the features.
 */
type Step = (me: Me) => unknown

/**
 * What features do when something changes elsewhere, for example when the user blocks somebody. Each runs once after the first paint, with or
 * without an account.
 */
export const WATCHERS: (() => Promise<unknown>)[] = [
  async () => (await import('#/people/endBlockedRelations')).watchBlockedRelations(),
  async () => (await import('#/notifications/forgetPushes')).watchSignOut(),
  async () => (await import('#/notifications/notificationsApi')).listenForNotifications(),
  async () => (await import('#/notifications/presentNotification')).watchOutdatedNotices(),
  async () => (await import('#/notifications/readMessages')).watchReadMessages(),
  async () => (await import('#/notifications/askPermission')).watchFirstContacts(),
  async () => (await import('#/account/ownCounts')).watchCounts(),
  async () => (await import('#/account/signIn/signInFlow')).reopenAtCode(),
  // Of a returning user, so that their events arrive by the time their lists are read.
  () => openChannels(useSessionStore.getState().userId),
]

/** Apply the loaded account, and load what the user may have changed on another phone and many screens show. */
export const ACCOUNT_STEPS: Step[] = [
  applyStanding,
  applyAccess,
  passFirstSteps,
  applyProfile,
  applyWallet,
  ({ user, requestedAt }) => applyServerSettings(user.settings, requestedAt),
  async ({ user }) => (await import('#/safety/staff/staffFlag')).setStaffFlag(user.flags?.is_admin === true),
  async ({ blocks, requestedAt }) => (await import('#/people/blocksStore')).useBlocksStore.getState().addLists({ ...blocks, requestedAt }),
  async ({ user }) => (await import('#/account/quickStartStore')).applyQuickStart(user.quick_start),
  async ({ user: { photos }, requestedAt }) => photos && (await import('#/account/profilePhotos')).applyServerPhotos(photos, requestedAt),
  async ({ user }) => (await import('#/account/verification')).applyServerVerification(user.verification),
  async ({ user }) => (await import('#/rewards/celebrations/winStore')).showWelcomeGift(user.welcome_gift),
  async ({ user, requestedAt }) => (await import('#/account/ownCounts')).applyServerCounts(user.counts, requestedAt),
  async () => (await import('#/rewards/style/styleStore')).useStyleStore.getState().sync(),
  async () => (await import('#/people/followStore')).syncFollows(),
  async () => (await import('#/rewards/missions/missionsApi')).syncMissions(),
]

/** Load further lists that the user may change on another phone. Few screens show them. */
export const LIST_STEPS: Step[] = [
  async () => (await import('#/rewards/badges/badgeSync')).syncBadges(),
  async () => (await import('#/competitions/syncCompetitions')).syncCompetitions(),
  async () => (await import('#/people/peopleListsStore')).usePeopleListsStore.getState().loadAll(true),
]

/** Run after the account's at the start and after every sign-in. */
export const START_STEPS: Step[] = [
  ...LIST_STEPS,
  ({ user }) => openChannels(String(user.id)),
  withEvents(async () => (await import('#/messages/store/receive/live')).startMessages),
  withEvents(async () => (await import('#/games/tab/startGames')).startGames),
  withEvents(async () => (await import('#/notifications/notificationsApi')).refreshNotifications),
  sendQueuedWrites,
  transferGuestValues,
  async () => (await import('#/safety/reports/reportQueue')).flushReports(),
  async () => (await import('#/safety/blocks/blockedPeople')).watchBlocks(),
  async () => (await import('#/account/profileSync')).startProfileSync(),
  async () => void (await import('#/core/signIn/telegramLink')).resumeTelegram(),
  async () => (await import('#/messages/voice/voiceCache')).dropOthersNotes(),
  async () => (await import('#/messages/draftFiles')).persistDraftFiles(),
  enterInvitation,
  // During the first steps, the friend's table still has to open: see `PendingLink`.
  async () => canOpenQuickStart() || (await import('#/rewards/invites/followInvite')).resumeInvite(),
  async () => (await import('./watchActions')).watchActions(),
  async () => (await import('../staleLists')).followChanges(),
  async () => (await import('#/account/presenceHeartbeat')).startPresenceHeartbeat(),
  async () => (await import('#/account/invisibleBrowsing')).watchInvisibleBrowsing(),
  async () => (await import('#/discovery/deck/goldFilters')).watchGoldFilters(),
  async () => (await import('#/profile/people/profileViews')).listenForProfileViews(),
  async () => (await import('#/rewards/ads/adsConfigStore')).loadAdsConfig(),
  async () => (await import('#/notifications/registerDevice')).registerDevice(),
  async () => (await import('#/posts/compose/uploadQueue')).resumeUploads(),
  async () => (await import('#/posts/loadMyPosts')).loadMyPosts(),
  async () => (await import('#/posts/hiddenCity')).watchChosenCity(),
]

/**
 * For a list that events keep up to date: reads it when these arrive, because an earlier response might lack some. Its code loads meanwhile.
 */
function withEvents(load: () => Promise<() => unknown>): Step {
  return async ({ user }) => {
    const { waitForEvents } = await import('#/core/realtime/socket')
    const [read] = await Promise.all([load(), duringSession(() => waitForEvents(String(user.id)))])
    return read()
  }
}

/** Run after the account's when everything is refreshed. At the start, most of these lists load by themselves. */
export const REFRESH_STEPS: Step[] = [
  ...LIST_STEPS,
  async () => (await import('#/notifications/notificationsApi')).refreshNotifications(),
  async () => (await import('#/rewards/wheel/wheelSpins')).syncWheel(),
  async () => (await import('#/rewards/cards/rewardCards')).loadRewardCards(),
  async () => (await import('#/rewards/ads/adsConfigStore')).loadAdsConfig(),
  async () => (await import('#/games/platform/hub/refreshHub')).refreshGamesHub(),
  async () => (await import('#/posts/loadMyPosts')).loadMyPosts(true),
]

/** A banned user gets no response from /me, so an earlier ban is over. */
function applyStanding({ sanctions, notices }: Me): void {
  useAccountStore.getState().hydrate({ sanctions: sanctions as Sanction[], notices: notices as AccountNotice[], banned: null })
}

function applyAccess({ user, access }: Me): void {
  const prefs = parseAccess(access)
  if (prefs) useAccessStore.getState().setPerson(String(user.id), prefs)
}

/** A guest's values are queued for their new account as soon as their code is loaded. */
async function transferGuestValues(): Promise<void> {
  if (!areValuesFromGuest()) return
  await Promise.all(Object.values(SYNCED_VALUES).map(({ load }) => load()))
  endGuestTransfer()
}

/** Whether a new user is in the first steps now. */
const firstSteps = {
  getState: () => canOpenQuickStart() && !isInBackground(),
  subscribe: (listener: () => void) => {
    const stops = [quickStartGate.subscribe(listener), onBackground(listener)]
    return () => {
      for (const stop of stops) stop()
    }
  },
}

/**
 * The inviter reads the user's name, so a new user's code waits for the end of the first steps. Somebody who leaves the app may return after
 * the code has expired, so it doesn't wait for them.
 */
function enterInvitation(me: Me): unknown {
  if (me.user.name) return redeemInvitation()
  // The retries of other steps don't wait for it.
  void duringSession(() => waitForState(firstSteps, (isThere) => !isThere)).then(() => runSteps(me, [redeemInvitation]), rethrowBug)
  return true
}

async function redeemInvitation(): Promise<boolean> {
  await (await import('#/account/profileSync')).saveProfileNow()
  return (await import('#/rewards/invites/inviteStore')).syncInvite()
}

let watchesAccess = false
async function openChannels(userId: string | null): Promise<void> {
  const { afterEventGap, onRealtimeEvent, startRealtime, watchChannel, watchUserChannel } = await import('#/core/realtime/socket')
  // Another user may have signed in while the code was loading.
  if (!userId || !hasSession() || useSessionStore.getState().userId !== userId) return
  if (!watchesAccess) {
    onRealtimeEvent((channel, { name }) => {
      if (name === 'access.changed' && channel.startsWith('private-user.')) void refreshMe()
    })
    afterEventGap(sendQueuedWrites)
  }
  watchesAccess = true
  startRealtime()
  watchUserChannel(userId)
  watchChannel('private-channel')
}

/** Steps that have failed, and will be repeated. */
const failed = perUserMemory(() => new Map<Step, Me>())

async function runStep(step: Step, me: Me): Promise<void> {
  // If another user enters meanwhile, it isn't their step.
  const steps = failed()
  steps.delete(step)
  const startedAt = performance.now()
  try {
    if ((await step(me)) === false && !hasOnlyRefusals(startedAt)) steps.set(step, me)
  } catch (error) {
    rethrowBug(error)
    // If the server has refused, it would do so again, so there is no retry.
    if (!isRefusal(error)) steps.set(step, me)
  }
}

const retryFailed = dedupe(() =>
  retryLater(async () => {
    await Promise.all([...failed()].map(([step, me]) => runStep(step, me)))
    return failed().size === 0
  }),
)

/** Starts all steps in order and waits for all of them. They run in parallel, and a failed one doesn't affect the others. */
export async function runSteps(me: Me, steps: Step[]): Promise<void> {
  await Promise.all(steps.map((step) => runStep(step, me)))
  if (failed().size) void retryFailed()
}
