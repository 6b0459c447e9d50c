import type { Translate } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { bestFieldScore, searchTokens } from '#/core/text/match'

type IdOf<Key> = Key extends `support.faq.${infer Id}.q` ? Id : never
export type FaqId = IdOf<TextKey>

const GROUPS = ['account', 'people', 'money', 'content', 'safety'] as const
type Group = (typeof GROUPS)[number]

/** The groups, in the order in which they are shown. */
export const FAQ_GROUPS = GROUPS.map((id) => ({ id, label: `faq.group.${id}` as const }))

const entry = (group: Group, id: FaqId, top = false) => ({
  id,
  group,
  /** Also shown on the help screen. */
  top,
  q: `support.faq.${id}.q` as const,
  hits: `support.faq.${id}.hits` as const,
  a: `support.faq.${id}.a` as const,
})
export type Faq = ReturnType<typeof entry>

export const FAQ: readonly Faq[] = [
  entry('money', 'cards', true),
  entry('money', 'gold'),
  entry('money', 'payment'),
  entry('money', 'gems'),
  entry('money', 'boost'),
  entry('money', 'refund'),
  entry('account', 'verify', true),
  entry('account', 'number'),
  entry('account', 'delete'),
  entry('account', 'username'),
  entry('account', 'guest'),
  entry('account', 'stolen'),
  entry('people', 'nobody', true),
  entry('people', 'distance'),
  entry('people', 'city'),
  entry('people', 'messageLimit'),
  entry('people', 'viewers'),
  entry('content', 'post'),
  entry('content', 'notif'),
  entry('content', 'invite'),
  entry('safety', 'harass', true),
  entry('safety', 'report'),
  entry('safety', 'photoRules'),
]

export const faqEntry = (id: FaqId): Faq => FAQ.find((entry) => entry.id === id)!

/** Finds the question that matches a text best. Returns null if none matches well enough. */
export function findFaqAnswer(text: string, t: Translate, least = 34): Faq | null {
  const tokens = searchTokens(text)
  let best: Faq | null = null
  let most = 0
  for (const faq of FAQ) {
    const fields = [[t(faq.q), 1] as const, [t(faq.hits), 0.9] as const, [t(faq.a), 0.5] as const]
    const scores = tokens.map((token) => bestFieldScore(fields, token)).filter(Boolean)
    // Words without a match lower the score but don't exclude a question.
    const score = (scores.reduce((sum, score) => sum + score, 0) * scores.length) / tokens.length
    if (score > most) [best, most] = [faq, score]
  }
  return most >= least ? best : null
}
