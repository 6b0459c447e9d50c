import { failureText } from '#/core/net/failure'
import { sharedRead } from '#/core/net/sharedRead'
import { useHasSession } from '#/core/net/tokens'
import { useLoad } from '#/core/net/useLoad'
import { perUserMemory } from '#/lib/persistedStore'
import type { TextKey } from '#/ui/i18n/translate'
import { normalizeMinutes, useFootballStore } from '../footballStore'
import { normalizeFormation } from '../formations'
import { choices, fetchLoadout } from '../stall/loadoutCalls'

/** Settings of a match that can be changed in the lobby. */
export const SETTINGS = ['stadium', 'club', 'formation', 'minutes'] as const
export type Setting = (typeof SETTINGS)[number]

const mine = perUserMemory(() => ({ isRead: false }))

/** Applies the server's settings, unless the user has changed some during the request. */
export const readSettings = sharedRead(async () => {
  const before = useFootballStore.getState()
  const { minutes, formation, ...kit } = await fetchLoadout()
  mine().isRead = true
  const now = useFootballStore.getState()
  if (now.kit !== before.kit || now.minutes !== before.minutes || now.formation !== before.formation) return
  now.setKit(kit)
  if (minutes !== undefined) now.setMinutes(minutes)
  if (formation !== undefined) now.setFormation(formation)
})

/** For the shop and the pitch, which may open without the lobby: reads the settings unless that was done in this run. */
export const useServerSettings = () => useLoad(useHasSession() && (() => mine().isRead || readSettings()), [])

/**
 * Sends the choices that the server doesn't have yet, because it uses the settings that it has when a match begins. Returns the length of
 * the matches, or null if it couldn't be sent.
 */
export async function sendSettings(): Promise<string | null> {
  await choices.send()
  const isUnsent = choices.waiting().some(({ data }) => data.kind === 'minutes')
  return isUnsent ? null : String(useFootballStore.getState().minutes)
}

/** Applies a setting at once. If the server refuses it, returns the text key of an explanation. */
export async function chooseSetting(setting: Setting, value: string): Promise<TextKey | null> {
  const { setMinutes, setFormation, setKit } = useFootballStore.getState()
  if (setting === 'minutes') setMinutes(normalizeMinutes(value))
  else if (setting === 'formation') setFormation(normalizeFormation(value))
  else setKit({ [setting]: value })
  const told = await choices.tell({ kind: setting, ref: value })
  if (told.is !== 'refused') return null
  return told.error.code === 'not_owned' ? 'football.shop.failed' : failureText(told.error)
}
