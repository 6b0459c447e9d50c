import { kindsWaiting, sendDeeds } from '#/core/net/deeds'
import { provideWaiting, type Waiting } from '#/core/net/leaving'

const SAFETY = ['block', 'report']
/** Nobody misses them: what was seen is seen, and a match or a table that was left ends by itself, as an invitation does. */
const QUIET = ['thread.read', 'notification', 'notice.ack', 'match.leave', 'table.leave', 'invite.decline']
const isQuiet = (kind: string) => QUIET.includes(kind) || kind.endsWith('.seen')

const countDeeds = (test: (kind: string) => boolean) => () => kindsWaiting().filter(test).length
const safety: Waiting = { called: 'leave.blocks', count: countDeeds((kind) => SAFETY.includes(kind)), send: sendDeeds }
/** With the code that tells a guest's new account whom they had blocked. */
const loadSafety = async () => {
  await import('#/people/blocksStore')
  return safety
}
const purchases: Waiting = { called: 'leave.purchases', count: countDeeds((kind) => kind === 'purchase'), send: sendDeeds }
const others: Waiting = {
  called: 'leave.deeds',
  count: countDeeds((kind) => !isQuiet(kind) && ![...SAFETY, 'purchase'].includes(kind)),
  send: sendDeeds,
}

/**
 * All that this phone can hold of a person and that is nowhere else, by the names under which it is kept. It is sent before they leave, and
 * named where that didn't work. Whoever adds an entry or a database for such a thing adds its line; a test asks for it.
 */
export const WHAT_WAITS: { keeps: readonly string[]; load: () => Promise<Waiting> | Waiting }[] = [
  { keeps: ['kv.outbox', 'kv-outbox'], load: async () => (await import('#/messages/store/outbox')).messagesWait },
  { keeps: ['kv.deeds', 'kv.reports'], load: loadSafety },
  { keeps: ['kv.deeds'], load: () => purchases },
  { keeps: ['kv.deeds'], load: () => others },
  { keeps: ['kv.settings.server'], load: async () => (await import('#/account/settingsSync')).settingsWait },
  { keeps: ['kv.profile'], load: async () => (await import('#/account/profileSync')).profileWaits },
  { keeps: ['kv-uploads'], load: async () => (await import('#/posts/compose/uploadQueue')).uploadsWait },
  { keeps: ['kv.comments.unsent', 'kv.comments.drafts'], load: async () => (await import('#/posts/comments/commentsStore')).commentsWait },
  { keeps: ['kv.support'], load: async () => (await import('#/safety/support/ticketsApi')).ticketsWait },
  { keeps: ['kv.chat.drafts'], load: async () => (await import('#/messages/draftsStore')).chatDraftsWait },
  { keeps: ['kv-drafts'], load: async () => (await import('#/posts/compose/draftsStore')).draftsWait },
]

/** Without a network a browser may not get the code that knows, and then nobody can say that nothing waits. */
const unseen: Waiting = { called: 'leave.unseen', count: () => 1 }

provideWaiting(async () => {
  const found = await Promise.allSettled(WHAT_WAITS.map(async ({ keeps, load }) => ({ ...(await load()), keeps })))
  const known = found.flatMap((one) => (one.status === 'fulfilled' ? one.value : []))
  return known.length < found.length ? [...known, unseen] : known
})
