import type { TextKey } from '#/ui/i18n/translate'

/** What opens over the settings instead of leading away. */
export type SettingsSheet = 'account' | 'location' | 'feed' | 'legal'

/** How the search of the settings finds something, and where that leads. */
export interface SettingsEntry {
  /** Also that of the row which lights up on the screen. */
  id: string
  title: TextKey
  /** Where it is. */
  page: TextKey
  /** Everyday words for it. */
  hits: TextKey
  to: { route: string } | { sheet: SettingsSheet }
}

/** The entries of one screen: `const look = entriesOf('/settings/look', 'settings.look.title')`. */
export const entriesOf =
  (route: string, page: TextKey) =>
  (id: string, title: TextKey, hits: TextKey): SettingsEntry => ({ id, title, page, hits, to: { route } })

interface Shared<Value> {
  /** Its place in the server's settings, such as `privacy.hidden`. */
  server: string
  /** What the server says for a value, where it has another word for it. */
  says?: (value: Value) => unknown
}

/**
 * A setting in one row, under the name of its field in the store: what the server is told (`settingsSync`) and what the search finds
 * (`profile/settings/settingsIndex`) follow from it.
 */
export type SettingRow<Value> = {
  /** Empty where it is found with its whole screen. */
  search: readonly SettingsEntry[]
} /** It stays on this phone. */ & (
  | { server: null }
  /** All that can be chosen is named, but for a switch. */
  | (Shared<Value> & ([Value] extends [boolean] ? { choices?: undefined } : { choices: readonly Value[] }))
)

export type SettingRows<Values> = { [Field in keyof Values]: SettingRow<Values[Field]> }
