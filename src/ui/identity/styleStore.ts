import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { apiRequest } from '#/core/net/apiClient'
import { deedKind } from '#/core/net/deeds'
import { onClockSet, serverNow } from '#/core/net/serverClock'
import { countsHere } from '#/core/net/withoutAccount'
import { onForeground } from '#/lib/foreground'
import { kept } from '#/lib/keptStore'
import { fieldsOf } from '#/lib/readFields'
import { settlePurchases } from '#/rewards/purchases'
import { type LedgerEntry, useLedgerStore } from '#/rewards/wallet/ledgerStore'
import { spendAhead } from '#/rewards/walletStore'
import { extend, isLive, liveStyle, STYLE_SLOTS, type StyleLook, type StyleSlot, styleById } from '#/ui/rules/styleCatalogue'

/** When the rental of each item ends, in ms. */
type StyleGrants = Record<string, number>
/** The item in each slot. It stays here when its rental is over, and shows no more. */
type WornStyles = Partial<Record<StyleSlot, string>>

interface StyleState {
  grants: StyleGrants
  worn: WornStyles
  /** The time by which rentals are judged. It moves with `tick` and with every change. */
  now: number
  /** Rents an item and wears it. False when it can't be paid; `onRefused` when the server then says no. */
  rent: (id: string, note: string, onRefused?: () => unknown) => boolean
  wear: (slot: StyleSlot, id: string | null) => void
  hydrate: (grants: StyleGrants, worn: WornStyles) => void
  /** Reads both from the server; false when there was no answer. */
  sync: () => Promise<boolean>
  tick: () => void
}

const without = <T extends object>(map: T, key: keyof T): T => {
  const { [key]: _, ...rest } = map
  return rest as T
}

/** Only what the catalogue knows. */
function readWardrobe(stored: Record<string, unknown>): Pick<StyleState, 'grants' | 'worn'> {
  const sound = (map: unknown, holds: (key: string, value: unknown) => boolean) =>
    Object.fromEntries(Object.entries(map ?? {}).filter(([key, value]) => holds(key, value)))
  return {
    grants: sound(stored.grants, (id, until) => typeof until === 'number' && !!styleById(id)),
    worn: sound(stored.worn, (slot, id) => (STYLE_SLOTS as readonly string[]).includes(slot) && !!styleById(String(id))),
  }
}

/** Grows with all that is rented, put on or taken off: what the server was asked before knows nothing of it. */
let changes = 0
/** What was put on or taken off. */
const wearing = deedKind<{ slot: StyleSlot; id: string | null }>('style.worn', {
  about: ({ slot }) => slot,
  call: (json) => ({ method: 'PATCH', path: '/style/worn', json }),
})

/** What the signed-in person has rented and wears. */
export const useStyleStore = create<StyleState>()(
  kept(
    (set, get) => ({
      grants: {},
      worn: {},
      now: serverNow(),

      rent: (id, note, onRefused) => {
        const item = styleById(id)
        if (!item) return false
        const { price, currency, slot, days } = item
        const before = get().grants[id]
        const until = extend(before, days, serverNow())
        const ledger = useLedgerStore.getState
        let paid: LedgerEntry | undefined
        let change = 0
        return spendAhead({
          price,
          currency,
          path: `/style/${encodeURIComponent(id)}/rent`,
          // It may be renewed again before the server has answered.
          each: isLive(get().grants, id, serverNow()),
          take: () => {
            change = ++changes
            ledger().add({ kind: 'purchase', amount: -price, currency, note })
            paid = ledger().entries[0]
            set(({ grants, worn }) => ({ grants: { ...grants, [id]: until }, worn: { ...worn, [slot]: id }, now: serverNow() }))
          },
          done: (reply) => {
            if (change === changes) return hydrateFrom(reply)
            // The server has put it on, whatever the person chose meanwhile.
            const chosen = get().worn[slot] ?? null
            if (chosen !== id) void wearing.tell({ slot, id: chosen })
          },
          undo: () => {
            onRefused?.()
            // The server's own history, when it came meanwhile, holds no such payment.
            if (paid && ledger().entries.includes(paid)) ledger().add({ kind: 'purchase', amount: price, currency, note })
            const { grants, worn } = get()
            // Another rental, or the server's word, may have come since.
            if (grants[id] !== until) return
            if (before) set({ grants: { ...grants, [id]: before } })
            else set({ grants: without(grants, id), worn: worn[slot] === id ? without(worn, slot) : worn })
          },
        })
      },

      wear: (slot, id) => {
        set(({ worn }) => ({ worn: id ? { ...worn, [slot]: id } : without(worn, slot) }))
        changes++
        if (!countsHere()) void wearing.tell({ slot, id })
      },

      hydrate: (grants, worn) => set({ grants, worn, now: serverNow() }),
      sync: async () => {
        if (countsHere()) return false
        // Read sooner, the server's word would undo what has just been put on.
        await Promise.all([wearing.send(), settlePurchases()])
        const seen = changes
        const reply = await apiRequest('/style').catch(() => null)
        return seen === changes ? hydrateFrom(reply) : get().sync()
      },
      tick: () => set({ now: serverNow() }),
    }),
    {
      name: 'kv.style',
      version: 2,
      spare: true,
      keep: ({ grants, worn }) => ({ grants, worn }),
      migrate: readWardrobe,
      read: readWardrobe,
    },
  ),
)

// A rental may have ended while the app was in the background.
onClockSet(() => useStyleStore.getState().tick())
onForeground(() => useStyleStore.getState().tick())

/** False: that is no wardrobe. */
function hydrateFrom(reply: unknown): boolean {
  const said = fieldsOf(reply)
  if (!said.grants || !said.worn) return false
  const { grants, worn } = readWardrobe(said)
  for (const { data } of wearing.waiting()) {
    if (data.id) worn[data.slot] = data.id
    else delete worn[data.slot]
  }
  useStyleStore.getState().hydrate(grants, worn)
  return true
}

/** The item worn in a slot, while its rental lasts. */
export function wornIn({ grants, worn }: Pick<StyleState, 'grants' | 'worn'>, slot: StyleSlot, now: number): string | null {
  const id = worn[slot]
  return id && isLive(grants, id, now) ? id : null
}

/** What others see the signed-in person wear. The same object until that changes. */
export const useMyStyle = (): StyleLook => useStyleStore(useShallow(({ grants, worn, now }) => liveStyle(grants, worn, now)))
