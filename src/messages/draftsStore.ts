import { create } from 'zustand'
import type { MicTake } from '#/core/media/micRecorder'
import { persisted } from '#/core/storage/persistedStore'
import { fields, record, string } from '#/lib/schema'
import type { ChatPhoto } from './records'

interface LentWords {
  id: number
  text: string
  /** Text from earlier pending messages that has returned to the draft in the meantime. */
  behind: string
}

/** A chosen photo. It is sent once it has been checked. */
export interface UncheckedPhoto extends ChatPhoto {
  /** The check is running. Otherwise the photo waits for another try by the user. */
  isChecking?: boolean
}

export interface Drafts {
  texts: Record<number, string | undefined>
  /** The ids of the messages that the drafts answer, by conversation. */
  quotes: Record<number, string | undefined>
  /** Texts that left the input field with something that is still being checked. After a restart they are drafts again. */
  lent: readonly LentWords[]
  /** Photos that aren't checked yet, by conversation. `draftFiles.ts` stores them. */
  unchecked: Record<number, readonly UncheckedPhoto[] | undefined>
  /** Voice notes that the user can still listen to before sending, by conversation. `draftFiles.ts` stores them, too. */
  takes: Record<number, MicTake | undefined>
}

/** The drafts as if everything that is still being checked had returned unsent. */
function allDraftTexts({ texts, lent }: Drafts): Drafts['texts'] {
  const all = { ...texts }
  for (const words of lent.toReversed()) all[words.id] = restoreText(all[words.id], words)
  return all
}
const joinLines = (...texts: string[]) => texts.filter((text) => text.trim()).join('\n')

/** A returned text goes before what was written since. Several texts keep the order in which they left. */
function restoreText(draft = '', { text, behind }: LentWords): string {
  if (!behind || !draft.startsWith(behind)) return joinLines(text, draft)
  // The user may have continued writing on this line.
  const end = draft.indexOf('\n', behind.length)
  return end < 0 ? joinLines(draft, text) : joinLines(draft.slice(0, end), text, draft.slice(end + 1))
}

/** Texts that were written but not sent, by conversation. */
export const useDrafts = create<Drafts>()(
  persisted((): Drafts => ({ texts: {}, quotes: {}, lent: [], unchecked: {}, takes: {} }), {
    name: 'kv.chat.drafts',
    scope: 'account',
    partialize: (drafts) => ({ texts: allDraftTexts(drafts), quotes: drafts.quotes }),
    read: fields({ texts: record(string), quotes: record(string) }),
  }),
)

export const draftOf = (id: number): string => useDrafts.getState().texts[id] ?? ''

/** A text with nothing but spaces isn't a draft. */
export function saveDraft(id: number, text: string): void {
  const draft = text.trim() ? text : ''
  if (draft === draftOf(id)) return
  const { [id]: _, ...others } = useDrafts.getState().texts
  useDrafts.setState({ texts: draft ? { ...others, [id]: draft } : others })
}

export function saveQuote(id: number, messageId: string | undefined): void {
  const { quotes } = useDrafts.getState()
  if (messageId !== quotes[id]) useDrafts.setState({ quotes: { ...quotes, [id]: messageId } })
}

/** For a correction that can't be saved any more. */
export const addToDraft = (id: number, text: string): void => saveDraft(id, joinLines(draftOf(id), text))

export const saveRecording = (id: number, take: MicTake | null): void =>
  void useDrafts.setState(({ takes }) => ({ takes: { ...takes, [id]: take ?? undefined } }))

/** Called when the user deletes a conversation. */
export function dropDraft(id: number): void {
  saveDraft(id, '')
  saveQuote(id, undefined)
  saveRecording(id, null)
  useDrafts.setState(({ lent, unchecked }) => ({
    lent: lent.filter((words) => words.id !== id),
    unchecked: { ...unchecked, [id]: undefined },
  }))
}

const NO_PHOTOS: readonly UncheckedPhoto[] = []
export const useUncheckedPhotos = (id: number): readonly UncheckedPhoto[] => useDrafts(({ unchecked }) => unchecked[id] ?? NO_PHOTOS)

export function changeUncheckedPhotos(id: number, next: (photos: readonly UncheckedPhoto[]) => readonly UncheckedPhoto[]): void {
  useDrafts.setState(({ unchecked }) => ({ unchecked: { ...unchecked, [id]: next(unchecked[id] ?? NO_PHOTOS) } }))
}

/**
 * Stores a text that belongs to something which may still be refused. Call the returned function once that is decided. An unsent text
 * becomes a draft again.
 */
export function storeUntilDecided(id: number, text: string): (isSent: boolean) => void {
  const words: LentWords = { id, text, behind: '' }
  useDrafts.setState(({ lent }) => ({ lent: [...lent, words] }))
  return (isSent) => {
    const { lent } = useDrafts.getState()
    if (!lent.includes(words)) return
    useDrafts.setState({ lent: lent.filter((other) => other !== words) })
    if (isSent) return
    for (const later of lent.slice(lent.indexOf(words) + 1)) if (later.id === id) later.behind = restoreText(later.behind, words)
    saveDraft(id, restoreText(draftOf(id), words))
  }
}

/** How many messages the user has begun here: the text, a recording, and photos that aren't checked yet. */
export function countUnfinished(id: number): number {
  const { texts, takes, unchecked } = useDrafts.getState()
  return Number(!!texts[id]) + Number(!!takes[id]) + (unchecked[id]?.length ?? 0)
}
