import { create } from 'zustand'
import { useShallow } from 'zustand/react/shallow'
import { apiRequest } from '#/core/net/apiClient'
import { hasSession } from '#/core/net/tokens'
import { kept } from '#/lib/keptStore'
import { settlePurchases } from '#/rewards/purchases'
import { type LedgerEntry, useLedgerStore } from '#/rewards/wallet/ledgerStore'
import { spendAhead } from '#/rewards/walletStore'
import { extend, isLive, liveStyle, STYLE_SLOTS, type StyleLook, type StyleSlot, styleById } from '#/ui/rules/styleCatalogue'

/** When the rental of each item ends, in ms. */
export type StyleGrants = Record<string, number>
/** The item in each slot. It stays here when its rental is over, and shows no more. */
export type WornStyles = Partial<Record<StyleSlot, string>>

interface StyleState {
  grants: StyleGrants
  worn: WornStyles
  /** The time by which rentals are judged. It moves with `tick` and with every change. */
  now: number
  /** Rents an item and wears it. False when it can't be paid; `onRefused` when the server then says no. */
  rent: (id: string, note: string, onRefused?: () => unknown) => boolean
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

/** Grows with all that is rented, put on or taken off: what the server was asked before knows nothing of it. */
let changes = 0
/** Settles when the server knows what was put on and taken off. */
let told: Promise<unknown> = Promise.resolve()
const LONGEST_WAIT_MS = 20_000

function tellWorn(slot: StyleSlot, id: string | null): void {
  const signal = AbortSignal.timeout(LONGEST_WAIT_MS)
  told = Promise.allSettled([told, apiRequest('/style/worn', { method: 'PATCH', json: { slot, id }, signal })])
}

/** What the signed-in person has rented and wears. */
export const useStyleStore = create<StyleState>()(
  kept(
    (set, get) => ({
      grants: {},
      worn: {},
      now: Date.now(),

      rent: (id, note, onRefused) => {
        const item = styleById(id)
        if (!item) return false
        const { price, currency, slot, days } = item
        const before = get().grants[id]
        const until = extend(before, days, Date.now())
        const ledger = useLedgerStore.getState
        let paid: LedgerEntry | undefined
        let change = 0
        return spendAhead({
          price,
          currency,
          path: `/style/${encodeURIComponent(id)}/rent`,
          take: () => {
            change = ++changes
            ledger().add({ kind: 'purchase', amount: -price, currency, note })
            paid = ledger().entries[0]
            set(({ grants, worn }) => ({ grants: { ...grants, [id]: until }, worn: { ...worn, [slot]: id }, now: Date.now() }))
          },
          done: (reply) => {
            if (change === changes) return hydrateFrom(reply)
            // The server has put it on, whatever the person chose meanwhile.
            const chosen = get().worn[slot] ?? null
            if (chosen !== id) tellWorn(slot, chosen)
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
        if (hasSession()) tellWorn(slot, id)
      },

      hydrate: (grants, worn) => set({ grants, worn, now: Date.now() }),
      sync: async () => {
        if (!hasSession()) return
        // Read sooner, the server's word would undo what has just been put on.
        await Promise.all([told, settlePurchases()])
        const seen = changes
        await apiRequest('/style').then(
          (reply) => (seen === changes ? hydrateFrom(reply) : get().sync()),
          () => {},
        )
      },
      tick: () => set({ now: Date.now() }),
    }),
    { name: 'kv.style', version: 2, spare: true, keep: ({ grants, worn }) => ({ grants, worn }), migrate },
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
