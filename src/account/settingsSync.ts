import { create, type StoreApi } from 'zustand'
import { apiRequest, isRefusal } from '#/core/net/apiClient'
import { isRestrictedReply } from '#/core/net/errorEffects'
import type { UnsentData } from '#/core/net/leaving'
import { refreshMe } from '#/core/net/resync'
import { signedInAs, useSessionStore } from '#/core/net/sessionStore'
import { addBreadcrumb } from '#/lib/crash'
import { whenAway } from '#/lib/foreground'
import { newId } from '#/lib/newId'
import { onUserLeft, openStores, persisted } from '#/lib/persistedStore'
import { type Fields, fieldsOf, isMap } from '#/lib/readFields'
import { anything, mapped, orNull, record, shaped, text } from '#/lib/shapes'
import { outdated } from '#/lib/storedText'
import { sayText } from '#/ui/kit/sayText'
import { PRIVACY, type Privacy, usePrivacyStore } from './privacyStore'
import { applySettings, type SettingRows, type SettingsOf } from './settingRow'
import { SETTINGS, useSettingsStore } from './settingsStore'

const SAVE_AFTER_MS = 700
const RETRY_AFTER_MS = 5000
/** How many recent saves are remembered. Fewer than this end while one response is pending. */
const MOST_SAVES = 20

/** One store's part of the settings on the server, with the server's names. */
export interface SettingsPart {
  /** Without a group, the fields are at the top level of the server's object. */
  group?: string
  read: () => Fields
  /** Receives only fields that differ. */
  apply: (fields: Fields) => void
  /** Valid values of a field. Any other value on the server is ignored, and isn't overwritten either. */
  words?: Record<string, readonly unknown[]>
  subscribe: (listener: () => void) => unknown
}

const parts: SettingsPart[] = []

/** Settings by path: `theme`, `privacy.hidden`. */
type Places = Fields

const placeOf = (group: string | undefined, name: string) => (group ? `${group}.${name}` : name)
const placesOf = (group: string | undefined, fields: Fields): Places =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [placeOf(group, name), value]))
const snapshot = (of = parts): Places => Object.assign({}, ...of.map(({ group, read }) => placesOf(group, read())))

function readServer(settings: Fields): Places {
  const places: Places = {}
  for (const [name, value] of Object.entries(settings))
    if (isMap(value)) Object.assign(places, placesOf(name, fieldsOf(value)))
    else places[name] = value
  return places
}

function writeServer(places: Places): Fields {
  const settings: Fields = {}
  for (const [place, value] of Object.entries(places)) {
    const [group = '', name] = place.split('.')
    if (!name) settings[group] = value
    else settings[group] = { ...fieldsOf(settings[group]), [name]: value }
  }
  return settings
}

/**
 * Whether the server's value is to be ignored. A switch must be boolean and a choice must be a known value; anything else, such as `null`,
 * neither changes this phone nor is overwritten by it. Missing privacy settings aren't replaced by this phone's defaults, because the user
 * may just be restricting them on another phone.
 */
function saysNothing({ group, words }: SettingsPart, name: string, here: unknown, server: Places): boolean {
  const place = placeOf(group, name)
  const isNamed = group === 'privacy' || place in server || (group && server[group] === null)
  if (!isNamed) return false
  const known = words?.[name]
  return known ? !known.some((word) => word === server[place]) : typeof here === 'boolean' && typeof server[place] !== 'boolean'
}

const same = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

interface Agreed {
  /** The user whose settings these are; null before the first response. */
  forUser: string | null
  places: Places
  /** The last save without a response. The server may have applied it. */
  asked: { key: string; places: Places } | null
}

const isOutdated = ({ subscribe }: SettingsPart) => [...outdated].some((name) => openStores.get(name)?.subscribe === subscribe)

/** The state as it is stored. */
let noted: Agreed
/**
 * If storage is full, a new choice may be stored in its old form. Together with a newer agreement, that would look like a wish to undo it,
 * so the older agreement is stored too.
 */
function note(now: Agreed): Agreed {
  const old = Object.keys(snapshot(parts.filter(isOutdated)))
  const before = Object.fromEntries(old.map((place) => [place, noted.places[place]]))
  const isAsked = old.some((place) => place in (now.asked?.places ?? {}))
  noted = { ...now, places: { ...now.places, ...before }, asked: isAsked ? null : now.asked }
  return noted
}

/**
 * The settings on which phone and server last agreed. Stored, so that an unsent change can be told from an old value after a restart.
 * Before the first agreement with an account, they are the phone's initial settings.
 */
const useAgreed = create<Agreed>()(
  persisted((): Agreed => ({ forUser: null, places: {}, asked: null }), {
    name: 'kv.settings.server',
    whose: 'phone',
    keep: note,
    onRead: note,
    read: shaped({ forUser: orNull(text), places: mapped(anything), asked: orNull(record({ key: text, places: mapped(anything) })) }),
  }),
)
const agreed = () => useAgreed.getState().places

const userId = () => useSessionStore.getState().userId

let watching = false
let applying = false
let timer: ReturnType<typeof setTimeout> | undefined
let running: Promise<void> | null = null
/** The account's settings as last read, for parts that load later. */
let fromServer: Places | null = null
/** When the newest applied response was requested. Responses to earlier requests are outdated. */
let heardOf = Number.NEGATIVE_INFINITY
/** Values that the server has refused in this run. */
let refused: Places = {}
/** Settings of a refused save that are now sent one by one, so that an unknown setting doesn't block the others. */
const doubted = new Set<string>()
/** Saves of this run with their times. Responses to earlier requests don't include them. */
let saved: { at: number; places: Places }[] = []

// A guest's settings aren't sent to an existing account, only to the one that the guest has just created.
onUserLeft((isSameUser) => {
  fromServer = null
  heardOf = Number.NEGATIVE_INFINITY
  saved = []
  refused = {}
  doubted.clear()
  useAgreed.setState({ forUser: null, places: isSameUser ? {} : snapshot(), asked: null })
})

/**
 * Covers only these parts, because others may load later. Settings missing in an account's first response count as null and are sent; later
 * responses without them change nothing.
 */
function agreeOn(places: Places, of = parts): void {
  const { forUser, places: before } = useAgreed.getState()
  const known = forUser === userId() ? { ...before, ...places } : places
  const here = Object.keys(snapshot(of)).map((place) => {
    const isNew = newHere.delete(place) && !(place in places)
    return [place, isNew ? null : (known[place] ?? null)]
  })
  useAgreed.setState({ forUser: userId(), places: { ...before, ...Object.fromEntries(here) } })
}
/** Initial settings of this phone that were never synced. They are sent only if the account has none. */
const newHere = new Set<string>()
/** A setting that is new on this phone wasn't changed by the user. */
function begin({ group, read }: SettingsPart): void {
  const found = placesOf(group, read())
  for (const place of Object.keys(found)) if (!(place in agreed())) newHere.add(place)
  useAgreed.setState(({ places }) => ({ places: { ...found, ...places } }))
}

/** Changes by the user that the server hasn't confirmed. */
function unsent(): Places {
  const { places: known, asked } = useAgreed.getState()
  return Object.fromEntries(
    Object.entries(snapshot()).filter(([place, value]) => !same(value, known[place]) || (asked && place in asked.places)),
  )
}

/** Adds a feature's settings: chat preferences, notification channels, deck filters. Can be called at any time, with the feature's code. */
export function syncSettings(part: SettingsPart): void {
  parts.push(part)
  begin(part)
  if (fromServer) takeOver(fromServer, [part])
  if (!watching) return
  part.subscribe(onChange)
  onChange()
}

interface AnyRow {
  server: string | null
  says?: (value: unknown) => unknown
  choices?: readonly unknown[]
}

/** Adds a store that is described by rows. `take` receives the fields that the server has changed. */
export function syncRows<Values extends object>(
  rows: SettingRows<Values>,
  { getState, subscribe }: Pick<StoreApi<Values>, 'getState' | 'subscribe'>,
  take: (fields: Partial<Values>) => void,
): void {
  const synced = Object.entries(rows as Record<string, AnyRow>).flatMap(
    ([field, { server, says = (value: unknown) => value, choices = [true, false] }]) => {
      const [name, group] = server?.split('.').reverse() ?? []
      return name ? [{ field, group, name, says, choices }] : []
    },
  )
  for (const group of new Set(synced.map((one) => one.group))) {
    const own = synced.filter((one) => one.group === group)
    syncSettings({
      group,
      words: Object.fromEntries(own.map(({ name, choices, says }) => [name, choices.map(says)])),
      read: () => Object.fromEntries(own.map(({ field, name, says }) => [name, says(getState()[field as keyof Values])])),
      apply: (fields) => {
        const changed = own.filter(({ name }) => name in fields)
        const values = changed.map(({ field, name, choices, says }) => [field, choices.find((choice) => says(choice) === fields[name])])
        take(Object.fromEntries(values) as Partial<Values>)
      },
      subscribe,
    })
  }
}

function onChange(): void {
  if (!applying && userId() && Object.keys(unsent()).length) scheduleSettingsSave()
}

/** Sends the user's changes from now on. */
export function startSettingsSync(): void {
  if (watching) return
  watching = true
  for (const { subscribe } of parts) subscribe(onChange)
  // A user who hides something and leaves the app at once should be hidden already.
  whenAway(() => timer && flushSettingsSave())
  onChange()
}

export function scheduleSettingsSave(delay = SAVE_AFTER_MS): void {
  clearTimeout(timer)
  timer = setTimeout(() => {
    timer = undefined
    if (running) scheduleSettingsSave()
    else void saveSettings()
  }, delay)
}

function saveSettings(): Promise<void> {
  running = sendUnsent().finally(() => {
    running = null
  })
  return running
}

/** A save without a clear response is repeated with its key. With a new key, it could undo a later choice on another phone. */
function nextSave(): { key: string; places: Places; isRepeated: boolean } {
  const all = unsent()
  const alone = Object.keys(all).find((place) => doubted.has(place))
  const places = alone ? { [alone]: all[alone] } : all
  const { asked } = useAgreed.getState()
  const isRepeated = !!asked && Object.entries(asked.places).every(([place, value]) => same(value, places[place]))
  return isRepeated ? { ...asked, isRepeated } : { key: newId(), places, isRepeated }
}

async function sendUnsent(): Promise<void> {
  const { key, places: sent, isRepeated } = nextSave()
  if (!signedInAs() || !Object.keys(sent).length) return
  useAgreed.setState({ asked: { key, places: sent } })
  const askedAt = performance.now()
  const sentPlaces = Object.keys(sent)
  try {
    const json = writeServer(sent)
    const reply = fieldsOf(await apiRequest('/me/settings', { method: 'PATCH', json, idempotencyKey: key }))
    takeSaved(sent, isRepeated ? null : reply.settings, askedAt)
    // The repeated response is old, so changes of other phones need a new request.
    if (isRepeated) void refreshMe()
  } catch (error) {
    if (!isRefusal(error)) return scheduleSettingsSave(RETRY_AFTER_MS)
    useAgreed.setState({ asked: null })
    if (isRestrictedReply(error.body)) return takeBackPrivacy(sent)
    // Otherwise a setting that the server refuses would hold back the others, such as a privacy switch.
    if (sentPlaces.length > 1) {
      for (const place of sentPlaces) doubted.add(place)
      return sendUnsent()
    }
    addBreadcrumb('net', `PATCH /me/settings ${error.status} ${JSON.stringify(Object.keys(writeServer(sent)))}`)
    refused = { ...refused, ...sent }
    agreeOn({ ...agreed(), ...sent })
  }
  const wasDoubted = sentPlaces.some((place) => doubted.delete(place))
  if (isRepeated || wasDoubted) return sendUnsent()
  if (!timer && Object.keys(unsent()).length) scheduleSettingsSave()
}

/** A refused switch mustn't promise what the server doesn't do. Other settings apply on this phone all the same. */
function takeBackPrivacy(sent: Places): void {
  let isBack = false
  for (const { group, read, apply } of parts) {
    if (group !== 'privacy') continue
    const back = Object.entries(read()).flatMap(([name, here]) => {
      const place = placeOf(group, name)
      const known = agreed()[place] ?? null
      return place in sent && same(here, sent[place]) && known !== null ? [[name, known] as const] : []
    })
    if (back.length) apply(Object.fromEntries(back))
    isBack ||= back.length > 0
  }
  if (isBack) sayText({ id: 'settings', title: 'privacy.refused', tone: 'warning' })
}

/**
 * Sent values count as saved even if the server stored others, so that they aren't sent for ever. Everything else in the response is new.
 */
function takeSaved(sent: Places, settings: unknown, askedAt: number): void {
  agreeOn({ ...agreed(), ...sent })
  useAgreed.setState({ asked: null })
  saved = [...saved, { at: performance.now(), places: sent }].slice(-MOST_SAVES)
  if (settings) hear({ ...agreed(), ...fromServer, ...readServer(fieldsOf(settings)), ...refused, ...sent }, askedAt)
}

/** Sends waiting changes at once, so that the server's next response includes them. Never fails. */
export async function flushSettingsSave(): Promise<void> {
  clearTimeout(timer)
  timer = undefined
  while (running) await running
  await saveSettings()
}

/**
 * Sends a changed setting, or a group of them, before a request that depends on it: `await toldFirst(PRIVACY.invisible)`. Throws if there
 * was no response, because the server would still use the old value.
 */
export async function toldFirst({ server: place }: Pick<AnyRow, 'server'>): Promise<void> {
  const waits = () => Object.keys(unsent()).some((one) => one === place || one.startsWith(`${place}.`))
  if (!place || !waits()) return
  await flushSettingsSave()
  // The setting may also be unsent because it waits behind another setting that the server hasn't answered.
  if (useAgreed.getState().asked && waits()) throw new Error(`the server hasn't taken ${place}`)
}

export const settingsWait: UnsentData = {
  called: 'leave.settings',
  // After the session has ended, they still exist. Before the first account, they are this phone's choices.
  count: () => ((userId() ?? useAgreed.getState().forUser) ? Object.keys(unsent()).length : 0),
  send: flushSettingsSave,
}

/** Takes over the server's settings, except for changes by the user since the request. */
export function applyServerSettings(settings: Fields | null | undefined, askedAt = performance.now()): void {
  if (!settings) return
  const since = saved.filter(({ at }) => at > askedAt).map(({ places }) => places)
  hear(Object.assign(readServer(settings), ...since), askedAt)
  if (watching) onChange()
}

function hear(places: Places, askedAt: number): void {
  if (askedAt < heardOf) return
  heardOf = askedAt
  fromServer = places
  takeOver(places, parts)
}

function takeOver(server: Places, by: SettingsPart[]): void {
  const waiting = unsent()
  const told = { ...server }
  applying = true
  try {
    for (const part of by) {
      const { group, read, apply } = part
      const differing = Object.entries(read()).flatMap(([name, here]) => {
        const place = placeOf(group, name)
        if (saysNothing(part, name, here, server)) told[place] = agreed()[place]
        return place in told && !(place in waiting) && !same(here, told[place]) ? [[name, told[place]] as const] : []
      })
      if (differing.length) apply(Object.fromEntries(differing))
    }
    agreeOn(told, by)
  } finally {
    applying = false
  }
}

syncRows<Privacy>(PRIVACY, usePrivacyStore, usePrivacyStore.setState)
syncRows<SettingsOf<typeof SETTINGS>>(SETTINGS, useSettingsStore, (changed) => {
  useSettingsStore.setState(changed)
  applySettings(SETTINGS, useSettingsStore.getState())
})
