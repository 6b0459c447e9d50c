import { create, type StoreApi } from 'zustand'
import { damagedEntries, keptOwner, onUserLeft, openStores, persisted } from '#/lib/persistedStore'
import type { Fields } from '#/lib/readFields'
import { anything, flag, listed, mapped, orNull, record, shaped, text } from '#/lib/shapes'
import { outdated, readText, removeText } from '#/lib/storedText'

/**
 * What this phone knows of the server's values, for `sharedValues`. With what the phone shows, it tells the state of each field:
 *
 * | shown | known | unclear or asked | state |
 * |---|---|---|---|
 * | a | a | – | phone and server are equal |
 * | b | a | – | the user has chosen b, which still has to be sent |
 * | b | a | b | a request with b has no answer, so it is repeated with the same key |
 * | a | a | b | the user has changed their mind, but the server may have b, so a is sent |
 */
interface Known {
  /** What the server has, as far as this phone knows. Before the first reading: what the phone began with. A missing field is sent. */
  known: Fields
  /** Fields that the account may not have yet. */
  untold: string[]
  /** Values of earlier requests without an answer. */
  unclear: Fields
  /** The latest request, until it is answered. `isSent`: an attempt may have reached the server. */
  asked: { key: string; values: Fields; isSent: boolean } | null
}
export const NOTHING: Known = { known: {}, untold: [], unclear: {}, asked: null }

interface Kind {
  /** The entries that store the values. */
  entries: readonly string[]
  begin: (isBrought: boolean) => void
}
/** By name: the values whose code is loaded. */
export const kinds = new Map<string, Kind>()

/** The name of a store's entry. */
export const entryOf = (store: Pick<StoreApi<unknown>, 'subscribe'>): string[] =>
  [...openStores].flatMap(([name, { subscribe }]) => (subscribe === store.subscribe ? name : []))
/** A missing or damaged entry has default values, which the user hasn't chosen. */
export const isEntryLost = (name: string): boolean => readText(name) === null || damagedEntries.has(name)

/** The state as it is stored. */
let noted: { by: Record<string, Known> }
/**
 * If storage is full, a new choice may be stored in its old form. Together with a newer `known`, that would look like a wish to undo it, so
 * the older one is stored too.
 */
function note({ by }: typeof noted): typeof noted {
  const old = [...kinds].flatMap(([name, { entries }]) =>
    entries.some((entry) => outdated.has(entry)) ? [[name, { ...NOTHING, ...noted.by[name], asked: null }]] : [],
  )
  noted = { by: { ...by, ...Object.fromEntries(old) } }
  return noted
}

export const useKnownValues = create<typeof noted>()(
  persisted((): typeof noted => ({ by: {} }), {
    name: 'kv.shared',
    whose: 'phone',
    keep: note,
    onRead: note,
    read: shaped({
      by: mapped(
        record({
          known: mapped(anything),
          untold: listed(text),
          unclear: mapped(anything),
          asked: orNull(record({ key: text, values: mapped(anything), isSent: flag })),
        }),
      ),
    }),
  }),
)
/** Whether the phone had an account when the app started. */
const hadAccount = keptOwner() !== null
/** Whether the account may have newer values than these entries, because one of them or `kv.shared` was lost. */
export const mayBeOutdated = (entries: readonly string[]): boolean => hadAccount && ['kv.shared', ...entries].some(isEntryLost)
export const knownOf = (name: string): Known => useKnownValues.getState().by[name] ?? NOTHING
export function keep(name: string, change: Partial<Known>): void {
  useKnownValues.setState(({ by }) => ({ by: { ...by, [name]: { ...NOTHING, ...by[name], ...change } } }))
  // If the new state doesn't fit, the older one would make values that the server already has look like unsent choices.
  if (change.known && outdated.has('kv.shared')) removeText('kv.shared')
}

// A guest has brought their data to a new account, which still has to receive it. Any other account has its own.
onUserLeft((isBrought) => {
  const brought = ([name, { known, untold }]: [string, Known]) => [name, { ...NOTHING, untold: [...untold, ...Object.keys(known)] }]
  const { by } = useKnownValues.getState()
  useKnownValues.setState({ by: isBrought ? Object.fromEntries(Object.entries(by).map(brought)) : {} })
  for (const { begin } of kinds.values()) begin(isBrought)
})

/** Whether there are values to send, and the code that sends them isn't loaded yet. `prefix`: the beginning of their names. */
export const waitForCode = (prefix: string): boolean =>
  Object.entries(useKnownValues.getState().by).some(
    ([name, { known, untold, asked }]) =>
      name.startsWith(prefix) && !kinds.has(name) && (asked !== null || untold.some((field) => !(field in known))),
  )
