import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { apiRequest } from '#/core/net/apiClient'
import { hasSession } from '#/core/net/tokens'
import { type LedgerEntry, useLedgerStore } from '#/games/platform/ledgerStore'
import { kept } from '#/lib/keptStore'
import { syncWallet, useWalletStore } from '#/rewards/walletStore'
import {
  extend,
  isLive,
  liveStyle,
  STYLE_SLOTS,
  type StyleItem,
  type StyleLook,
  type StyleSlot,
  styleById,
} from '#/ui/rules/styleCatalogue'

/** When the rental of each item ends, in ms. */
export type StyleGrants = Record<string, number>
/** The item in each slot. It stays here when its rental is over, and shows no more. */
export type WornStyles = Partial<Record<StyleSlot, string>>

interface StyleState {
  grants: StyleGrants
  worn: WornStyles
  /** The time by which rentals are judged. It moves with `tick` and with every change. */
  now: number
  /** Rents an item and wears it. False when it can't be paid. */
  rent: (id: string, note: string) => boolean
  wear: (slot: StyleSlot, id: string | null) => void
  hydrate: (grants: StyleGrants, worn: WornStyles) => void
  sync: () => Promise<void>
  tick: () => void
}

const without = <T extends object>(map: T, key: keyof T): T => {
  const { [key]: _, ...rest } = map
  return rest as T
}

function migrate(stored: Record<string, unknown>): Partial<StyleState> {
  const sound = (map: unknown, holds: (key: string, value: unknown) => boolean) =>
    Object.fromEntries(Object.entries(map ?? {}).filter(([key, value]) => holds(key, value)))
  return {
    grants: sound(stored.grants, (id, until) => typeof until === 'number' && !!styleById(id)),
    worn: sound(stored.worn, (slot, id) => (STYLE_SLOTS as readonly string[]).includes(slot) && !!styleById(String(id))),
  }
}

/** Takes the price and writes it into the ledger; null when the balance is short. */
function pay({ price, currency }: StyleItem, note: string): LedgerEntry | null {
  const { spendCoins, spendDiamonds } = useWalletStore.getState()
  if (!(currency === 'gem' ? spendDiamonds(price) : spendCoins(price))) return null
  useLedgerStore.getState().add({ kind: 'purchase', amount: -price, currency, note })
  return useLedgerStore.getState().entries[0]!
}

/** After a refused rental the server's balance counts; only when it can't be had is the price given back here. */
async function giveBack({ price, currency }: StyleItem, paid: LedgerEntry): Promise<void> {
  if (!(await syncWallet())) {
    const { addCoins, addDiamonds } = useWalletStore.getState()
    if (currency === 'gem') addDiamonds(price)
    else addCoins(price)
  }
  const { entries, add } = useLedgerStore.getState()
  // The server's own history, when it came meanwhile, holds no such payment.
  if (entries.includes(paid)) add({ kind: paid.kind, amount: price, currency, note: paid.note })
}

/** Settles when the server knows the last change. */
let changed: Promise<unknown> = Promise.resolve()

/** What the signed-in person has rented and wears. */
export const useStyleStore = create<StyleState>()(
  kept(
    (set, get) => ({
      grants: {},
      worn: {},
      now: Date.now(),

      rent: (id, note) => {
        const item = styleById(id)
        const paid = item && pay(item, note)
        if (!item || !paid) return false
        const now = Date.now()
        const before = get().grants[id]
        const until = extend(before, item.days, now)
        set(({ grants, worn }) => ({ grants: { ...grants, [id]: until }, worn: { ...worn, [item.slot]: id }, now }))
        if (hasSession())
          apiRequest(`/style/${encodeURIComponent(id)}/rent`, { method: 'POST' }).then(
            (reply) => hydrateFrom(reply),
            () => {
              const { grants, worn } = get()
              // Another rental, or the server's word, may have come since.
              if (grants[id] === until)
                set(
                  before
                    ? { grants: { ...grants, [id]: before } }
                    : { grants: without(grants, id), worn: worn[item.slot] === id ? without(worn, item.slot) : worn },
                )
              return giveBack(item, paid)
            },
          )
        return true
      },

      wear: (slot, id) => {
        set(({ worn }) => ({ worn: id ? { ...worn, [slot]: id } : without(worn, slot) }))
        if (hasSession()) changed = apiRequest('/style/worn', { method: 'PATCH', json: { slot, id } }).catch(() => {})
      },

      hydrate: (grants, worn) => set({ grants, worn, now: Date.now() }),
      sync: async () => {
        if (!hasSession()) return
        // Read sooner, the server's word would undo what has just been put on.
        await changed
        await apiRequest('/style').then(hydrateFrom, () => {})
      },
      tick: () => set({ now: Date.now() }),
    }),
    { name: 'kv.style', version: 2, keep: ({ grants, worn }) => ({ grants, worn }), migrate },
  ),
)

// A rental may have ended while the app was in the background.
if (typeof document !== 'undefined') document.addEventListener('visibilitychange', () => useStyleStore.getState().tick())

function hydrateFrom(reply: unknown): void {
  const { grants, worn } = (reply ?? {}) as Partial<Pick<StyleState, 'grants' | 'worn'>>
  useStyleStore.getState().hydrate(grants ?? {}, worn ?? {})
}

/** The item worn in a slot, while its rental lasts. */
export function wornIn({ grants, worn }: Pick<StyleState, 'grants' | 'worn'>, slot: StyleSlot, now: number): string | null {
  const id = worn[slot]
  return id && isLive(grants, id, now) ? id : null
}

/** What others see the signed-in person wear. The same object until that changes. */
export const useMyStyle = (): StyleLook => useStyleStore(useShallow(({ grants, worn, now }) => liveStyle(grants, worn, now)))
