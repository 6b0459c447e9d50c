import { useSyncExternalStore } from 'react'
import { whenAway } from '#/lib/foreground'
import { newId } from '#/lib/newId'
import { perUserMemory } from '#/lib/persistedStore'
import { type Fields, itemsOf } from '#/lib/readFields'
import type { ApiError } from './apiClient'
import { isRestrictedReply } from './errorEffects'
import { hasSession } from './tokens'
import {
  type Call,
  deliver,
  isEmpty,
  isEntryLost,
  keep,
  keptOf,
  kinds,
  NOTHING,
  pick,
  running,
  type Stores,
  same,
  sendLater,
  start,
  underWay,
  useShared,
} from './valueQueue'

interface SharedOptions<Values> {
  /** The stores that `read` uses. The first one holds the values. */
  stores: Stores
  /** What this phone shows, in the server's form. `undefined`: it can't be sent yet, such as half a name, and no reading replaces it. */
  read: (known: Partial<Values>) => Partial<Values>
  /** Shows values of the server. */
  show: (values: Partial<Values>) => void
  /** What everybody begins with. Default: what this phone shows when this code is first loaded. */
  usual?: Partial<Values>
  call: (values: Partial<Values>) => Call
  /** Reads the values again, because another phone may have changed them since a request whose answer was lost. */
  renew: () => unknown
  /** The server takes one field per request. */
  isApart?: true
  /** Sends or reads what must come before these values, such as a privacy setting that covers them. */
  first?: (values: Partial<Values>) => Promise<unknown>
  /** Lists that several phones may change at the same time. They are merged, because a list is sent as a whole. */
  lists?: readonly (keyof Values)[]
  /** `askedAt` is null if the reply is the repetition of an older one. */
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
  /** Calls `run` when the server has other values than before. Returns a function that stops this. */
  onKnown: (run: () => void) => () => void
}

/** The user's list with what another phone has added and removed. `known`: the server's list before, as it may have been. */
function merged(own: unknown, theirs: unknown, known: unknown[]): unknown[] {
  const [here, there, before] = [itemsOf(own), itemsOf(theirs), known.map(itemsOf)]
  const stay = here.filter((one) => there.includes(one) || !before.every((list) => list.includes(one)))
  return [...stay, ...there.filter((one) => !here.includes(one) && !before.some((list) => list.includes(one)))]
}

/**
 * Keeps values that the user can change equal on their phones and the server. Screens change the store as usual. Whatever happens to a
 * request, in the end all show what was chosen last. For things that exist many times, such as likes, see `queuedWrite`.
 */
export function sharedValues<Values extends object>(name: string, options: SharedOptions<Values>): SharedValues<Values> {
  const {
    stores,
    show,
    usual,
    call,
    renew,
    isApart,
    first,
    lists = [],
    done,
    refused: stays,
    onState,
    pause = 0,
  } = options as SharedOptions<Fields>
  const read = () => (options as SharedOptions<Fields>).read(keptOf(name).known)
  const mine = perUserMemory(() => ({
    /** What was shown last, as JSON. */
    seen: '',
    /** Refused values that are still shown. */
    refused: {} as Fields,
    /** Fields of a refused request. They are sent one by one, so that one of them doesn't hold back the others. */
    doubted: new Set<string>(),
    /** The moment at which the server had what this phone knows of each field. Earlier readings are older. */
    knownAt: {} as Record<string, number>,
  }))
  let isShowing = false
  let timer: ReturnType<typeof setTimeout> | undefined

  /** What is here at first wasn't chosen by the user, unless a guest has brought it. */
  function begin(): void {
    if (isEntryLost(stores)) keep(name, NOTHING)
    const { isBrought, by } = useShared.getState()
    const { known, untold } = keptOf(name)
    const news = pick(usual ?? read(), (field) => !(field in known) && !untold.includes(field))
    keep(name, { known: isBrought && !by[name] ? {} : { ...news, ...known }, untold: [...untold, ...Object.keys(news)] })
    mine().seen = JSON.stringify(read())
    plan()
  }

  /** Values that the server may have, because a request has no answer. */
  function unclear(): Fields {
    const { unclear, asked } = keptOf(name)
    return asked?.isSent ? { ...unclear, ...asked.values } : unclear
  }

  function waiting(): Fields {
    const { known } = keptOf(name)
    const isUnsent = (field: string, value: unknown) => !same(value, known[field] ?? null) || field in unclear()
    return pick(read(), (field, value) => isUnsent(field, value) && !(field in mine().refused))
  }

  function plan(): void {
    clearTimeout(timer)
    const isWanted = !isEmpty(waiting())
    timer = isWanted ? setTimeout(send, pause) : undefined
    // The user has changed their mind before anything was sent.
    if (!isWanted && keptOf(name).asked?.isSent === false) keep(name, { asked: null })
  }

  /** Runs after every change of the stores. */
  function look(): void {
    const here = read()
    const { seen, refused } = mine()
    mine().seen = JSON.stringify(here)
    if (seen === mine().seen) return
    for (const field of Object.keys(refused)) if (!same(here[field], refused[field])) delete refused[field]
    if (isShowing) return
    plan()
    onState?.(false)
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
    keep(name, { known: { ...keptOf(name).known, ...pick(read(), (field) => field in news) } })
  }

  /** The values of the next request. */
  function next(): Fields {
    const all = waiting()
    const { asked } = keptOf(name)
    // A request is repeated only if the user still wants all of it.
    if (asked?.isSent && Object.entries(asked.values).every(([field, value]) => same(value, all[field]))) return asked.values
    const alone = Object.keys(all).find((field) => isApart || mine().doubted.has(field))
    return alone ? { [alone]: all[alone] } : all
  }

  function ask(values: Fields): void {
    const { asked } = keptOf(name)
    if (asked && same(asked.values, values)) return
    keep(name, { unclear: unclear(), asked: { ...call(values), key: newId(), values, isSent: false, isCovered: !!first } })
  }

  async function run(): Promise<ApiError | null> {
    for (let refusal: ApiError | null = null; ; ) {
      const wanted = next()
      if (isEmpty(wanted)) return refusal
      // Stored at once, so that the next start knows of it without the feature's code.
      ask(wanted)
      if (first) {
        if (!hasSession()) return refusal
        try {
          await first(wanted)
        } catch {
          void sendLater()
          return refusal
        }
      }
      // The user may have changed their mind meanwhile.
      const values = pick(next(), (field) => field in wanted)
      if (isEmpty(values)) continue
      ask(values)
      const isRepeated = keptOf(name).asked?.isSent
      const told = await deliver(name)
      if (told === 'lost') {
        if (hasSession()) void sendLater()
        return refusal
      }
      if (told !== 'done') refusal = told
      // What the user has changed meanwhile is collected first.
      else if (!isRepeated && !isApart && !mine().doubted.size) {
        plan()
        return refusal
      }
    }
  }

  async function send(): Promise<ApiError | null> {
    clearTimeout(timer)
    timer = undefined
    let refusal: ApiError | null = null
    while (running.has(name)) refusal = (await running.get(name)) ?? null
    const isTried = !isEmpty(waiting())
    refusal = (await start(name, run)) ?? refusal
    if (isTried) onState?.(true)
    return refusal
  }

  kinds.set(name, {
    stores,
    begin,
    send,
    count: () => Object.keys(waiting()).length,
    answered: (values, reply, askedAt) => {
      for (const field of Object.keys(values)) {
        mine().doubted.delete(field)
        mine().knownAt[field] = performance.now()
      }
      done?.(values, reply, askedAt)
      if (askedAt === null) void renew()
    },
    refused: (values, error) => {
      const fields = Object.keys(values)
      if (fields.length > 1 && !isRestrictedReply(error.body)) {
        for (const field of fields) mine().doubted.add(field)
        return
      }
      for (const field of fields) mine().doubted.delete(field)
      if (stays?.(values, error)) {
        // The user may have changed it meanwhile.
        const here = read()
        Object.assign(
          mine().refused,
          pick(values, (field, value) => same(here[field], value)),
        )
        return
      }
      const { known, unclear } = keptOf(name)
      const here = read()
      takeOver(pick(known, (field) => field in values && same(here[field], values[field])))
      if (fields.every((field) => field in known && !(field in unclear))) return
      // Only the server knows what it has.
      keep(name, { known: { ...values, ...known }, unclear: pick(unclear, (field) => !(field in values)) })
      void renew()
    },
  })
  begin()
  for (const { subscribe } of stores) subscribe(look)
  // Somebody who hides something and leaves the app at once should be hidden already.
  whenAway(() => timer && send())

  const follow = (run: () => void) => {
    const ends = [useShared, ...stores].map(({ subscribe }) => subscribe(run))
    return () => {
      for (const end of ends) end()
    }
  }

  return {
    hear: (values: Fields, askedAt = performance.now()) => {
      const { knownAt, refused } = mine()
      const { known, untold } = keptOf(name)
      const [here, own, sent] = [read(), waiting(), unclear()]
      const isNews = (field: string) => (knownAt[field] ?? Number.NEGATIVE_INFINITY) <= askedAt
      const told = pick(values, (field) => isNews(field) && !(field in sent))
      const missing = untold.filter((field) => field in values && values[field] === undefined && !(field in sent))
      keep(name, {
        known: { ...pick(known, (field) => !missing.includes(field)), ...told },
        untold: untold.filter((field) => !(field in told)),
      })
      for (const field of Object.keys(told)) knownAt[field] = askedAt
      const isTyping = (field: string) => field in here && here[field] === undefined
      takeOver(pick(told, (field) => !(field in own) && !(field in refused) && !isTyping(field)))
      for (const field of underWay.has(name) ? [] : lists) {
        const theirs = values[field]
        if (!(field in own) || theirs === undefined || !isNews(field)) continue
        present({ [field]: merged(own[field], theirs, [known[field], sent[field] ?? known[field]]) })
        keep(name, { known: { ...keptOf(name).known, [field]: theirs } })
      }
      plan()
    },
    send,
    waiting,
    useIsWaiting: (...fields: string[]) =>
      useSyncExternalStore(follow, () => Object.keys(waiting()).some((field) => !fields.length || fields.includes(field))),
    known: () => keptOf(name).known,
    isRefused: (field) => (field as string) in mine().refused,
    onKnown: (run) =>
      useShared.subscribe(({ by }, { by: before }) => {
        if (by[name] && before[name] && !same(by[name].known, before[name].known)) run()
      }),
  } as SharedValues<Values>
}
