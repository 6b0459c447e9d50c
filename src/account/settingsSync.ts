import { create, type StoreApi } from 'zustand'
import { apiRequest, isRefusal } from '#/core/net/apiClient'
import type { Waiting } from '#/core/net/leaving'
import { refreshMe } from '#/core/net/resync'
import { signedInAs, useSessionStore } from '#/core/net/sessionStore'
import { addBreadcrumb } from '#/lib/crash'
import { whenAway } from '#/lib/foreground'
import { kept, onOwnerLeft, openStores } from '#/lib/keptStore'
import { newId } from '#/lib/newId'
import { type Fields, fieldsOf } from '#/lib/readFields'
import { anything, mapped, orNull, record, shaped, text } from '#/lib/shapes'
import { outdated } from '#/lib/storedText'
import { PRIVACY, type Privacy, usePrivacyStore } from './privacyStore'
import type { SettingRows, SettingsOf } from './settingRow'
import { SETTINGS, useSettingsStore } from './settingsStore'

const SAVE_AFTER_MS = 700
const RETRY_AFTER_MS = 5000
/** More than end while one answer is on its way. */
const MOST_SAVES = 20

/** One store's part of the settings that the server keeps too, in the server's names. */
export interface SettingsPart {
  /** Without a group the fields stand at the top of the server's object. */
  group?: string
  read: () => Fields
  /** Gets only fields that differ. */
  apply: (fields: Fields) => void
  /** The words that a field may have. Any other changes nothing here, and isn't overruled either. */
  words?: Record<string, readonly unknown[]>
  subscribe: (listener: () => void) => unknown
}

const parts: SettingsPart[] = []

/** Settings by place: `theme`, `privacy.hidden`. */
type Places = Fields

const placeOf = (group: string | undefined, name: string) => (group ? `${group}.${name}` : name)
const placesOf = (group: string | undefined, fields: Fields): Places =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [placeOf(group, name), value]))
const snapshot = (of = parts): Places => Object.assign({}, ...of.map(({ group, read }) => placesOf(group, read())))

function readServer(settings: Fields): Places {
  const places: Places = {}
  for (const [name, value] of Object.entries(settings))
    if (value && typeof value === 'object' && !Array.isArray(value)) Object.assign(places, placesOf(name, fieldsOf(value)))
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
 * A switch is on or off, and a choice is one of its words. Anything else, such as a `null` in its place, says nothing: it neither opens
 * what was closed here nor is it overruled by what this phone happens to have. In privacy, silence doesn't ask for this phone's defaults
 * either: on another phone, the person may just be closing something.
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
  /** Whose settings they are; null before anyone's were read. */
  forUser: string | null
  places: Places
  /** The last save, until it is answered: the server may have done it or not. */
  asked: { key: string; places: Places } | null
}

const isOutdated = ({ subscribe }: SettingsPart) => [...outdated].some((name) => openStores.get(name)?.subscribe === subscribe)

/** As it is stored. */
let noted: Agreed
/**
 * A choice that a full storage had no room for stands there in its old form. Beside a newer agreement that would be a wish to undo it, so
 * there the older one stays, too.
 */
function note(now: Agreed): Agreed {
  const old = Object.keys(snapshot(parts.filter(isOutdated)))
  const before = Object.fromEntries(old.map((place) => [place, noted.places[place]]))
  const isAsked = old.some((place) => place in (now.asked?.places ?? {}))
  noted = { ...now, places: { ...now.places, ...before }, asked: isAsked ? null : now.asked }
  return noted
}

/**
 * The settings on which phone and server last agreed. They outlive a restart, so that a change that was never sent is told apart
 * from an old value. Before the first agreement with an account they are what it found on this phone.
 */
const useAgreed = create<Agreed>()(
  kept((): Agreed => ({ forUser: null, places: {}, asked: null }), {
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
/** The account's settings as they were last read, for the parts that come later. */
let fromServer: Places | null = null
/** When the newest answer that was taken over was asked for. One from before it tells of the past. */
let heardOf = Number.NEGATIVE_INFINITY
/** What the server has refused in this run. */
let refused: Places = {}
/** Of a save that was refused, what is still to be asked for by itself: one setting that the server doesn't know takes no other along. */
const doubted = new Set<string>()
/** What was saved in this run, and when: an answer that was asked for before knows nothing of it. */
let saved: { at: number; places: Places }[] = []

// A guest's settings are not sent to the account into which the guest signs in, unless it is the one that they have just made.
onOwnerLeft((along) => {
  fromServer = null
  heardOf = Number.NEGATIVE_INFINITY
  saved = []
  refused = {}
  doubted.clear()
  useAgreed.setState({ forUser: null, places: along.length ? {} : snapshot(), asked: null })
})

/**
 * Only what these parts have; the others may come later. What an account's first answer does not have counts as null there, and is sent;
 * a later one without it takes nothing back.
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
/** What this phone had by itself before it spoke with the server about it. The account gets it only where it has none. */
const newHere = new Set<string>()
/** A setting that is new to this phone was not changed by the person. */
function begin({ group, read }: SettingsPart): void {
  const found = placesOf(group, read())
  for (const place of Object.keys(found)) if (!(place in agreed())) newHere.add(place)
  useAgreed.setState(({ places }) => ({ places: { ...found, ...places } }))
}

/** What the person has changed and the server does not know for certain. */
function unsent(): Places {
  const { places: known, asked } = useAgreed.getState()
  return Object.fromEntries(
    Object.entries(snapshot()).filter(([place, value]) => !same(value, known[place]) || (asked && place in asked.places)),
  )
}

/** Adds a feature's part: chat preferences, notification channels, deck filters. It may come at any time, with the feature's code. */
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

/** Adds a store whose settings have a row each. `take` gets those that the server has changed. */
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

/** Sends what the person changes from now on. */
export function startSettingsSync(): void {
  if (watching) return
  watching = true
  for (const { subscribe } of parts) subscribe(onChange)
  // Whoever hides something and leaves the app at once is hidden.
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

/** Without a definite answer the same save is asked for again under its key, or another phone's later choice would be undone by it. */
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
    // What another phone has chosen since stands in a fresh answer only.
    if (isRepeated) void refreshMe()
  } catch (error) {
    if (!isRefusal(error)) return scheduleSettingsSave(RETRY_AFTER_MS)
    useAgreed.setState({ asked: null })
    if (error.status !== 422) return
    if (sentPlaces.length > 1) {
      for (const place of sentPlaces) doubted.add(place)
      return sendUnsent()
    }
    addBreadcrumb('net', `PATCH /me/settings 422 ${JSON.stringify(Object.keys(writeServer(sent)))}`)
    refused = { ...refused, ...sent }
    agreeOn({ ...agreed(), ...sent })
  }
  const wasDoubted = sentPlaces.some((place) => doubted.delete(place))
  if (isRepeated || wasDoubted) return sendUnsent()
  if (!timer && Object.keys(unsent()).length) scheduleSettingsSave()
}

/** What was sent counts as sent, even where the server kept another value: it is not sent for ever. All else it says is news. */
function takeSaved(sent: Places, settings: unknown, askedAt: number): void {
  agreeOn({ ...agreed(), ...sent })
  useAgreed.setState({ asked: null })
  saved = [...saved, { at: performance.now(), places: sent }].slice(-MOST_SAVES)
  if (settings) hear({ ...agreed(), ...fromServer, ...readServer(fieldsOf(settings)), ...refused, ...sent }, askedAt)
}

/** Sends at once what still waits, so that the server's next answer knows it. Never fails. */
export async function flushSettingsSave(): Promise<void> {
  clearTimeout(timer)
  timer = undefined
  while (running) await running
  await saveSettings()
}

/**
 * Sends a changed setting before a call that it covers: `await toldFirst(PRIVACY.invisible)`. Without an answer it throws, because the server
 * would still go by the old value.
 */
export async function toldFirst({ server: place }: Pick<AnyRow, 'server'>): Promise<void> {
  if (!place || !(place in unsent())) return
  await flushSettingsSave()
  if (place in (useAgreed.getState().asked?.places ?? {})) throw new Error(`the server hasn't taken ${place}`)
}

export const settingsWait: Waiting = {
  called: 'leave.settings',
  count: () => (userId() ? Object.keys(unsent()).length : 0),
  send: flushSettingsSave,
}

/** Takes the server's settings over, but for what the person has changed here since they were asked for. */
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
syncRows<SettingsOf<typeof SETTINGS>>(SETTINGS, useSettingsStore, ({ theme, locale }) => {
  const { setTheme, setLocale } = useSettingsStore.getState()
  if (theme) setTheme(theme)
  if (locale) setLocale(locale)
})
