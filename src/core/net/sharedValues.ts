import { useSyncExternalStore } from 'react'
import type { StoreApi } from 'zustand'
import { whenAway } from '#/lib/foreground'
import { newId } from '#/lib/newId'
import { perUserMemory } from '#/lib/persistedStore'
import { type Fields, itemsOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'
import { type ApiError, apiRequest, isRefusal } from './apiClient'
import { isRestrictedReply } from './errorEffects'
import { entryOf, isEntryLost, keep, kinds, knownOf, mayBeOutdated, NOTHING, useKnownValues } from './knownValues'
import { keepRetrying, retryUntilAnswered } from './retry'
import { onSessionChange } from './sessionChange'
import { sharedRead } from './sharedRead'
import { hasSession } from './tokens'

interface SharedOptions<Values> {
  /** The stores that `read` uses. */
  stores: readonly Pick<StoreApi<unknown>, 'subscribe'>[]
  /** The stored entries that hold the values. Default: the first store's. */
  entries?: readonly string[]
  /** What this phone shows, in the server's form. `undefined`: it can't be sent yet, such as half a name, and no reading replaces it. */
  read: (known: Partial<Values>) => Partial<Values>
  /** Shows values of the server. */
  show: (values: Partial<Values>) => void
  /** The values of a new account, if the user may change them before this code is first loaded. Default: what this phone shows then. */
  usual?: Partial<Values>
  call: (values: Partial<Values>) => { method: 'PUT' | 'PATCH'; path: string; json: object }
  /** Each field has its own request, because the server requires it, or so that a lost response concerns only one field. */
  isApart?: boolean
  /** Sends or reads what must come before these values, such as a privacy setting that covers them. */
  first?: (values: Partial<Values>) => Promise<unknown>
  /** Lists that several phones may change at the same time. They are merged, because a list is sent as a whole. */
  lists?: readonly (keyof Values)[]
  /** Reads the values from the server, because another phone may have changed them. */
  renew: () => unknown
  /** `askedAt` is null if the request was repeated, because the server may repeat an older reply. */
  done?: (values: Partial<Values>, reply: unknown, askedAt: number | null) => void
  /** Returns true if the refused values stay on this phone. Otherwise it shows the server's again. */
  refused?: (values: Partial<Values>, error: ApiError) => boolean
  /** Runs after a change by the user, and after an attempt to send (`isTried`). */
  onState?: (isTried: boolean) => void
  /** How long changes are collected, in ms. */
  pause?: number
}

export interface SharedValues<Values> {
  /**
   * Applies a reading of the server, except for what the user has changed since. Missing fields are unchanged. `undefined`: the server has no
   * value, so it gets this phone's unless it had one before.
   */
  hear: (values: Partial<Values>, askedAt?: number) => void
  /** Sends what waits now. Returns the refusal, if there is one. */
  send: () => Promise<ApiError | null>
  /** What the server may not have yet. */
  waiting: () => Partial<Values>
  /** The same for a component: whether the server may not have a value of these fields yet. Default: any field. */
  useIsWaiting: (...fields: (keyof Values)[]) => boolean
  /** What the server has, as far as this phone knows. */
  known: () => Partial<Values>
  /** Whether the server has refused the value that is still shown. */
  isRefused: (field: keyof Values) => boolean
  /** Whether the server may still execute an earlier request, which would have to be undone. */
  isUnsettled: () => boolean
  /** Calls `run` when the server has other values than before. A phone's first reading doesn't count. Returns a function that stops this. */
  onChange: (run: () => void) => () => void
}

const all = new Map<string, Pick<SharedValues<Fields>, 'send' | 'waiting'>>()
export const sendSharedValues = async (): Promise<void> => void (await Promise.all([...all.values()].map(({ send }) => send())))
/** The number of values that the server may not have yet, by the names that were given to `sharedValues`. */
export const countUnsentValues = (isCounted: (name: string) => boolean = () => true): number =>
  [...all].reduce((sum, [name, { waiting }]) => sum + (isCounted(name) ? Object.keys(waiting()).length : 0), 0)

const sendLater = sharedRead(() =>
  keepRetrying(async () => {
    await sendSharedValues()
    return countUnsentValues() === 0
  }),
)
// Until the session change is complete, what waits may belong to the previous account.
onSessionChange(() => queueMicrotask(sendSharedValues))

const same = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)
const pick = (from: Fields, test: (field: string, value: unknown) => boolean): Fields =>
  Object.fromEntries(Object.entries(from).filter(([field, value]) => value !== undefined && test(field, value)))
const isEmpty = (fields: Fields) => !Object.keys(fields).length

/** The user's list with what another phone has added and removed. `known`: the lists that the server may have had before. */
function merged(own: unknown, theirs: unknown, known: unknown[]): unknown[] {
  const [here, there, before] = [itemsOf(own), itemsOf(theirs), known.map(itemsOf)]
  const stay = here.filter((one) => there.includes(one) || !before.every((list) => list.includes(one)))
  return [...stay, ...there.filter((one) => !here.includes(one) && !before.some((list) => list.includes(one)))]
}

/** The server may still execute a request for this time after the phone has given it up. */
const LATE_MS = MINUTE

/**
 * Keeps values that the user can change equal on their phones and the server. Screens change the store as usual. Whatever happens to a
 * request, in the end all show what was chosen last. For things that exist many times, such as likes, see `queuedWrite`. The name identifies
 * what is stored (`knownValues`).
 */
export function sharedValues<Values extends object>(name: string, options: SharedOptions<Values>): SharedValues<Values> {
  const { stores, show, usual, call, isApart, first, lists = [], renew, pause = 0, ...on } = options as SharedOptions<Fields>
  const { entries = entryOf(stores[0]!) } = options
  const read = () => (options as SharedOptions<Fields>).read(knownOf(name).known)
  const mine = perUserMemory(() => ({
    /** What was shown last. */
    seen: null as Fields | null,
    /**
     * Fields that the user has changed back, with the time. They are sent too, because another phone may have changed them since the last
     * reading.
     */
    restored: new Map<string, number>(),
    /** Refused values that are still shown. */
    refused: {} as Fields,
    /** Fields of a refused request. They are sent one by one, so that one of them doesn't hold back the others. */
    doubted: new Set<string>(),
    /** Values of requests that have timed out, or were sent before the start. */
    late: {} as Fields,
    /** When the server had the known value of each field. Readings that were requested earlier are outdated. */
    knownAt: {} as Record<string, number>,
  }))
  let isShowing = false
  let isAsking = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let lateTimer: typeof timer

  /** The values that are here at first weren't chosen by the user, unless a guest has brought them. */
  function begin(isBrought = false): void {
    if (entries.some(isEntryLost)) keep(name, NOTHING)
    const { known, untold } = knownOf(name)
    const news = pick((!mayBeOutdated(entries) && usual) || read(), (field) => !(field in known) && !untold.includes(field))
    keep(name, { known: isBrought ? {} : { ...news, ...known }, untold: [...untold, ...Object.keys(news)] })
    const restored = new Map(Object.keys(knownOf(name).asked?.values ?? {}).map((field) => [field, 0]))
    Object.assign(mine(), { seen: read(), restored, late: { ...unclear() } })
    plan()
  }

  /** Values that the server may have, because a request has no answer. */
  function unclear(): Fields {
    const { unclear, asked } = knownOf(name)
    return asked?.isSent ? { ...unclear, ...asked.values } : unclear
  }

  function waiting(): Fields {
    const { known } = knownOf(name)
    const { restored, doubted, refused } = mine()
    const isUnsent = (field: string, value: unknown) =>
      !same(value, known[field] ?? null) || field in unclear() || restored.has(field) || doubted.has(field)
    return pick(read(), (field, value) => isUnsent(field, value) && !(field in refused))
  }

  function plan(): void {
    clearTimeout(timer)
    timer = isEmpty(waiting()) ? undefined : setTimeout(send, pause)
  }

  /** Runs after every change of the stores. */
  function look(): void {
    const here = read()
    const { seen, refused, restored } = mine()
    mine().seen = here
    const changed = Object.keys({ ...seen, ...here }).filter((field) => !same(here[field], seen?.[field]))
    if (!changed.length) return
    for (const field of changed) if (!same(here[field], refused[field])) delete refused[field]
    if (isShowing) return
    const { known, untold } = knownOf(name)
    const isRestored = (field: string) => seen?.[field] !== undefined && !untold.includes(field) && same(here[field], known[field])
    for (const field of changed) if (isRestored(field)) restored.set(field, performance.now())
    plan()
    on.onState?.(false)
  }

  function present(values: Fields): void {
    if (isEmpty(values)) return
    isShowing = true
    try {
      show(values)
    } finally {
      isShowing = false
    }
  }

  function takeOver(values: Fields): void {
    const here = read()
    const news = pick(values, (field, value) => !same(here[field], value))
    present(news)
    // The phone may show them in another form, which isn't a change by the user.
    keep(name, { known: { ...knownOf(name).known, ...pick(read(), (field) => field in news) } })
  }

  /** The values of the next request. */
  function next(): Fields {
    const wanted = waiting()
    const { asked } = knownOf(name)
    // A request is repeated only if the user still wants all of it.
    if (asked?.isSent && Object.entries(asked.values).every(([field, value]) => same(value, wanted[field]))) return asked.values
    const alone = Object.keys(wanted).find((field) => isApart || mine().doubted.has(field))
    return alone ? { [alone]: wanted[alone] } : wanted
  }

  /** A repeated request keeps its key. With a new one, it could undo a later choice on another phone. */
  function ask(values: Fields): void {
    const { asked } = knownOf(name)
    if (!asked || !same(asked.values, values)) keep(name, { unclear: unclear(), asked: { key: newId(), values, isSent: false } })
  }

  async function deliver(): Promise<'done' | 'repeated' | 'lost' | ApiError> {
    const { key, values, isSent } = knownOf(name).asked!
    keep(name, { asked: { key, values, isSent: true } })
    for (const field of Object.keys(values)) mine().restored.delete(field)
    const askedAt = performance.now()
    isAsking = true
    try {
      const { path, ...request } = call(values)
      const reply = await apiRequest(path, { ...request, idempotencyKey: key })
      noteTaken(values)
      on.done?.(values, reply, isSent ? null : askedAt)
      if (!isSent) return 'done'
      void retryUntilAnswered(renew)
      return 'repeated'
    } catch (error) {
      if (isRefusal(error)) {
        keep(name, { asked: null })
        noteRefusal(values, error)
        return error
      }
      if (error instanceof DOMException && error.name === 'TimeoutError') Object.assign(mine().late, values)
      return 'lost'
    } finally {
      isAsking = false
    }
  }

  function noteTaken(values: Fields): void {
    const { known, untold, unclear } = knownOf(name)
    const isOther = (field: string) => !(field in values)
    keep(name, { known: { ...known, ...values }, untold: untold.filter(isOther), unclear: pick(unclear, isOther), asked: null })
    const memory = mine()
    for (const field of Object.keys(values)) {
      memory.doubted.delete(field)
      memory.knownAt[field] = performance.now()
    }
    if (isEmpty(memory.late)) return
    // If an earlier request arrives only now, this reading shows it, and the user's choice is sent again.
    clearTimeout(lateTimer)
    lateTimer = setTimeout(async () => {
      await retryUntilAnswered(renew)
      memory.late = {}
    }, LATE_MS)
  }

  function noteRefusal(values: Fields, error: ApiError): void {
    const fields = Object.keys(values)
    const { doubted, refused, late } = mine()
    if (fields.length > 1 && !isRestrictedReply(error.body)) {
      for (const field of fields) doubted.add(field)
      return
    }
    for (const field of fields) {
      doubted.delete(field)
      delete late[field]
    }
    const here = read()
    const shown = pick(values, (field, value) => same(here[field], value))
    if (on.refused?.(values, error)) {
      Object.assign(refused, shown)
      return
    }
    const { known, untold, unclear } = knownOf(name)
    const isOther = (field: string) => !(field in values)
    takeOver(pick(known, (field) => field in shown))
    if (fields.every((field) => field in known && !(field in unclear))) return
    // This phone doesn't know what the server has, so it asks. If the server has nothing, it would refuse the same value again.
    keep(name, { known: { ...values, ...known }, untold: untold.filter(isOther), unclear: pick(unclear, isOther) })
    void retryUntilAnswered(renew)
  }

  async function run(): Promise<ApiError | null> {
    for (let refusal: ApiError | null = null; ; ) {
      const wanted = next()
      if (isEmpty(wanted)) return refusal
      // Stored at once, so that the next start loads this code if necessary.
      ask(wanted)
      if (!hasSession()) return refusal
      try {
        await first?.(wanted)
      } catch {
        void sendLater()
        return refusal
      } finally {
        // What `first` has read may have planned another attempt, which would begin at once after a failure.
        clearTimeout(timer)
        timer = undefined
      }
      // The user may have changed their mind meanwhile.
      const values = pick(next(), (field) => field in wanted)
      if (isEmpty(values)) continue
      ask(values)
      const told = await deliver()
      if (told === 'lost') {
        void sendLater()
        return refusal
      }
      if (told instanceof Error) refusal = told
      // Changes that the user has made meanwhile are collected again before they are sent.
      else if (told === 'done' && !isApart && !mine().doubted.size) {
        plan()
        return refusal
      }
    }
  }

  let running: Promise<ApiError | null> | null = null
  async function send(): Promise<ApiError | null> {
    clearTimeout(timer)
    timer = undefined
    let refusal: ApiError | null = null
    while (running) refusal = await running
    const isTried = !isEmpty(waiting())
    running = run().finally(() => {
      running = null
    })
    refusal = (await running) ?? refusal
    if (isTried) on.onState?.(true)
    return refusal
  }

  function hear(values: Fields, askedAt = performance.now()): void {
    const { knownAt, refused, late, restored } = mine()
    const { known, untold } = knownOf(name)
    const here = read()
    // A value that this phone no longer has, such as the order of a single photo, won't be sent again.
    const sent = pick(unclear(), (field) => field in here)
    const isNews = (field: string) => (knownAt[field] ?? Number.NEGATIVE_INFINITY) <= askedAt
    // What can't be compared yet isn't noted. Otherwise, the phone's old value would later look like a newer choice.
    const isComparable = (field: string) => !(field in here) || here[field] !== undefined
    const told = pick(values, (field) => isNews(field) && !(field in sent) && isComparable(field))
    for (const [field, at] of restored) if (at < askedAt && field in told && same(told[field], here[field])) restored.delete(field)
    const own = waiting()
    // If this phone has no value either, there is nothing to send.
    const missing = untold.filter((field) => field in values && values[field] === undefined && !(field in sent) && here[field] !== null)
    keep(name, {
      known: { ...pick(known, (field) => !missing.includes(field)), ...told },
      untold: untold.filter((field) => !(field in told)),
    })
    for (const field of Object.keys(told)) knownAt[field] = askedAt
    const stays = (field: string) => field in own || field in refused
    const news = pick(told, (field, value) => !stays(field) && !(field in late && same(value, late[field])))
    // Another phone's choice replaces this phone's, which no longer has to be protected from late requests.
    for (const field of Object.keys(news)) if (!same(news[field], here[field])) delete late[field]
    takeOver(news)
    for (const field of isAsking ? [] : lists) {
      const theirs = values[field]
      if (!(field in own) || theirs === undefined || !isNews(field)) continue
      present({ [field]: merged(own[field], theirs, [known[field], sent[field] ?? known[field]]) })
      keep(name, { known: { ...knownOf(name).known, [field]: theirs } })
    }
    // The result of `read` may depend on what the server has.
    mine().seen = read()
    plan()
  }

  all.set(name, { send, waiting })
  kinds.set(name, { entries, begin })
  begin()
  for (const { subscribe } of stores) subscribe(look)
  // Somebody who hides something and leaves the app at once should be hidden already.
  whenAway(() => timer && send())

  const follow = (run: () => void) => {
    const ends = [useKnownValues, ...stores].map(({ subscribe }) => subscribe(run))
    return () => {
      for (const end of ends) end()
    }
  }
  return {
    hear,
    send,
    waiting,
    useIsWaiting: (...fields: string[]) =>
      useSyncExternalStore(follow, () => Object.keys(waiting()).some((field) => !fields.length || fields.includes(field))),
    known: () => knownOf(name).known,
    isRefused: (field) => (field as string) in mine().refused,
    isUnsettled: () => !isEmpty(mine().late),
    onChange: (run) => {
      let before = knownOf(name)
      const look = () => {
        const [old, now] = [before, knownOf(name)]
        before = now
        const isFirstReading = (field: string) => !old.asked && old.untold.includes(field)
        const isNews = (field: string) => !same(now.known[field], old.known[field]) && !now.untold.includes(field) && !isFirstReading(field)
        if (Object.keys(now.known).some(isNews)) run()
      }
      // A reading is noted in the server's form first, and then in the phone's.
      return useKnownValues.subscribe(() => queueMicrotask(look))
    },
  } as SharedValues<Values>
}
