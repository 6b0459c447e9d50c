import { type NotificationItem, notifPostId } from '#/notifications/notificationItem'
import { provideStaleLists } from '#/notifications/notificationsApi'
import type { StaleList } from '#/notifications/registry'
import type { PeopleListKind } from '#/people/peopleListsStore'

const readPeople = (kind: PeopleListKind) => async () =>
  (await import('#/people/peopleListsStore')).usePeopleListsStore.getState().load(kind, true)

/** How to reload each list that a notification can make stale. */
const LISTS: Record<StaleList, (item: NotificationItem) => Promise<unknown>> = {
  awards: async () => (await import('#/competitions/competitionApi')).syncAwards(),
  comments: async (item) => {
    const post = notifPostId(item)
    if (post) await (await import('#/posts/comments/commentsStore')).useCommentsStore.getState().refreshLoaded(post)
  },
  cups: async () => (await import('#/competitions/competitionApi')).syncCups(),
  followers: readPeople('followers'),
  friends: readPeople('friends'),
  games: async ({ type }) => {
    // The ludo board itself shows whose turn it is.
    if (type === 'turn.yours' && location.pathname.startsWith('/ludo')) return
    await (await import('#/games/platform/hub/refreshHub')).refreshGamesHub.runAgain()
  },
  gifts: async () => (await import('#/rewards/gifts/giftInventory')).loadUnseenGifts(true),
  invites: async () => (await import('#/rewards/invites/inviteStore')).syncInvite(),
  leagues: async () => (await import('#/competitions/competitionApi')).syncLeagues(),
  likes: readPeople('likes'),
  missions: async () => (await import('#/rewards/missions/missionsApi')).syncMissions.runAgain(),
  posts: async (item) => {
    const post = notifPostId(item)
    if (post) await (await import('#/posts/loadPost')).renewKnownPost(post)
  },
  wheel: async () => (await import('#/rewards/wheel/wheelSpins')).syncWheel.runAgain(),
}

/** Reloads the lists when notifications arrive while the app is open. */
export const followNotifications = (): void => provideStaleLists(LISTS)
