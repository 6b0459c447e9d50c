import type { TextKey } from '#/core/i18n/translate'
import { useLoad } from '#/core/net/reading/useLoad'
import { FAILURE_TEXTS, type Failure } from '#/core/net/request/failure'
import { useHasSession } from '#/core/session/tokens'
import { perUserMemory } from '#/core/storage/persistedStore'
import { useFootballStore } from '../footballStore'
import { fetchLoadout, loadout, saveLoadout } from '../stall/loadoutCalls'

/** Settings of a match that can be changed in the lobby. */
export const SETTINGS = ['stadium', 'club', 'formation', 'minutes'] as const
export type Setting = (typeof SETTINGS)[number]

const memory = perUserMemory(() => ({ isRead: false }))

export async function fetchSettings(): Promise<void> {
  await fetchLoadout()
  memory().isRead = true
}

/** For the shop and the pitch, which may open without the lobby: reads the settings unless that was done in this run. */
export const useServerSettings = () => useLoad(useHasSession() && (() => memory().isRead || fetchSettings()), [])

/**
 * Sends the choices that the server doesn't have yet, because it uses the settings that it has when a match begins. Returns the length of
 * the matches, or null if it couldn't be sent.
 */
export async function sendSettings(): Promise<string | null> {
  await loadout.send()
  return loadout.pending().minutes === undefined ? String(useFootballStore.getState().minutes) : null
}

const ERROR: Record<'not_owned' | Failure, TextKey> = { ...FAILURE_TEXTS, not_owned: 'football.shop.failed' }

/** Applies a setting at once. If the server refuses it, returns the text key of an explanation. */
export async function chooseSetting(setting: Setting, value: string): Promise<TextKey | null> {
  const saved = await saveLoadout(setting, value)
  return saved.ok ? null : ERROR[saved.why]
}
