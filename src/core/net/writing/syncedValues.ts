import type { StoreApi } from 'zustand'
import { areStoresResetting, onUserLeft, perUserMemory } from '#/core/storage/persistedStore'
import { readText, removeText, writeText } from '#/core/storage/storedText'
import { type Fields, itemsOf } from '#/lib/readFields'
import { retryUntilSuccess } from '../connection/retry'
import type { ApiError } from '../request/apiErrors'
import { dedupe } from '../request/dedupe'
import type { SyncedValueName } from './writeNames'
import { queuedWrite } from './writeQueue'

interface SyncOptions<Values> {
  /** The stores that `read` uses. */
  stores: readonly Pick<StoreApi<unknown>, 'subscribe'>[]
  /** Returns the displayed values. `undefined`: it can't be sent yet, such as half a name, and isn't replaced by the server's value. */
  read: (known: Partial<Values>) => Partial<Values>
  /** Shows values of the server. */
  show: (values: Partial<Values>) => void
  /** Gets one value. */
  call: (values: Partial<Values>) => { method: 'POST' | 'PUT' | 'PATCH'; path: string; json: object }
  /** Sends or reads what must come before a value, such as a privacy setting that covers it. */
  before?: (values: Partial<Values>) => Promise<unknown>
  /** Lists that several phones may change at the same time. They are merged, because a list is sent as a whole. */
  lists?: readonly (keyof Values)[]
  /** Reads the values from the server, because another phone may have changed them. */
  refetch: () => Promise<unknown>
  /** After a lost response, `refetch` runs instead, because the server may repeat an older one. */
  onSuccess?: (response: unknown) => void
  /** See `queuedWrite`. */
  waitsForRestriction?: true
  /** If it returns `'stays'`, this phone keeps the refused value, and sends it again after each start. Otherwise the server's returns. */
  onRefused?: (values: Partial<Values>, error: ApiError) => 'stays' | undefined
}

export interface SyncedValues<Values> {
  /**
   * Applies the server's values, unless this phone has newer ones. `undefined`: the server has none and gets this phone's. If it refuses that,
   * the value in `defaults` applies. `requestedAt`: see `requestTimeOf`.
   */
  applyServerValues: (values: Partial<Values>, requestedAt: number, defaults?: Partial<Values>) => void
  /** Sends what waits now. Returns the refusal, if there is one. */
  send: () => Promise<ApiError | null>
  /** Values that the server may not have yet. */
  pending: () => Partial<Values>
  /** For a component: whether the server may have another value of these fields. Default: any field. */
  useIsPending: (...fields: (keyof Values & string)[]) => boolean
  /** The server's values, as received since the app started. */
  known: () => Partial<Values>
  /** For a component: the fields whose refused value is still shown. */
  useRefused: () => string[]
  /** Calls `run` when the server has other values than before. The first reading doesn't count. Returns a function that stops this. */
  onChange: (run: () => void) => () => void
}

/** The user's choice. */
interface Choice {
  field: string
  value: unknown
  /**
   * What the server may have instead: the value from before, and choices that were sent without a response. Choices of earlier versions of the
   * app have none.
   */
  mayHave?: unknown[]
  /** The server has refused it in an earlier run of the app, and gets it again. */
  wasRefused?: true
}

/** How long changes of a value are collected, in ms. */
const PAUSE_MS = 700

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

/** Stored while a guest's values still have to be sent to their new account, because the app may close before all their code is loaded. */
const GUEST_TRANSFER_KEY = 'kv.brought'
onUserLeft((isBrought) => writeText(GUEST_TRANSFER_KEY, isBrought ? 'yes' : null))
export const areValuesFromGuest = (): boolean => readText(GUEST_TRANSFER_KEY) !== null
/** Call this once the code of all values is loaded. From then on, they are queued. */
export const endGuestTransfer = (): void => removeText(GUEST_TRANSFER_KEY)

/** The user's list, with the changes that another phone has made to one of the lists in `mayHave`. */
function mergeLists({ value, mayHave = [null] }: Choice, remote: unknown): unknown[] {
  const [here, there, before] = [itemsOf(value), itemsOf(remote), mayHave.map(itemsOf)]
  return [
    ...here.filter((item) => there.includes(item) || !before.every((list) => list.includes(item))),
    ...there.filter((item) => !here.includes(item) && !before.some((list) => list.includes(item))),
  ]
}

/**
 * Keeps values that the user can change equal on their phones and the server. Screens change the store as usual, and each change becomes a
 * queued write about its field. All other fields follow the server's responses.
 */
export function syncedValues<Values extends object>(name: SyncedValueName, options: SyncOptions<Values>): SyncedValues<Values> {
  const { stores, show, call, before, lists = [], waitsForRestriction, ...on } = options as SyncOptions<Fields>
  const memory = perUserMemory(() => ({
    /** The server's values. */
    known: {} as Fields,
    /** The time from which each of them is, as `performance.now()`. */
    knownAt: {} as Record<string, number>,
    /** The values that were shown last. Null while another user signs in. */
    seen: null as Fields | null,
    refusal: null as ApiError | null,
  }))
  const read = () => (options as SyncOptions<Fields>).read(memory().known)
  const refetch = dedupe(() => retryUntilSuccess(on.refetch))
  const listeners = new Set<() => void>()
  let isShowing = false

  const choices = queuedWrite<Choice>(name, {
    // `applyServerValues` knows by itself what a response may lack.
    changes: [],
    dedupeKey: ({ field }) => field,
    call: ({ field, value }) => call({ [field]: value }),
    isStillValid: before && (({ field, value }) => before({ [field]: value }).then(() => true)),
    onSuccess: ({ field, value }, response, isRepeated) => {
      memory().known[field] = value
      memory().knownAt[field] = performance.now()
      notifyListeners()
      if (isRepeated) void refetch()
      else on.onSuccess?.(response)
    },
    waitsForRestriction,
    onRefused: ({ field, value, mayHave = [] }, error) => {
      memory().refusal = error
      if (on.onRefused?.({ [field]: value }, error) === 'stays') return 'stays'
      // A missing value is stored as null.
      const { [field]: old = mayHave[0] ?? undefined } = memory().known
      if (old !== undefined && isSame(read()[field], value)) applySilently({ [field]: old })
      if (mayHave.length > 1) void refetch()
    },
    pause: PAUSE_MS,
  })
  const findPending = (field: string) => choices.pending().find(({ data }) => data.field === field)

  /** `shown`: the value that the user has changed. */
  function recordChoice(field: string, value: unknown, shown: unknown): void {
    const { data: earlier, sentAt } = findPending(field) ?? {}
    const { known } = memory()
    const mayHave = earlier ? [...(earlier.mayHave ?? []), ...(sentAt ? [earlier.value] : [])] : [field in known ? known[field] : shown]
    // Typed and deleted before the account was read, which may have a text. A switch counts, because another phone may have changed it.
    const isUndone = earlier && typeof value !== 'boolean' && !(field in known) && mayHave.every((old) => isSame(old, value))
    // Without a value, it can't be sent any more, such as a name with only one letter left.
    if (value !== undefined && !isUndone) void choices.enqueue({ field, value, mayHave })
    else if (earlier && !sentAt) void choices.cancel(earlier)
  }

  /** Runs after every change of the stores. */
  function detectChanges(): void {
    const here = read()
    const { seen } = memory()
    memory().seen = here
    if (!seen || isShowing || areStoresResetting()) return
    const changed = Object.keys({ ...seen, ...here }).filter((field) => !isSame(here[field], seen[field]))
    for (const field of changed) recordChoice(field, here[field], seen[field])
  }

  function applySilently(values: Fields): void {
    isShowing = true
    try {
      show(values)
    } finally {
      isShowing = false
    }
  }

  function notifyListeners(): void {
    for (const run of listeners) run()
  }

  function applyServerValues(values: Fields, requestedAt: number, defaults: Fields = {}): void {
    const here = read()
    const { knownAt } = memory()
    const known = { ...memory().known }
    const refused = choices.refused().map(({ data }) => data.field)
    const news: Fields = {}
    for (const [field, value] of Object.entries(values)) {
      if (requestedAt < knownAt[field]!) continue
      const choice = findPending(field)?.data
      const isChosen = choice || refused.includes(field)
      if (value === undefined) {
        if (!(field in known) && !isChosen && here[field] != null) recordChoice(field, here[field], defaults[field])
        continue
      }
      memory().known[field] = value
      knownAt[field] = requestedAt
      if (choice && lists.includes(field)) mergeInto(choice, value)
      // A value of `undefined` is still being typed.
      else if (!isChosen && !(field in here && here[field] === undefined) && !isSame(here[field], value)) news[field] = value
    }
    if (Object.keys(news).length) applySilently(news)
    if (Object.keys(news).some((field) => field in known && !isSame(known[field], news[field]))) notifyListeners()
  }

  function mergeInto(choice: Choice, remote: unknown): void {
    const { field, mayHave = [] } = choice
    if (mayHave.some((list) => isSame(list, remote))) return
    applySilently({ [field]: mergeLists(choice, remote) })
    // Together they may be too many, so some aren't shown.
    const value = read()[field]
    if (!isSame(value, choice.value)) void choices.enqueue({ field, value, mayHave: [remote] })
  }

  /** `isNew`: the account doesn't have this phone's values, so they are sent. */
  function startForUser(isNew: boolean): void {
    const here = read()
    memory().seen = here
    if (isNew) for (const [field, value] of Object.entries(here)) if (value != null) recordChoice(field, value, undefined)
  }
  startForUser(areValuesFromGuest())
  onUserLeft(startForUser)
  // Perhaps the server has only refused them for a while.
  for (const { data } of choices.refused()) void choices.enqueue({ ...data, wasRefused: true })
  for (const { subscribe } of stores) subscribe(detectChanges)

  const shared: SyncedValues<Fields> = {
    applyServerValues,
    send: async () => {
      memory().refusal = null
      await choices.send()
      return memory().refusal
    },
    pending: () => Object.fromEntries(choices.pending().map(({ data }) => [data.field, data.value])),
    useIsPending: (...fields) =>
      choices.useAll().some(({ data: { field, value, mayHave = [] }, error }) => {
        if (error || (fields.length && !fields.includes(field))) return false
        // A switch that was tapped back is sent, too, but changes nothing.
        return !mayHave.length || mayHave.some((old) => !isSame(old, value))
      }),
    known: () => memory().known,
    useRefused: () => choices.useAll().flatMap(({ data, error }) => (error ? data.field : [])),
    onChange: (run: () => void) => {
      listeners.add(run)
      return () => void listeners.delete(run)
    },
  }
  return shared as unknown as SyncedValues<Values>
}
