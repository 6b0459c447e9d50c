import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { runAtServerTime } from '#/core/clock/runAtServerTime'
import { onClockSet, serverNow } from '#/core/clock/serverClock'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { queuedWrite } from '#/core/net/writing/writeQueue'
import { extend, isLive, liveStyle, STYLE_SLOTS, type StyleLook, type StyleSlot, styleById } from '#/core/rules/styleCatalogue'
import { hasSession } from '#/core/session/tokens'
import { persisted } from '#/core/storage/persistedStore'
import { onVisibilityChange } from '#/lib/foreground'
import { fieldsOf, isMap, mapOf, numberOf } from '#/lib/readFields'
import { pendingPurchases } from '#/rewards/purchases'
import { type LedgerEntry, useLedgerStore } from '#/rewards/wallet/ledgerStore'
import { useWalletStore } from '#/rewards/walletStore'

/** When each item's rental ends, in epoch milliseconds. */
type StyleGrants = Record<string, number>
/** The selected item of each slot. It stays selected when its rental ends, but isn't shown any more. */
type WornStyles = Partial<Record<StyleSlot, string>>

interface StyleState {
  grants: StyleGrants
  worn: WornStyles
  /** The time with which rentals are compared. Updated by `tick` and by every change. */
  now: number
  /** Rents an item and wears it. Returns false if the balance is too low. */
  rent: (id: string, note: string) => boolean
  wear: (slot: StyleSlot, id: string | null) => void
  hydrate: (grants: StyleGrants, worn: WornStyles) => void
  /** Loads both from the server. Resolves to false if there was no response. */
  sync: () => Promise<boolean>
  tick: () => void
}

const without = <T extends object>(map: T, key: keyof T): T => {
  const { [key]: _, ...rest } = map
  return rest as T
}

/** Drops items that aren't in the catalogue. */
function readWardrobe(stored: Record<string, unknown>): Pick<StyleState, 'grants' | 'worn'> {
  return {
    grants: mapOf(stored.grants, (until, id) => (styleById(id) ? numberOf(until) : null)),
    worn: mapOf(stored.worn, (id, slot) => ((STYLE_SLOTS as readonly string[]).includes(slot) ? styleById(String(id))?.id : null)),
  }
}

/** Counts all rentals and changes of worn items. The response to an earlier rental may lack a change. */
let changes = 0
/** Sends changes of the worn items to the server. */
const wearing = queuedWrite<{ slot: StyleSlot; id: string | null }>('style.worn', {
  changes: ['style'],
  dedupeKey: ({ slot }) => slot,
  call: (json) => ({ method: 'PATCH', path: '/style/worn', json }),
  onRefused: () => void useStyleStore.getState().sync(),
})

/** The items that the user has rented and wears. */
export const useStyleStore = create<StyleState>()(
  persisted(
    (set, get) => ({
      grants: {},
      worn: {},
      now: serverNow(),

      rent: (id, note) => {
        const item = styleById(id)
        if (!item) return false
        const { price, currency, slot, days } = item
        const until = extend(get().grants[id], days, serverNow())
        const ledger = useLedgerStore.getState
        let paid: LedgerEntry | undefined
        let change = 0
        const renew = isLive(get().grants, id, serverNow())
        return useWalletStore.getState().buyAtOnce({
          price,
          currency,
          path: `/style/${encodeURIComponent(id)}/rent`,
          // The user may renew it again before the server has responded.
          each: renew,
          // Another phone may have rented it. Then the server refuses, instead of charging twice.
          json: { renew },
          take: () => {
            change = ++changes
            ledger().add({ kind: 'purchase', amount: -price, currency, note })
            paid = ledger().entries[0]
            set(({ grants, worn }) => ({ grants: { ...grants, [id]: until }, worn: { ...worn, [slot]: id }, now: serverNow() }))
          },
          done: (reply) => {
            // A response without the item that was just paid for would take it away.
            if (change === changes) return hasFields(fieldsOf(reply).grants) && hydrateFrom(reply)
            // The server selects the rented item, but the user has chosen another one meanwhile.
            const chosen = get().worn[slot] ?? null
            if (chosen !== id) void wearing.enqueue({ slot, id: chosen })
          },
          undo: () => {
            void get().sync()
            // If the server's transactions were loaded meanwhile, they don't include this payment.
            if (paid && ledger().entries.includes(paid)) ledger().add({ kind: 'purchase', amount: price, currency, note })
          },
        })
      },

      wear: (slot, id) => {
        set(({ worn }) => ({ worn: id ? { ...worn, [slot]: id } : without(worn, slot) }))
        changes++
        if (hasSession()) void wearing.enqueue({ slot, id })
      },

      hydrate: (grants, worn) => set({ grants, worn, now: serverNow() }),
      sync: async () => hydrateFrom(await apiRequest('/style', { reads: ['style'] }).catch(() => null)),
      tick: () => set({ now: serverNow() }),
    }),
    {
      name: 'kv.style',
      scope: 'user',
      version: 2,
      isCache: true,
      partialize: ({ grants, worn }) => ({ grants, worn }),
      migrate: readWardrobe,
      read: readWardrobe,
    },
  ),
)

const updateNow = () => useStyleStore.getState().tick()
onClockSet(updateNow)
// The number of days left may have changed.
onVisibilityChange(updateNow)
// Shows a rental as ended on a page that is open at that time.
const setNextEnd = runAtServerTime(updateNow)
const followRentals = ({ grants, now }: StyleState) => {
  const ends = Object.values(grants).filter((end) => end > now)
  setNextEnd(ends.length ? Math.min(...ends) : null)
}
followRentals(useStyleStore.getState())
useStyleStore.subscribe(followRentals)

const RENTING = /^\/style\/(.+)\/rent$/

/** Applies a response, with the pending rentals and changes. Returns false without a response. */
function hydrateFrom(reply: unknown): boolean {
  if (!isMap(reply)) return false
  const { grants: storedGrants, worn: shown, hydrate } = useStyleStore.getState()
  // With null, the server doesn't say what applies.
  const { grants, worn } = readWardrobe({
    grants: reply.grants === null ? storedGrants : reply.grants,
    worn: reply.worn === null ? shown : reply.worn,
  })
  const setWorn = (slot: StyleSlot, id: string | null | undefined) => {
    if (id) worn[slot] = id
    else delete worn[slot]
  }
  for (const { path, at } of pendingPurchases()) {
    const item = styleById(decodeURIComponent(RENTING.exec(path)?.[1] ?? ''))
    if (!item) continue
    grants[item.id] = Math.max(grants[item.id] ?? 0, storedGrants[item.id] ?? 0, extend(undefined, item.days, at))
    setWorn(item.slot, shown[item.slot])
  }
  for (const { data } of wearing.pending()) setWorn(data.slot, data.id)
  hydrate(grants, worn)
  return true
}

/** The item of a slot, if its rental is still active. */
export function wornIn({ grants, worn }: Pick<StyleState, 'grants' | 'worn'>, slot: StyleSlot, now: number): string | null {
  const id = worn[slot]
  return id && isLive(grants, id, now) ? id : null
}

/** The user's style as others see it. The object stays the same until the style changes. */
export const useMyStyle = (): StyleLook => useStyleStore(useShallow(({ grants, worn, now }) => liveStyle(grants, worn, now)))
