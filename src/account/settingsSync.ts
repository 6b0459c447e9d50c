import type { StoreApi } from 'zustand'
import { addBreadcrumb } from '#/core/crash'
import { requestTimeOf } from '#/core/net/request/responseAge'
import { type SyncedValues, syncedValues } from '#/core/net/writing/syncedValues'
import { useIsDelayed } from '#/core/net/writing/useIsDelayed'
import type { SyncedValueName } from '#/core/net/writing/writeNames'
import { refreshAccount } from '#/core/session/resync'
import { onUserLeft } from '#/core/storage/persistedStore'
import { type Fields, fieldsOf } from '#/lib/readFields'
import { showAlertText } from '#/ui/kit/notices/showAlertText'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { PRIVACY, type Privacy, usePrivacyStore } from './privacyStore'
import { applySettings, type SettingRows, type SettingsOf } from './settingRow'
import { SETTINGS, useSettingsStore } from './settingsStore'

/** One store's part of the settings on the server, with the server's names. */
export interface SettingsPart {
  /** Under this name, the phone stores changes that the server doesn't have yet. */
  name: SyncedValueName
  /** Without a group, the fields are at the top level of the server's object. */
  group?: string
  read: () => Fields
  /** Receives only fields that differ. */
  apply: (fields: Fields) => void
  /** Valid values of a field. Any other value on the server is ignored, and isn't overwritten either. */
  choices?: Record<string, readonly unknown[]>
  /** Values of a new account that the app itself never sends. They are replaced by this phone's. */
  unset?: Fields
  /** What applies if the server has no value. If the user has chosen another one, the server has lost it, for example with a backup. */
  defaults?: Fields
  subscribe: StoreApi<unknown>['subscribe']
}

const parts: (SettingsPart & { shared: SyncedValues<Fields> })[] = []
/** The account's settings as last read, for parts that load later. */
let lastRead: { settings: Fields; requestedAt: number } | null = null
onUserLeft(() => {
  lastRead = null
})

/**
 * Whether the server's value can be used. A switch must be boolean and a choice must be a known value; anything else, such as `null`, neither
 * changes this phone nor is overwritten by it.
 */
const isValid = (here: unknown, value: unknown, choices?: readonly unknown[]): boolean =>
  choices ? choices.includes(value) : typeof here !== 'boolean' || typeof value === 'boolean'

/** Applies the account's settings. `isWhole`: settings that are missing don't exist in the account, so it gets this phone's. */
function applyServerPart(part: (typeof parts)[number], settings: Fields, requestedAt: number, isWhole: boolean): void {
  const { group, read, choices, unset, defaults = {}, shared } = part
  const server = fieldsOf(group ? settings[group] : settings)
  const entries = Object.entries(read()).flatMap(([name, here]) => {
    // Theme and language have no defaults on the server.
    const isLost = !group || (name in defaults && defaults[name] !== here)
    if (!(name in server)) return isWhole && isLost ? [[name, undefined]] : []
    if (server[name] === unset?.[name]) return [[name, undefined]]
    return isValid(here, server[name], choices?.[name]) ? [[name, server[name]]] : []
  })
  shared.applyServerValues(Object.fromEntries(entries), requestedAt, defaults)
}

/** Groups that the server applies. If it refuses a change, the old value returns. Other settings work on the phone alone, so they stay. */
const PROMISES = ['privacy', 'discovery', 'notify']

/** Adds a feature's settings: chat preferences, notification channels, deck filters. Can be called at any time, with the feature's code. */
export function syncSettings(part: SettingsPart): void {
  const { name, group, read, apply, subscribe } = part
  const isPromise = PROMISES.includes(group ?? '')
  const shared = syncedValues<Fields>(name, {
    stores: [{ subscribe }],
    read,
    show: apply,
    call: (fields) => ({ method: 'PATCH', path: '/me/settings', json: group ? { [group]: fields } : fields }),
    refetch: refreshAccount,
    onSuccess: (reply) => {
      // The response brings the changes of other phones.
      const { settings } = fieldsOf(reply)
      if (settings) for (const synced of parts) applyServerPart(synced, fieldsOf(settings), requestTimeOf(reply), false)
    },
    waitsForRestriction: isPromise ? undefined : true,
    onRefused: (fields, { status }) => {
      addBreadcrumb('net', `PATCH /me/settings ${status} ${JSON.stringify(group ? [group] : Object.keys(fields))}`)
      if (isPromise) whenFree('result', () => showAlertText({ id: 'settings', title: 'privacy.refused', tone: 'warning' }))
      return isPromise ? undefined : 'stays'
    },
  })
  const added = { ...part, shared }
  parts.push(added)
  if (lastRead) applyServerPart(added, lastRead.settings, lastRead.requestedAt, true)
}

interface AnyRow {
  server: string | null
  toServer?: (value: unknown) => unknown
  choices?: readonly unknown[]
  defaultValue?: unknown
}

/** Adds a store that is described by rows. `names`: see `SettingsPart`, by group. `applyValues` receives the fields that the server has changed. */
export function syncRows<Values extends object>(
  names: Record<string, SyncedValueName>,
  rows: SettingRows<Values>,
  { getState, subscribe }: Pick<StoreApi<Values>, 'getState' | 'subscribe'>,
  applyValues: (fields: Partial<Values>) => void,
): void {
  const synced = Object.entries(rows as Record<string, AnyRow>).flatMap(
    ([field, { server, toServer = (value: unknown) => value, choices = [true, false], defaultValue }]) => {
      const [name, group] = server?.split('.').reverse() ?? []
      return name ? [{ field, group, name, toServer, choices, defaultValue }] : []
    },
  )
  for (const group of new Set(synced.map((row) => row.group))) {
    const groupRows = synced.filter((row) => row.group === group)
    syncSettings({
      name: names[group ?? '']!,
      group,
      choices: Object.fromEntries(groupRows.map(({ name, choices, toServer }) => [name, choices.map(toServer)])),
      defaults: Object.fromEntries(
        groupRows.flatMap(({ name, toServer, defaultValue }) =>
          group && defaultValue !== undefined ? [[name, toServer(defaultValue)]] : [],
        ),
      ),
      read: () => Object.fromEntries(groupRows.map(({ field, name, toServer }) => [name, toServer(getState()[field as keyof Values])])),
      apply: (fields) => {
        const changed = groupRows.filter(({ name }) => name in fields)
        const values = changed.map(({ field, name, choices, toServer }) => [
          field,
          choices.find((choice) => toServer(choice) === fields[name]),
        ])
        applyValues(Object.fromEntries(values) as Partial<Values>)
      },
      subscribe,
    })
  }
}

/** Sends waiting changes at once, so that the server's next response includes them. Never fails. */
export const flushSettingsSave = async (): Promise<void> => void (await Promise.all(parts.map(({ shared }) => shared.send())))

/**
 * Sends a changed setting, or a group of them, before a request that depends on it: `await ensureSettingSent(PRIVACY.invisible)`. Throws if
 * there was no response, because the server would still use the old value.
 */
export async function ensureSettingSent({ server: place }: Pick<AnyRow, 'server'>): Promise<void> {
  const [group, name] = place?.split('.') ?? []
  const findPendingParts = () =>
    parts.filter((part) => part.group === group && Object.keys(part.shared.pending()).some((field) => !name || field === name))
  await Promise.all(findPendingParts().map(({ shared }) => shared.send()))
  if (findPendingParts().length) throw new Error(`the server hasn't taken ${place}`)
}

/** Whether others still see the old value of a setting, because the new one can't be sent now. For a switch, use `SharedSwitch`. */
export function useIsSettingPending({ server }: Pick<AnyRow, 'server'>): boolean {
  'use no memo' // Each setting always finds the same part, which the compiler can't know.
  const [name = '', group] = server?.split('.').reverse() ?? []
  const part = parts.find((known) => known.group === group && name in known.read())
  return useIsDelayed(part!.shared.useIsPending(name))
}

/** Takes over the server's settings, except for those that the user has changed. */
export function applyServerSettings(settings: Fields | null | undefined, requestedAt: number): void {
  if (!settings) return
  lastRead = { settings, requestedAt }
  for (const part of parts) applyServerPart(part, settings, requestedAt, true)
}

syncRows<Privacy>({ privacy: 'settings/privacy/ageHidden' }, PRIVACY, usePrivacyStore, usePrivacyStore.setState)
syncRows<SettingsOf<typeof SETTINGS>>({ '': 'settings//theme' }, SETTINGS, useSettingsStore, (changed) => {
  useSettingsStore.setState(changed)
  applySettings(SETTINGS, useSettingsStore.getState())
})
