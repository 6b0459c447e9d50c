import type { TextKey } from '#/core/i18n/translate'

/** Sheets that open over the settings screen. */
export type SettingsSheet = 'account' | 'feed' | 'legal'

/** An entry of the settings' search, and where it leads. */
export interface SettingsEntry {
  /** Also the id of the row that is highlighted on the screen. */
  id: string
  title: TextKey
  /** Title of the screen that contains it. */
  page: TextKey
  /** Everyday words for it. */
  hits: TextKey
  to: { route: string } | { sheet: SettingsSheet }
}

/** The entries of one screen: `const look = searchEntriesOf('/settings/look', 'settings.look.title')`. */
export const searchEntriesOf =
  (route: string, page: TextKey) =>
  (id: string, title: TextKey, hits: TextKey): SettingsEntry => ({ id, title, page, hits, to: { route } })

interface Synced<Value> {
  /** Path in the server's settings, such as `privacy.hidden`. */
  server: string
  /** Converts a value to the server's format, if that is different. */
  toServer?: (value: Value) => unknown
}

/** How a setting is synced with the server (`settingsSync`) and found in the settings' search (`profile/settings/settingsIndex`). */
type SettingRow<Value> = {
  /** Empty if the search finds only the whole screen. */
  search: readonly SettingsEntry[]
} & (
  | { /** The setting stays on this phone. */ server: null }
  /** Lists all values, except for a switch. */
  | (Synced<Value> & ([Value] extends [boolean] ? { choices?: undefined } : { choices: readonly Value[] }))
)

export type SettingRows<Values> = { [Field in keyof Values]: SettingRow<Values[Field]> }

/** A setting whose store is built from its rows by `settingsFrom`. */
type StoredSetting<Value> = SettingRow<Value> & {
  defaultValue: Value
  /** Passes the value to the engine that uses it, at every change and at every start. */
  apply?: (value: Value) => void
}
type ValueOf<Row> = Row extends { defaultValue: infer Value } ? Value : never
/** The settings that a table of rows describes. */
export type SettingsOf<Rows> = { -readonly [Field in keyof Rows]: ValueOf<Rows[Field]> }
type Setters<Values> = { [Field in keyof Values & string as `set${Capitalize<Field>}`]: (value: Values[Field]) => void }

/** Checks a row against the type of its value: `theme: setting<Theme>({ … })`. */
export const setting = <Value>(row: StoredSetting<Value>): StoredSetting<Value> => row

/** The initial state of a store: `showAge` in the table gives the field `showAge` and the action `setShowAge`. */
export function settingsFrom<Rows extends object>(
  rows: Rows,
  set: (fields: Partial<SettingsOf<Rows>>) => void,
): SettingsOf<Rows> & Setters<SettingsOf<Rows>> {
  const fields = Object.entries(rows as Record<string, StoredSetting<unknown>>).flatMap(([field, { defaultValue, apply }]) => {
    const changeField = (value: unknown) => {
      apply?.(value)
      set({ [field]: value } as Partial<SettingsOf<Rows>>)
    }
    return [
      [field, defaultValue],
      [`set${field[0]!.toUpperCase()}${field.slice(1)}`, changeField],
    ]
  })
  return Object.fromEntries(fields)
}

/** Passes all stored values to their engines. */
export function applySettings<Rows extends object>(rows: Rows, values: SettingsOf<Rows>): void {
  for (const [field, { apply }] of Object.entries(rows as Record<string, StoredSetting<unknown>>)) apply?.(values[field as keyof Rows])
}
