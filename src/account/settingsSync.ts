import { create } from 'zustand'
import { ApiError, apiRequest } from '#/core/net/apiClient'
import { useSessionStore } from '#/core/net/sessionStore'
import { hasSession } from '#/core/net/tokens'
import { addBreadcrumb } from '#/lib/crash'
import { kept } from '#/lib/keptStore'
import { type MessageFrom, usePrivacyStore } from './privacyStore'
import { type Theme, useSettingsStore } from './settingsStore'

const SAVE_AFTER_MS = 700
const RETRY_AFTER_MS = 5000
/** More than end while one answer is on its way. */
const MOST_SAVES = 20

type Fields = Record<string, unknown>
type Group = 'privacy' | 'notify' | 'discovery' | 'chat'

/** One store's share of the settings that the server keeps too, in the server's names. */
export interface SettingsShare {
  /** Without a group the fields stand at the top of the server's object. */
  group?: Group
  read: () => Fields
  /** Gets only fields that differ. */
  apply: (fields: Fields) => void
  subscribe: (listener: () => void) => unknown
}

const shares: SettingsShare[] = [
  {
    read: () => {
      const { locale, theme } = useSettingsStore.getState()
      return { locale, theme }
    },
    apply: ({ locale, theme }) => {
      const settings = useSettingsStore.getState()
      if (locale === 'fa' || locale === 'en') settings.setLocale(locale)
      if (theme === 'light' || theme === 'dark' || theme === 'system') settings.setTheme(theme as Theme)
    },
    subscribe: useSettingsStore.subscribe,
  },
  {
    group: 'privacy',
    read: () => {
      const mine = usePrivacyStore.getState()
      return {
        hidden: mine.paused,
        ageHidden: !mine.showAge,
        distanceHidden: !mine.showDistance,
        birthdayHidden: !mine.showBirthday,
        lastSeen: mine.showOnline ? 'everyone' : 'nobody',
        messageFrom: mine.messageFrom,
        invisible: mine.invisible,
        web: mine.showOnWeb,
      }
    },
    apply: (fields) => {
      const mine = usePrivacyStore.getState()
      if ('hidden' in fields) mine.setPaused(!!fields.hidden)
      if ('ageHidden' in fields) mine.setShowAge(!fields.ageHidden)
      if ('distanceHidden' in fields) mine.setShowDistance(!fields.distanceHidden)
      if ('birthdayHidden' in fields) mine.setShowBirthday(!fields.birthdayHidden)
      if ('lastSeen' in fields) mine.setShowOnline(fields.lastSeen !== 'nobody')
      if ('messageFrom' in fields) mine.setMessageFrom(fields.messageFrom as MessageFrom)
      if ('invisible' in fields) mine.setInvisible(!!fields.invisible)
      if ('web' in fields) mine.setShowOnWeb(!!fields.web)
    },
    subscribe: usePrivacyStore.subscribe,
  },
]

/** Settings by place: `theme`, `privacy.hidden`. */
type Places = Fields

const placesOf = (group: string | undefined, fields: Fields): Places =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [group ? `${group}.${name}` : name, value]))
const snapshot = (of = shares): Places => Object.assign({}, ...of.map(({ group, read }) => placesOf(group, read())))

function readServer(settings: Fields): Places {
  const places: Places = {}
  for (const [name, value] of Object.entries(settings))
    if (value && typeof value === 'object' && !Array.isArray(value)) Object.assign(places, placesOf(name, value as Fields))
    else places[name] = value
  return places
}

function writeServer(places: Places): Fields {
  const settings: Fields = {}
  for (const [place, value] of Object.entries(places)) {
    const [group, name] = place.split('.') as [string, string?]
    if (!name) settings[group] = value
    else settings[group] = { ...(settings[group] as Fields), [name]: value }
  }
  return settings
}

const same = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

interface Agreed {
  /** Whose settings they are; null before anyone's were read. */
  forUser: string | null
  places: Places
}

/**
 * The settings on which phone and server last agreed. They outlive a restart, so that a change that was never sent is told apart
 * from an old value. Before the first agreement with an account they are what it found on this phone.
 */
const useAgreed = create<Agreed>()(kept((): Agreed => ({ forUser: null, places: {} }), { name: 'kv.settings.server', whose: 'phone' }))
const agreed = () => useAgreed.getState().places

const userId = () => useSessionStore.getState().userId
/** A guest's settings are not sent to the account into which the guest signs in. */
function beginAnew({ userId }: { userId: string | null }): void {
  const { forUser } = useAgreed.getState()
  if (!userId || forUser === null || forUser === userId) return
  fromServer = null
  saved = []
  refused = {}
  useAgreed.setState({ forUser: null, places: snapshot() })
}
useSessionStore.subscribe(beginAnew)
/** Only what these shares have; the others may come later. What the server does not have yet counts as null there, and is sent. */
function agreeOn(places: Places, of = shares): void {
  const here = Object.keys(snapshot(of)).map((place) => [place, places[place] ?? null])
  useAgreed.setState(({ places: before }) => ({ forUser: userId(), places: { ...before, ...Object.fromEntries(here) } }))
}
/** A setting that is new to this phone was not changed by the person. */
function begin({ group, read }: SettingsShare): void {
  const found = placesOf(group, read())
  useAgreed.setState(({ places }) => ({ places: { ...found, ...places } }))
}
shares.forEach(begin)

/** What the person has changed and the server does not know. */
function unsent(): Places {
  const known = agreed()
  return Object.fromEntries(Object.entries(snapshot()).filter(([place, value]) => !same(value, known[place])))
}

/** Adds a feature's share: chat preferences, notification channels, deck filters. It may come at any time, with the feature's code. */
export function shareSettings(share: SettingsShare): void {
  shares.push(share)
  begin(share)
  if (fromServer) takeOver(fromServer, [share])
  if (!watching) return
  share.subscribe(onChange)
  onChange()
}

let watching = false
let applying = false
let timer: ReturnType<typeof setTimeout> | undefined
let running: Promise<void> | null = null
/** The account's settings as they were last read, for the shares that come later. */
let fromServer: Places | null = null
/** What the running save carries: the server's answers of that moment know nothing of it. */
let onTheWay: Places = {}
/** What the server has refused in this run. */
let refused: Places = {}
/** What was saved in this run, and when: an answer that was asked for before knows nothing of it either. */
let saved: { at: number; places: Places }[] = []

function onChange(): void {
  if (!applying && userId() && Object.keys(unsent()).length) scheduleSettingsSave()
}

/** Sends what the person changes from now on. */
export function startSettingsSync(): void {
  if (watching) return
  watching = true
  for (const { subscribe } of shares) subscribe(onChange)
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

async function sendUnsent(): Promise<void> {
  const sent = unsent()
  if (!userId() || !hasSession() || !Object.keys(sent).length) return
  onTheWay = sent
  try {
    const reply = (await apiRequest('/me/settings', { method: 'PATCH', json: writeServer(sent) })) as { settings?: Fields }
    // What was sent counts as sent, even where the server kept another value or refused it before: it is not sent for ever.
    agreeOn({ ...agreed(), ...readServer(reply?.settings ?? {}), ...refused, ...sent })
    saved = [...saved, { at: performance.now(), places: sent }].slice(-MOST_SAVES)
  } catch (error) {
    if (!(error instanceof ApiError) || error.status >= 500) return scheduleSettingsSave(RETRY_AFTER_MS)
    if (error.status !== 422) return
    addBreadcrumb('net', `PATCH /me/settings 422 ${JSON.stringify(Object.keys(writeServer(sent)))}`)
    refused = { ...refused, ...sent }
    agreeOn({ ...agreed(), ...sent })
  } finally {
    onTheWay = {}
  }
  if (!timer && Object.keys(unsent()).length) scheduleSettingsSave()
}

/** Sends at once what still waits, so that the server's next answer knows it. Never fails. */
export async function flushSettingsSave(): Promise<void> {
  clearTimeout(timer)
  timer = undefined
  while (running) await running
  await saveSettings()
}

/** Takes the server's settings over, but for what the person has changed here since they were asked for. */
export function applyServerSettings(settings: Fields | null | undefined, askedAt = performance.now() + 1): void {
  if (!settings) return
  const since = saved.filter(({ at }) => at >= askedAt).map(({ places }) => places)
  const known: Places = Object.assign(readServer(settings), ...since)
  fromServer = known
  takeOver(known, shares)
  if (watching) onChange()
}

function takeOver(server: Places, by: SettingsShare[]): void {
  const waiting = { ...unsent(), ...onTheWay }
  applying = true
  try {
    for (const { group, read, apply } of by) {
      const fields = Object.entries(read()).flatMap(([name, value]) => {
        const place = group ? `${group}.${name}` : name
        return place in server && !(place in waiting) && !same(value, server[place]) ? [[name, server[place]] as const] : []
      })
      if (fields.length) apply(Object.fromEntries(fields))
    }
    agreeOn(server, by)
  } finally {
    applying = false
  }
}
