import type { StoreApi } from 'zustand'
import { areStoresResetting, onUserLeft, perUserMemory } from '#/core/storage/persistedStore'
import { readText, removeText, writeText } from '#/core/storage/storedText'
import { type Fields, itemsOf } from '#/lib/readFields'
import type { ApiError } from './apiClient'
import { retryUntilSuccess } from './retry'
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
  refetch: () => unknown
  /** `requestedAt`: see `queuedWrite`. */
  onSuccess?: (values: Partial<Values>, response: unknown, requestedAt: number | null) => void
  /** Returns true if the refused value stays on this phone. Otherwise it shows the earlier one again. */
  onRefused?: (values: Partial<Values>, error: ApiError) => boolean
}

export interface SyncedValues<Values> {
  /** Applies the server's values, unless the user has changed them since. `undefined`: the server has none and gets this phone's. */
  applyServerValues: (values: Partial<Values>, requestedAt?: number) => void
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

/** The user's choice. `before`: the value that was shown until then. */
interface Choice {
  field: string
  value: unknown
  before: unknown
  /** The server's value, as far as it was known. The server may also have `before`, if that was a choice whose response was lost. */
  known?: unknown
}

/** How long changes of a value are collected, in ms. */
const PAUSE_MS = 700

const same = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b)

/** Stored while a guest's values still have to be sent to their new account, because the app may close before all their code is loaded. */
const GUEST_TRANSFER_KEY = 'kv.brought'
onUserLeft((isBrought) => writeText(GUEST_TRANSFER_KEY, isBrought ? 'yes' : null))
export const areValuesFromGuest = (): boolean => readText(GUEST_TRANSFER_KEY) !== null
/** Call this once the code of all values is loaded. From then on, they are queued. */
export const endGuestTransfer = (): void => removeText(GUEST_TRANSFER_KEY)

/** The user's list, with the changes of another phone. `known`: the lists that the server may have had before. */
function merged(local: unknown, remote: unknown, known: unknown[]): unknown[] {
  const [here, there, before] = [itemsOf(local), itemsOf(remote), known.map(itemsOf)]
  return [
    ...here.filter((one) => there.includes(one) || !before.every((list) => list.includes(one))),
    ...there.filter((one) => !here.includes(one) && !before.some((list) => list.includes(one))),
  ]
}

/**
 * Keeps values that the user can change equal on their phones and the server. Screens change the store as usual, and each change becomes a
 * queued write about its field. All other fields follow the server's responses.
 */
export function syncedValues<Values extends object>(name: string, options: SyncOptions<Values>): SyncedValues<Values> {
  const { stores, show, call, before, lists = [], refetch, ...on } = options as SyncOptions<Fields>
  const memory = perUserMemory(() => ({
    known: {} as Fields,
    /** The values that were shown last. Null while another user signs in. */
    seen: null as Fields | null,
    refusal: null as ApiError | null,
  }))
  const read = () => (options as SyncOptions<Fields>).read(memory().known)
  const listeners = new Set<() => void>()
  let isShowing = false

  const choices = queuedWrite<Choice>(name, {
    dedupeKey: ({ field }) => field,
    call: ({ field, value }) => call({ [field]: value }),
    isStillValid: before && (({ field, value }) => before({ [field]: value }).then(() => true)),
    onSuccess: ({ field, value }, response, requestedAt) => {
      Object.assign(memory().known, { [field]: value })
      notifyListeners()
      on.onSuccess?.({ [field]: value }, response, requestedAt)
      if (requestedAt === null) void retryUntilSuccess(refetch)
    },
    onRefused: ({ field, value, before }, error) => {
      memory().refusal = error
      if (on.onRefused?.({ [field]: value }, error)) return 'stays'
      // Half a name was shown before, for example.
      const old = before === undefined ? memory().known[field] : before
      if (old !== undefined && same(read()[field], value)) applySilently({ [field]: old })
    },
    pause: PAUSE_MS,
  })
  const waitingFor = (field: string) => choices.pending().find(({ data }) => data.field === field)

  function choose(field: string, value: unknown, before: unknown): void {
    const earlier = waitingFor(field)
    const unsent = earlier?.sentAt ? undefined : earlier?.data
    // Typed and deleted before the account was read, which may have a text.
    const isUndone = unsent && unsent.known === undefined && !(field in memory().known) && same(value, unsent.before)
    // Without a value, it can't be sent any more, such as a name with only one letter left.
    if (unsent && (isUndone || value === undefined)) void choices.cancel(unsent)
    else if (value !== undefined) {
      const known = memory().known[field] ?? earlier?.data.known ?? (unsent ? undefined : earlier?.data.before)
      void choices.enqueue({ field, value, before: unsent ? unsent.before : before, known })
    }
  }

  /** Runs after every change of the stores. */
  function detectChanges(): void {
    const here = read()
    const { seen } = memory()
    memory().seen = here
    if (!seen || isShowing || areStoresResetting()) return
    const changed = Object.keys({ ...seen, ...here }).filter((field) => !same(here[field], seen[field]))
    for (const field of changed) choose(field, here[field], seen[field])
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

  function applyServerValues(values: Fields, requestedAt?: number): void {
    const here = read()
    const pending = [...choices.pending(requestedAt), ...choices.refused()].map(({ data }) => data.field)
    const received = Object.entries(values).filter(([, value]) => value !== undefined)
    const { known } = memory()
    memory().known = { ...known, ...Object.fromEntries(received) }
    const isMissing = (field: string) => values[field] === undefined && !(field in known) && !pending.includes(field)
    for (const field of Object.keys(values).filter(isMissing)) if (here[field] != null) choose(field, here[field], here[field])
    for (const field of lists) {
      const choice = waitingFor(field)?.data
      // An earlier choice was answered since the request, whose response may lack it.
      const isLate = pending.filter((other) => other === field).length > 1
      if (!choice || isLate || values[field] === undefined || same(values[field], choice.before)) continue
      applySilently({ [field]: merged(choice.value, values[field], [choice.before, choice.known ?? choice.before]) })
      // Together they may be too many, so some aren't shown.
      const value = read()[field]
      if (!same(value, choice.value)) void choices.enqueue({ field, value, before: values[field] })
    }
    const isNew = ([field, value]: [string, unknown]) =>
      !pending.includes(field) && !(field in here && here[field] === undefined) && !same(here[field], value)
    const changed = received.filter(isNew)
    if (changed.length) applySilently(Object.fromEntries(changed))
    if (changed.some(([field, value]) => field in known && !same(known[field], value))) notifyListeners()
  }

  /** `isNew`: the account doesn't have this phone's values, so they are sent. */
  function startForUser(isNew: boolean): void {
    const here = read()
    memory().seen = here
    if (isNew) for (const [field, value] of Object.entries(here)) if (value != null) choose(field, value, undefined)
  }
  startForUser(areValuesFromGuest())
  onUserLeft(startForUser)
  for (const { subscribe } of stores) subscribe(detectChanges)

  const shared: SyncedValues<Fields> = {
    applyServerValues,
    send: async () => {
      memory().refusal = null
      await choices.send()
      return memory().refusal
    },
    pending: () => Object.fromEntries(choices.pending().map(({ data }) => [data.field, data.value])),
    useIsPending: (...fields) => {
      const { known } = memory()
      // A switch that was tapped back is sent, too, but changes nothing.
      const waiting = choices.useAll().filter(({ data: { field, value }, error }) => !error && !same(value, known[field]))
      return waiting.some(({ data }) => !fields.length || fields.includes(data.field))
    },
    known: () => memory().known,
    useRefused: () => choices.useAll().flatMap(({ data, error }) => (error ? data.field : [])),
    onChange: (run: () => void) => {
      listeners.add(run)
      return () => void listeners.delete(run)
    },
  }
  return shared as unknown as SyncedValues<Values>
}
