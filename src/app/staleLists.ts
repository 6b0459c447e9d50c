import { dedupe } from '#/core/net/request/dedupe'
import { provideTopicReaders, type Topic } from '#/core/net/request/topics'
import { refreshAccount } from '#/core/session/resync'
import { rethrowBug } from '#/lib/rethrowBug'
import { MINUTE, pause, SECOND } from '#/lib/time'
import { type NotificationItem, notifActor, notifPostId } from '#/notifications/notificationItem'
import { provideStaleLists, reloadNotifications } from '#/notifications/notificationsApi'
import type { PeopleListKind } from '#/people/peopleListsStore'

const readPeople = (kind: PeopleListKind) => async () =>
  (await import('#/people/peopleListsStore')).usePeopleListsStore.getState().load(kind, true)

/** After this many requests within a minute, the same thing is read at most every ten seconds. */
const MANY = 10
const REST_MS = 10 * SECOND

/** For reads that other people cause. A popular post gets several likes a second, and the server limits the requests of each user. */
function readSparingly(read: (post: number) => Promise<unknown>) {
  let latest = 0
  const readAndRest = dedupe(async (post: number) => {
    latest++
    setTimeout(() => latest--, MINUTE)
    await read(post).catch(rethrowBug)
    if (latest > MANY) await pause(REST_MS)
  })
  return async (item?: NotificationItem) => {
    const post = item && notifPostId(item)
    if (post) await readAndRest.runAgain(post)
  }
}

/** How to read each topic again. `item`: the notification that tells of a change. None: the user has made it. */
const READERS: Record<Topic, (item?: NotificationItem) => Promise<unknown>> = {
  account: refreshAccount,
  awards: async () => (await import('#/competitions/competitionApi')).syncAwards(),
  blocks: async () => (await import('#/safety/blocks/blockedPeople')).useBlockedPeople.getState().load(true),
  comments: readSparingly(async (post) => (await import('#/posts/comments/commentsStore')).useCommentsStore.getState().refreshLoaded(post)),
  cups: async () => (await import('#/competitions/competitionApi')).syncCups(),
  followers: readPeople('followers'),
  friends: async (item) => {
    const { lists, load } = (await import('#/people/peopleListsStore')).usePeopleListsStore.getState()
    await Promise.all([load('friends', true), lists.following.at !== null && load('following', true)])
    const { syncFollows, useFollowStore } = await import('#/people/followStore')
    const actor = item && notifActor(item)
    // These lists never remove a follow, so an unfollow that an earlier response lacked would stay undone. Somebody who follows the user again
    // may have blocked them meanwhile, which has ended the user's follow, too.
    if (!item || (actor && useFollowStore.getState().following.includes(actor.id))) await syncFollows()
  },
  games: async (item) => {
    // The ludo board itself shows whose turn it is.
    if (item?.type === 'turn.yours' && location.pathname.startsWith('/ludo')) return
    await (await import('#/games/platform/hub/refreshHub')).refreshGamesHub.runAgain()
  },
  gifts: async () => (await import('#/rewards/gifts/giftInventory')).loadUnseenGifts(true),
  invites: async () => (await import('#/rewards/invites/inviteStore')).syncInvite(),
  leagues: async () => (await import('#/competitions/competitionApi')).syncLeagues(),
  likes: readPeople('likes'),
  missions: async () => (await import('#/rewards/missions/missionsApi')).syncMissions.runAgain(),
  notifications: reloadNotifications,
  photos: refreshAccount,
  posts: readSparingly(async (post) => (await import('#/posts/loadPost')).renewKnownPost(post)),
  style: async () => (await import('#/rewards/style/styleStore')).useStyleStore.getState().sync(),
  tickets: async () => (await import('#/safety/support/ticketsApi')).loadTickets(),
  wallet: async () => (await import('#/rewards/walletHistory')).refreshWalletHistory(),
  wheel: async () => (await import('#/rewards/wheel/wheelSpins')).syncWheel.runAgain(),
}

/** Reads topics again after notifications, and after changes that reached the server later than a request for them. */
export function followChanges(): void {
  provideStaleLists(READERS)
  provideTopicReaders((topic) => void READERS[topic]().catch(rethrowBug))
}
