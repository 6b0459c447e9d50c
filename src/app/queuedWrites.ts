import type { TextKey } from '#/core/i18n/translate'
import { provideWriteCode } from '#/core/net/writing/sendWrites'

interface Row {
  /** The queue loads this code before it sends a write from an earlier start. */
  load: () => Promise<unknown>
  /**
   * The text that warns users who sign out before it was sent. Default: `leave.deeds`. Null: there is no warning, or the feature counts its
   * own writes in `unsentData.ts`.
   */
  unsent?: TextKey | null
}

/** Every `queuedWrite`, by its name. One without a row doesn't compile. */
export const QUEUED_WRITES = {
  'badge.seen': { load: () => import('#/rewards/badges/badgeStore'), unsent: null },
  block: { load: () => import('#/people/blocksStore'), unsent: 'leave.blocks' },
  'chess.move': { load: () => import('#/games/chess/online/chessApi') },
  comment: { load: () => import('#/posts/comments/commentsStore'), unsent: null },
  'comment.delete': { load: () => import('#/posts/comments/commentsStore') },
  'comment.like': { load: () => import('#/posts/comments/commentsStore') },
  'comment.withdraw': { load: () => import('#/posts/comments/commentsStore') },
  follow: { load: () => import('#/people/followStore') },
  'gift.seen': { load: () => import('#/rewards/gifts/giftInventory'), unsent: null },
  'invite.decline': { load: () => import('#/games/platform/hub/declines'), unsent: null },
  'league.seen': { load: () => import('#/competitions/competitionApi'), unsent: null },
  like: { load: () => import('#/people/likesStore') },
  'match.leave': { load: () => import('#/games/platform/match/giveUp'), unsent: null },
  'message.change': { load: () => import('#/messages/store/change/messageChanges') },
  'message.reaction': { load: () => import('#/messages/store/change/reactions') },
  'mission.answer': { load: () => import('#/rewards/missions/missionsApi') },
  'notice.ack': { load: () => import('#/safety/standing/notices'), unsent: null },
  notification: { load: () => import('#/notifications/notificationsApi'), unsent: null },
  pass: { load: () => import('#/people/passesStore') },
  'post.hide': { load: () => import('#/posts/hiddenPosts') },
  'post.like': { load: () => import('#/posts/postActions') },
  'post.place': { load: () => import('#/posts/compose/createPost') },
  'post.share': { load: () => import('#/posts/postActions') },
  'post.vote': { load: () => import('#/posts/postActions') },
  purchase: { load: () => import('#/rewards/purchases'), unsent: 'leave.purchases' },
  report: { load: () => import('#/safety/reports/reportQueue'), unsent: 'leave.blocks' },
  'reward.seen': { load: () => import('#/rewards/cards/rewardCards'), unsent: null },
  'style.worn': { load: () => import('#/rewards/style/styleStore') },
  'table.leave': { load: () => import('#/games/platform/hub/rooms'), unsent: null },
  'thread.read': { load: () => import('#/messages/store/change/readMarks'), unsent: null },
  'thread.wish': { load: () => import('#/messages/store/change/threadChanges') },
  ticket: { load: () => import('#/safety/support/ticketsApi'), unsent: null },
  'welcome.seen': { load: () => import('#/rewards/celebrations/winStore'), unsent: null },
} satisfies Record<string, Row>

/** The same for `syncedValues`. A guest takes them along to a new account, so all of them are loaded then. */
export const SYNCED_VALUES = {
  badges: { load: () => import('#/rewards/badges/badgeStore') },
  consent: { load: () => import('#/account/profileValues'), unsent: null },
  football: { load: () => import('#/games/football/stall/loadoutCalls') },
  place: { load: () => import('#/account/profileValues'), unsent: null },
  profile: { load: () => import('#/account/profileValues'), unsent: null },
  wishes: { load: () => import('#/rewards/gifts/giftCalls') },
  // A name only has to stay the same, because phones have stored it.
  'settings//theme': { load: () => import('#/account/settingsSync'), unsent: 'leave.settings' },
  'settings/chat/skin': { load: () => import('#/messages/chatSettingsStore'), unsent: 'leave.settings' },
  'settings/discovery/gender': { load: () => import('#/discovery/deck/deckFiltersStore'), unsent: 'leave.settings' },
  'settings/games/dice': { load: () => import('#/games/dice/wornDice'), unsent: 'leave.settings' },
  'settings/games/ludoPawns': { load: () => import('#/games/ludo/stall/ludoLoadout'), unsent: 'leave.settings' },
  'settings/notify/messages': { load: () => import('#/notifications/notificationsStore'), unsent: 'leave.settings' },
  'settings/privacy/ageHidden': { load: () => import('#/account/settingsSync'), unsent: 'leave.settings' },
  'settings/privacy/readReceipts': { load: () => import('#/messages/chatSettingsStore'), unsent: 'leave.settings' },
} satisfies Record<string, Row>

declare module '#/core/net/writing/writeNames' {
  interface Register {
    queuedWrite: keyof typeof QUEUED_WRITES
    syncedValue: keyof typeof SYNCED_VALUES
  }
}

const ROWS: Record<string, Row | undefined> = { ...QUEUED_WRITES, ...SYNCED_VALUES }

/** The text that counts unsent writes of this name. An older version of the app may have stored one that no longer exists. */
export function unsentText(name: string): TextKey | null {
  const { unsent = 'leave.deeds' } = ROWS[name] ?? {}
  return unsent
}

provideWriteCode(async (name) => {
  try {
    // One that no longer exists is sent as it is.
    await ROWS[name]?.load()
    return true
  } catch {
    return false
  }
})
