import { create } from 'zustand'
import type { MicTake } from '#/core/media/micRecorder'
import type { Waiting } from '#/core/net/leaving'
import { kept } from '#/lib/keptStore'
import { mapped, shaped, text } from '#/lib/shapes'
import type { ChatPhoto } from './records'

interface LentWords {
  id: number
  text: string
  /** What has come back meanwhile of words that were lent before these. */
  behind: string
}

interface Drafts {
  texts: Record<number, string | undefined>
  /** Words that left the field with something that is still being looked at. A restart finds them among the others. */
  lent: readonly LentWords[]
  /** Photos that couldn't be checked: they wait in their conversation for another try, as long as the app runs. */
  unchecked: Record<number, readonly ChatPhoto[] | undefined>
  /** Voice notes that wait to be heard and sent, by conversation, as long as the app runs. */
  takes: Record<number, MicTake | undefined>
}

/** As if all that is still being looked at came back unsent. */
function allWords({ texts, lent }: Drafts): Drafts['texts'] {
  const all = { ...texts }
  for (const words of lent.toReversed()) all[words.id] = withBack(all[words.id], words)
  return all
}
const joined = (...texts: string[]) => texts.filter((one) => one.trim()).join('\n')

/** Words come back before what was written since, in the order in which they were lent. */
function withBack(draft = '', { text, behind }: LentWords): string {
  if (!behind || !draft.startsWith(behind)) return joined(text, draft)
  // The line may have been written on.
  const end = draft.indexOf('\n', behind.length)
  return end < 0 ? joined(draft, text) : joined(draft.slice(0, end), text, draft.slice(end + 1))
}

/** What was written and not sent, by conversation. */
export const useDrafts = create<Drafts>()(
  kept((): Drafts => ({ texts: {}, lent: [], unchecked: {}, takes: {} }), {
    name: 'kv.chat.drafts',
    keep: (drafts) => ({ texts: allWords(drafts) }),
    read: shaped({ texts: mapped(text) }),
  }),
)

export const draftOf = (id: number): string => useDrafts.getState().texts[id] ?? ''

/** Nothing but blanks is no draft. */
export function keepDraft(id: number, text: string): void {
  const draft = text.trim() ? text : ''
  if (draft === draftOf(id)) return
  const { [id]: _, ...others } = useDrafts.getState().texts
  useDrafts.setState({ texts: draft ? { ...others, [id]: draft } : others })
}

export const keepTake = (id: number, take: MicTake | null): void =>
  void useDrafts.setState(({ takes }) => ({ takes: { ...takes, [id]: take ?? undefined } }))

/** Of a conversation that its owner deletes. */
export function dropDraft(id: number): void {
  keepDraft(id, '')
  keepTake(id, null)
  useDrafts.setState(({ lent, unchecked }) => ({
    lent: lent.filter((one) => one.id !== id),
    unchecked: { ...unchecked, [id]: undefined },
  }))
}

const NO_PHOTOS: readonly ChatPhoto[] = []
export const useUnchecked = (id: number): readonly ChatPhoto[] => useDrafts(({ unchecked }) => unchecked[id] ?? NO_PHOTOS)

/** They wait, or don't any more. */
export function changeUnchecked(id: number, next: (photos: readonly ChatPhoto[]) => readonly ChatPhoto[]): void {
  useDrafts.setState(({ unchecked }) => ({ unchecked: { ...unchecked, [id]: next(unchecked[id] ?? NO_PHOTOS) } }))
}

/** Keeps words that go with something which may still be refused. Call what it returns once that is decided: unsent, they are a draft again. */
export function lendWords(id: number, text: string): (isSent: boolean) => void {
  const words: LentWords = { id, text, behind: '' }
  useDrafts.setState(({ lent }) => ({ lent: [...lent, words] }))
  return (isSent) => {
    const { lent } = useDrafts.getState()
    if (!lent.includes(words)) return
    useDrafts.setState({ lent: lent.filter((one) => one !== words) })
    if (isSent) return
    for (const later of lent.slice(lent.indexOf(words) + 1)) if (later.id === id) later.behind = withBack(later.behind, words)
    keepDraft(id, withBack(draftOf(id), words))
  }
}

export const chatDraftsWait: Waiting = {
  called: 'leave.chats',
  count: () => Object.values(useDrafts.getState().texts).filter(Boolean).length,
}
