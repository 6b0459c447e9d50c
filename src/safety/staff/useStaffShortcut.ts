import { useEffect, useState } from 'react'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { type Fields, fieldsOf, textOf } from '#/lib/readFields'
import { normalizeShortcutCard, parseShortcut, type Shortcut, type ShortcutCard, type ShortcutItem } from './shortcut'
import { useStaffFlag } from './staffFlag'

interface Shown {
  /** The command to which the card belongs. Later responses are compared with this object, and ignored if it has changed. */
  command: Shortcut
  card: ShortcutCard
  /** The id of the chosen item. */
  ref: ShortcutItem['id'] | null
  busy: boolean
  done: boolean
  error: string | null
}

const FRESH = { ref: null, busy: false, done: false, error: null }
const PAUSE_MS = 600
const PAUSE_WITH_TARGET_MS = 300

const requestShortcut = async (json: object): Promise<Fields> =>
  fieldsOf(await apiRequest('/me/shortcut', { method: 'POST', changes: [], json, isValidResponse: hasFields }))
const hasCard = ({ ok, mode }: Fields) => ok === true && !!mode

/** Lets staff moderate from a search field. `card` is set while the text is a command that the server knows. */
export function useStaffShortcut(text: string) {
  const isStaff = useStaffFlag((staff) => staff.isStaff)
  const [shown, setShown] = useState<Shown | null>(null)
  const [dismissed, setDismissed] = useState<string | null>(null)
  if (dismissed !== null && dismissed !== text) setDismissed(null)

  const typed = isStaff && dismissed !== text ? parseShortcut(text) : null
  // The card acts on the person whom it names, so it goes as soon as the text changes.
  if (shown && (shown.command.code !== typed?.code || shown.command.target !== typed?.target)) setShown(null)
  const { code, target } = typed ?? { code: null, target: null }
  useEffect(() => {
    if (!code) return
    let current = true
    async function openShortcut(command: Shortcut): Promise<void> {
      const reply = await requestShortcut(command).catch(() => ({}))
      if (current && hasCard(reply)) setShown({ ...FRESH, command, card: normalizeShortcutCard(reply) })
    }
    const timer = setTimeout(() => void openShortcut({ code, target }), target ? PAUSE_WITH_TARGET_MS : PAUSE_MS)
    return () => {
      current = false
      clearTimeout(timer)
    }
  }, [code, target])

  /** Sends the next step of the command. The response is applied only if the card still belongs to the same command. */
  async function runStep(ref: Shown['ref'], more: object, read: (reply: Fields) => Partial<Shown> | null): Promise<void> {
    if (!shown || shown.busy) return
    const { command } = shown
    const updateShown = (fields: Partial<Shown>) => setShown((now) => (now?.command === command ? { ...now, ...fields } : now))
    updateShown({ ref, busy: true, error: null })
    const reply = await requestShortcut({ ...command, ref, ...more }).catch((): Fields => ({}))
    updateShown({ busy: false, ...(read(reply) ?? { error: textOf(reply.error) ?? 'failed' }) })
  }

  return {
    card: shown?.card ?? null,
    busy: shown?.busy ?? false,
    done: shown?.done ?? false,
    error: shown?.error ?? null,
    pick: (id: ShortcutItem['id']) => runStep(id, {}, (reply) => (hasCard(reply) ? { card: normalizeShortcutCard(reply) } : null)),
    run: () => runStep(shown?.ref ?? null, { confirm: true }, ({ done }) => (done === true ? { done } : null)),
    dismiss: () => setDismissed(text),
  }
}
