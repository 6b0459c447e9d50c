import type { TextKey } from '#/core/i18n/translate'
import { queuedKinds, sendQueuedWrites } from '#/core/net/writing/writeQueue'
import { provideUnsentData, type UnsentData } from '#/core/session/leaving'
import { storedOwner } from '#/core/storage/persistedStore'
import { unsentText } from './queuedWrites'

/** The queued writes that a text counts. */
const queued = (called: TextKey): UnsentData => ({
  called,
  count: () => queuedKinds().filter((name) => unsentText(name) === called).length,
  send: sendQueuedWrites,
})
/** Also loads the code that sends a guest's blocks to their new account. */
const loadSafety = async () => {
  await import('#/people/blocksStore')
  return queued('leave.blocks')
}
const settings = queued('leave.settings')

/**
 * Everything of the user that may exist only on this phone, by its storage names. It is sent before a sign-out, and listed for the user if
 * that fails. Queued writes have their texts in `queuedWrites.ts`.
 */
export const UNSENT_DATA: { keeps: readonly string[]; load: () => Promise<UnsentData> | UnsentData }[] = [
  { keeps: ['kv.outbox', 'kv-outbox'], load: async () => (await import('#/messages/store/send/outbox')).unsentMessages },
  { keeps: ['kv.writes'], load: loadSafety },
  { keeps: ['kv.writes'], load: () => queued('leave.purchases') },
  { keeps: ['kv.writes'], load: () => queued('leave.deeds') },
  {
    keeps: ['kv.settings', 'kv.privacy'],
    // Before the first account, they are this phone's choices.
    load: () => ({ ...settings, count: () => (storedOwner() === null ? 0 : settings.count()) }),
  },
  { keeps: ['kv.profile'], load: async () => (await import('#/account/profileSync')).unsentProfile },
  { keeps: ['kv-uploads'], load: async () => (await import('#/posts/compose/uploadQueue')).unsentUploads },
  { keeps: ['kv.writes', 'kv.comments.drafts'], load: async () => (await import('#/posts/comments/commentsStore')).unsentCommentData },
  { keeps: ['kv.writes'], load: async () => (await import('#/safety/support/ticketsApi')).unsentTickets },
  { keeps: ['kv.chat.drafts', 'kv-takes'], load: async () => (await import('#/messages/draftsWait')).unsentChatDrafts },
  { keeps: ['kv-drafts'], load: async () => (await import('#/posts/compose/draftsStore')).unsentPostDrafts },
  {
    keeps: ['kv.forms'],
    load: async () => ({ called: 'leave.forms', count: (await import('#/core/storage/formDrafts')).countFormDrafts }),
  },
]

/** Offline, a browser may fail to load the code that counts unsent data. Then there may be some. */
const unseen: UnsentData = { called: 'leave.unseen', count: () => 1 }

provideUnsentData(async () => {
  const found = await Promise.allSettled(UNSENT_DATA.map(async ({ keeps, load }) => ({ ...(await load()), keeps })))
  const known = found.flatMap((result) => (result.status === 'fulfilled' ? result.value : []))
  return known.length < found.length ? [...known, unseen] : known
})
