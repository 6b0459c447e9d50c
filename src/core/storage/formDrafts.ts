import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { fields, record, string } from '#/lib/schema'

type Fields = Record<string, string | undefined>

const MAX_DRAFTS = 20

/** Unsent input, by form. The form that was changed last comes last. */
export const useFormDrafts = create<{ drafts: Record<string, Fields> }>()(
  persisted((): { drafts: Record<string, Fields> } => ({ drafts: {} }), {
    name: 'kv.forms',
    scope: 'user',
    read: fields({ drafts: record(record(string)) }),
  }),
)

export const formDraft = (form: string): Fields | undefined => useFormDrafts.getState().drafts[form]

export function saveFormDraft(form: string, draft: Fields): void {
  const { [form]: _, ...others } = useFormDrafts.getState().drafts
  useFormDrafts.setState({ drafts: Object.fromEntries([...Object.entries(others), [form, draft]].slice(-MAX_DRAFTS)) })
}

/** Call this when the server has accepted a text. `sent`: what was sent. A draft that was changed meanwhile stays. */
export function dropFormDraft(form: string, sent: Fields = {}): void {
  const { [form]: draft, ...others } = useFormDrafts.getState().drafts
  if (draft && Object.entries(sent).every(([name, value]) => draft[name] === value)) useFormDrafts.setState({ drafts: others })
}

/**
 * Like `useState` for the texts of a form, but they survive if the phone ends the app: `const [{ text }, write] = useFormDraft('appeal:7', {
 * text: '' })`. They stay until `dropFormDraft` is called or all fields of `empty` are empty. Other fields are stored only with a text.
 */
export function useFormDraft<F extends Fields>(form: string, empty: F): [draft: F, write: (changes: Partial<F>) => void] {
  const draft = useFormDrafts(({ drafts }) => drafts[form])
  function writeDraft(changes: Partial<F>): void {
    const next = { ...empty, ...formDraft(form), ...changes }
    if (Object.keys(empty).some((name) => next[name])) saveFormDraft(form, next)
    else dropFormDraft(form)
  }
  return [{ ...empty, ...draft }, writeDraft]
}

export const countFormDrafts = (): number =>
  Object.values(useFormDrafts.getState().drafts).filter((draft) => Object.values(draft).some((value) => value?.trim())).length
