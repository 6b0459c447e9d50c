import { queuedKinds, sendQueuedWrites } from '#/core/net/writeQueue'
import { provideUnsentData, type UnsentData } from '#/core/session/leaving'
import { storedOwner } from '#/core/storage/persistedStore'

const SAFETY = ['block', 'report']
/** Queued writes that aren't worth a warning: the accepted terms, read marks, and leaving a match, a table or an invitation, which end by themselves anyway. */
const QUIET = ['consent', 'thread.read', 'notification', 'notice.ack', 'match.leave', 'table.leave', 'invite.decline']
const isQuiet = (kind: string) => QUIET.includes(kind) || kind.endsWith('.seen')

const countDeeds = (test: (kind: string) => boolean) => () => queuedKinds().filter(test).length
const safety: UnsentData = { called: 'leave.blocks', count: countDeeds((kind) => SAFETY.includes(kind)), send: sendQueuedWrites }
/** Also loads the code that sends a guest's blocks to their new account. */
const loadSafety = async () => {
  await import('#/people/blocksStore')
  return safety
}
const purchases: UnsentData = { called: 'leave.purchases', count: countDeeds((kind) => kind === 'purchase'), send: sendQueuedWrites }
const settings: UnsentData = {
  called: 'leave.settings',
  // Before the first account, they are this phone's choices.
  count: () => (storedOwner() === null ? 0 : countDeeds((kind) => kind.startsWith('settings/'))()),
  send: sendQueuedWrites,
}
/** The profile and comments have lines of their own. */
const hasLine = (kind: string) => /^(block|report|purchase|settings\/.*|profile|place|comment|ticket)$/.test(kind)
const others: UnsentData = { called: 'leave.deeds', count: countDeeds((kind) => !isQuiet(kind) && !hasLine(kind)), send: sendQueuedWrites }

/**
 * Everything of the user that may exist only on this phone, by its storage names. It is sent before a sign-out, and listed for the user if
 * that fails. Add a line for every new entry or database with such data; a test checks this.
 */
export const UNSENT_DATA: { keeps: readonly string[]; load: () => Promise<UnsentData> | UnsentData }[] = [
  { keeps: ['kv.outbox', 'kv-outbox'], load: async () => (await import('#/messages/store/outbox')).unsentMessages },
  { keeps: ['kv.writes'], load: loadSafety },
  { keeps: ['kv.writes'], load: () => purchases },
  { keeps: ['kv.writes'], load: () => others },
  { keeps: ['kv.settings', 'kv.privacy'], load: () => settings },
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
  const known = found.flatMap((one) => (one.status === 'fulfilled' ? one.value : []))
  return known.length < found.length ? [...known, unseen] : known
})
