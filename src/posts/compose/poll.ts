import { isBlockedText } from '#/ui/rules/checkWords'

export const POLL_MIN_OPTIONS = 2
export const POLL_MAX_OPTIONS = 4

/** A poll as it is being written. */
export interface PollDraft {
  on: boolean
  question: string
  /** With empty ones. */
  options: readonly string[]
}
export const NO_POLL: PollDraft = { on: false, question: '', options: ['', ''] }

export const filledOptions = ({ options }: PollDraft): string[] => options.map((option) => option.trim()).filter(Boolean)

/** The poll as it is published: none while something of it is missing. */
export function finishedPoll(poll: PollDraft): { question: string; options: string[] } | undefined {
  const question = poll.question.trim()
  const options = filledOptions(poll).slice(0, POLL_MAX_OPTIONS)
  return poll.on && question && options.length >= POLL_MIN_OPTIONS ? { question, options } : undefined
}

/** A poll of which something is written, as it stands. */
export const begunPoll = ({ on, question, options }: PollDraft): { question: string; options: string[] } | undefined =>
  on && [question, ...options].some((text) => text.trim()) ? { question, options: [...options] } : undefined

type PollTrouble = 'blocked' | 'needQuestion' | 'short'

/** What keeps a poll from being published. One that is on and empty is none, and keeps nothing back. */
export function pollTrouble(poll: PollDraft): PollTrouble | null {
  if (!poll.on) return null
  const question = poll.question.trim()
  const options = filledOptions(poll)
  if ([question, ...options].some((text) => isBlockedText(text, 'caption'))) return 'blocked'
  if (!question) return options.length ? 'needQuestion' : null
  return options.length < POLL_MIN_OPTIONS ? 'short' : null
}

/** A new text in one of the rows. The last one is followed by another as soon as something stands in it. */
export function withOption({ options }: PollDraft, at: number, text: string): string[] {
  const next = options.map((option, k) => (k === at ? text : option))
  return at === next.length - 1 && text.trim() && next.length < POLL_MAX_OPTIONS ? [...next, ''] : next
}
