import { isBlockedText } from '#/core/rules/checkWords'

export const POLL_MIN_OPTIONS = 2
export const POLL_MAX_OPTIONS = 4

/** A poll that is being written. */
export interface PollDraft {
  on: boolean
  question: string
  /** Includes empty ones. */
  options: readonly string[]
}
export const NO_POLL: PollDraft = { on: false, question: '', options: ['', ''] }

export const filledOptions = ({ options }: PollDraft): string[] => options.map((option) => option.trim()).filter(Boolean)

/** The poll to publish; undefined while something is missing. */
export function finishedPoll(poll: PollDraft): { question: string; options: string[] } | undefined {
  const question = poll.question.trim()
  const options = filledOptions(poll).slice(0, POLL_MAX_OPTIONS)
  return poll.on && question && options.length >= POLL_MIN_OPTIONS ? { question, options } : undefined
}

/** An unfinished poll as it was typed. Undefined if the user has written nothing. */
export const begunPoll = ({ on, question, options }: PollDraft): { question: string; options: string[] } | undefined =>
  on && [question, ...options].some((text) => text.trim()) ? { question, options: [...options] } : undefined

type PollError = 'blocked' | 'needQuestion' | 'short'

/** The reason why the poll can't be published. An empty poll is ignored, so it has none. */
export function pollError(poll: PollDraft): PollError | null {
  if (!poll.on) return null
  const question = poll.question.trim()
  const options = filledOptions(poll)
  if ([question, ...options].some((text) => isBlockedText(text, 'caption'))) return 'blocked'
  if (!question) return options.length ? 'needQuestion' : null
  return options.length < POLL_MIN_OPTIONS ? 'short' : null
}

/** Once the last option has text, an empty one follows. */
const withNextOption = (options: readonly string[]): readonly string[] =>
  options.at(-1)?.trim() && options.length < POLL_MAX_OPTIONS ? [...options, ''] : options

/** Changes the text of an option. */
export function withOption({ options }: PollDraft, at: number, text: string): readonly string[] {
  const next = options.map((option, k) => (k === at ? text : option))
  return at === next.length - 1 ? withNextOption(next) : next
}

export const withoutOption = ({ options }: PollDraft, at: number): readonly string[] => withNextOption(options.filter((_, k) => k !== at))

/** Continues a poll that was written before. */
export const openPoll = ({ question, options }: Omit<PollDraft, 'on'>): PollDraft => ({
  on: true,
  question,
  options: withNextOption(options),
})
