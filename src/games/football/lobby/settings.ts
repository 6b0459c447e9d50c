import type { TextKey } from '#/ui/i18n/translate'
import { normalizeMinutes, useFootballStore } from '../footballStore'
import { normalizeFormation } from '../formations'
import { choices, fetchLoadout } from '../stall/loadoutCalls'

/** What a match begins with and can be chosen in the lobby. */
export const SETTINGS = ['stadium', 'club', 'formation', 'minutes'] as const
export type Setting = (typeof SETTINGS)[number]

/** Takes over what the server keeps, unless something was chosen here meanwhile. */
export async function readSettings(): Promise<void> {
  const before = useFootballStore.getState()
  const { minutes, formation, ...kit } = await fetchLoadout()
  const now = useFootballStore.getState()
  if (now.kit !== before.kit || now.minutes !== before.minutes || now.formation !== before.formation) return
  now.setKit(kit)
  if (minutes !== undefined) now.setMinutes(minutes)
  if (formation !== undefined) now.setFormation(formation)
}

/** Holds at once. Gives what there is to say where the server doesn't want it. */
export async function chooseSetting(setting: Setting, value: string): Promise<TextKey | null> {
  const { setMinutes, setFormation, setKit } = useFootballStore.getState()
  if (setting === 'minutes') setMinutes(normalizeMinutes(value))
  else if (setting === 'formation') setFormation(normalizeFormation(value))
  else setKit({ [setting]: value })
  const told = await choices.tell({ kind: setting, ref: value })
  if (told.is !== 'refused') return null
  return told.error.code === 'not_owned' ? 'football.shop.failed' : 'football.lobby.offline'
}
