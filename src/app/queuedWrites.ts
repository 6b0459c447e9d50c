import { provideWriteCode } from '#/core/net/sendWrites'

/**
 * The code of every `queuedWrite`, by its name. The queue loads it before it sends a write from an earlier start. A write without a row
 * doesn't compile.
 */
export const QUEUED_WRITES = {
  'badge.seen': () => import('#/rewards/badges/badgeStore'),
  block: () => import('#/people/blocksStore'),
  'chess.move': () => import('#/games/chess/online/chessApi'),
  comment: () => import('#/posts/comments/commentsStore'),
  'comment.delete': () => import('#/posts/comments/commentsStore'),
  'comment.like': () => import('#/posts/comments/commentsStore'),
  'comment.withdraw': () => import('#/posts/comments/commentsStore'),
  follow: () => import('#/people/followStore'),
  'gift.seen': () => import('#/rewards/gifts/giftInventory'),
  'invite.decline': () => import('#/games/platform/hub/declines'),
  'league.seen': () => import('#/competitions/competitionApi'),
  like: () => import('#/people/likesStore'),
  'match.leave': () => import('#/games/platform/match/giveUp'),
  'message.change': () => import('#/messages/store/changes'),
  'message.reaction': () => import('#/messages/store/reactions'),
  'mission.answer': () => import('#/rewards/missions/missionsApi'),
  'notice.ack': () => import('#/safety/standing/notices'),
  notification: () => import('#/notifications/notificationsApi'),
  pass: () => import('#/people/passesStore'),
  'post.hide': () => import('#/posts/hiddenPosts'),
  'post.like': () => import('#/posts/postActions'),
  'post.place': () => import('#/posts/compose/createPost'),
  'post.share': () => import('#/posts/postActions'),
  'post.vote': () => import('#/posts/postActions'),
  purchase: () => import('#/rewards/purchases'),
  report: () => import('#/safety/reports/reportQueue'),
  'reward.seen': () => import('#/rewards/cards/rewardCards'),
  'style.worn': () => import('#/rewards/style/styleStore'),
  'table.leave': () => import('#/games/platform/hub/rooms'),
  'thread.read': () => import('#/messages/store/threadChanges'),
  'thread.wish': () => import('#/messages/store/threadChanges'),
  ticket: () => import('#/safety/support/ticketsApi'),
  'welcome.seen': () => import('#/rewards/celebrations/winStore'),
}

/** The same for `syncedValues`. A guest takes them along to a new account, so all of them are loaded then. */
export const SYNCED_VALUES = {
  badges: () => import('#/rewards/badges/badgeStore'),
  consent: () => import('#/account/profileValues'),
  football: () => import('#/games/football/stall/loadoutCalls'),
  photos: () => import('#/account/profilePhotos'),
  place: () => import('#/account/profileValues'),
  profile: () => import('#/account/profileValues'),
  wishes: () => import('#/rewards/gifts/giftCalls'),
  // `settings/GROUP/FIELD`, after the first field of each store.
  'settings//theme': () => import('#/account/settingsSync'),
  'settings/chat/skin': () => import('#/messages/chatSettingsStore'),
  'settings/discovery/gender': () => import('#/discovery/deck/deckFiltersStore'),
  'settings/games/dice': () => import('#/games/dice/wornDice'),
  'settings/games/ludoPawns': () => import('#/games/ludo/ludoLoadout'),
  'settings/notify/messages': () => import('#/notifications/notificationsStore'),
  'settings/privacy/ageHidden': () => import('#/account/settingsSync'),
  'settings/privacy/readReceipts': () => import('#/messages/chatSettingsStore'),
}

export type SyncedValueName = keyof typeof SYNCED_VALUES
export type QueuedWriteName = keyof typeof QUEUED_WRITES | SyncedValueName

const CODE: Record<string, () => Promise<unknown>> = { ...QUEUED_WRITES, ...SYNCED_VALUES }
provideWriteCode(async (name) => {
  try {
    // An older version of the app may have stored a write that no longer exists. It is sent as it is.
    await CODE[name]?.()
    return true
  } catch {
    return false
  }
})
