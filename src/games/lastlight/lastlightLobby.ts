import { create } from 'zustand'
import { persisted } from '#/core/storage/persistedStore'
import { clamp } from '#/lib/clamp'
import { fieldsOf, listOf, mapOf, optionalList, textOf } from '#/lib/readFields'
import { array, fields, object, record, string } from '#/lib/schema'
import { ownedIn, type Price } from '#/rewards/purchases'
import { canPay, getMissingAmount } from '#/rewards/wallet/storeSheet'
import { useWalletStore } from '#/rewards/walletStore'
import {
  canMountPart,
  fittedParts,
  LASTLIGHT_GUN_PRICES,
  LASTLIGHT_LOOK_DEFAULTS,
  LASTLIGHT_LOOK_KINDS,
  LASTLIGHT_LOOK_SLOTS,
  LASTLIGHT_LOOKS,
  LASTLIGHT_PART_PRICES,
  LASTLIGHT_PART_SLOTS,
  LASTLIGHT_PRIMARIES,
  LASTLIGHT_STARTER_GUNS,
  type LastlightLoadout,
  type LastlightLook,
  type LookSlot,
  newLoadout,
} from './lastlightArmoury'

/** Items borrowed for one match. */
export interface LastlightTrial {
  gun?: string
  part?: { gun: string; id: string }
}

type OwnedKind = 'llgun' | 'llpart' | (typeof LASTLIGHT_LOOK_KINDS)[LookSlot]

interface Armoury {
  guns: string[]
  parts: string[]
  /** Bought items, without the free ones. */
  looks: Record<LookSlot, string[]>
  /** Index of the active loadout, of three. */
  set: number
  sets: LastlightLoadout[]
  trial: LastlightTrial | null
}

interface LastlightLobby extends Armoury {
  pickSet: (index: number) => void
  setOp: (op: string) => void
  setPrimary: (gun: string) => void
  /** Null removes the part from its slot. */
  fitPart: (gun: string, slot: string, part: string | null) => void
  /** These buy at once and equip the item. Returns false without a change if it is owned or seems too expensive. */
  buyGun: (gun: string) => boolean
  buyPart: (part: string, gun?: string) => boolean
  buyLook: (slot: LookSlot, id: string) => boolean
  setTrial: (trial: LastlightTrial | null) => void
  ownsLook: (slot: LookSlot, id: string) => boolean
  setLook: (slot: LookSlot, id: string) => void
  /** The visible look, which contains only items that the user owns. */
  appearance: () => LastlightLook
  /** Applies the server's lists. Missing lists change nothing. */
  hydrate: (owned: Partial<Record<OwnedKind, string[]>>) => void
  /** The weapons and parts for a match. `trial`: includes borrowed ones. */
  kit: (options?: { trial?: boolean }) => { primary: string; parts: string[]; side: string[] }
}

const createEmptyLooks = (): Armoury['looks'] => ({ outfit: [], camo: [], bag: [], hat: [] })
const withStarters = (guns: readonly string[]) => [...new Set([...LASTLIGHT_STARTER_GUNS, ...guns])]
const withoutId = (list: readonly string[], id: string) => list.filter((other) => other !== id)

export const activeLoadout = ({ sets, set }: Pick<Armoury, 'sets' | 'set'>): LastlightLoadout => sets[set] ?? sets[0] ?? newLoadout()

function migrate(stored: Record<string, unknown>, version: number): Partial<Armoury> {
  if (version === 1) {
    const sets = optionalList<LastlightLoadout>(stored.sets, 'object').map((loadout) => ({ ...loadout, look: LASTLIGHT_LOOK_DEFAULTS }))
    return { ...stored, looks: createEmptyLooks(), sets }
  }
  // Version 0 had a single loadout, with a list of parts for each gun.
  const op = textOf(stored.op) ?? undefined
  const fit = mapOf(stored.fitted, (parts) => {
    const mounted: Record<string, string> = {}
    for (const part of optionalList<string>(parts, 'string')) {
      const slot = LASTLIGHT_PART_SLOTS[part]
      if (slot) mounted[slot] ??= part
    }
    return mounted
  })
  const first = { ...newLoadout(op), primary: textOf(stored.primary) ?? 'ak', fit }
  return {
    guns: listOf<string>(stored.guns, 'string') ?? [...LASTLIGHT_STARTER_GUNS],
    parts: optionalList<string>(stored.parts, 'string'),
    looks: createEmptyLooks(),
    set: 0,
    sets: [first, newLoadout(op), newLoadout(op)],
  }
}

interface Item extends Price {
  /** The server's name for this kind of item. */
  kind: string
  id: string
  getOwnedIds: () => readonly string[]
  addItem: () => unknown
  /** Called if the server refuses the purchase. */
  removeItem: () => unknown
  replaceOwnedIds: (owned: string[]) => unknown
}

function buyCosmetic(item: Item): boolean {
  const { kind, id, price, currency, getOwnedIds, addItem, removeItem, replaceOwnedIds } = item
  if (getOwnedIds().includes(id)) return false
  if (getMissingAmount(item) > 0) {
    void canPay(item).then((can) => can && buyCosmetic(item))
    return false
  }
  return useWalletStore.getState().buyAtOnce({
    price,
    currency,
    path: '/games/cosmetics',
    json: { kind, ref: id },
    take: addItem,
    done: (response) => {
      const list = ownedIn(fieldsOf(response).owned, kind)
      if (list) replaceOwnedIds(list)
    },
    undo: removeItem,
  })
}

const ids = array(string)

/** The user's items and loadouts in Lastlight, a shooter whose screens don't exist yet. The server may already send its items. */
export const useLastlightLobby = create<LastlightLobby>()(
  persisted(
    (set, get) => {
      function changeActiveLoadout(part: Partial<LastlightLoadout>): void {
        const changed = { ...activeLoadout(get()), ...part }
        set(({ sets, set: active }) => ({ sets: sets.map((loadout, place) => (place === active ? changed : loadout)) }))
      }
      const changeAll = (updateLoadout: (loadout: LastlightLoadout) => LastlightLoadout) =>
        set(({ sets }) => ({ sets: sets.map(updateLoadout) }))
      const setLooks = (slot: LookSlot, owned: string[]) => set(({ looks }) => ({ looks: { ...looks, [slot]: owned } }))

      return {
        guns: [...LASTLIGHT_STARTER_GUNS],
        parts: [],
        looks: createEmptyLooks(),
        set: 0,
        sets: [newLoadout(), newLoadout(), newLoadout()],
        trial: null,

        pickSet: (index) => set({ set: clamp(index, 0, 2) }),
        setOp: (op) => changeActiveLoadout({ op }),
        setPrimary: (gun) => {
          if (get().guns.includes(gun) && LASTLIGHT_PRIMARIES.includes(gun)) changeActiveLoadout({ primary: gun })
        },
        fitPart: (gun, slot, part) => {
          if (!Object.hasOwn(LASTLIGHT_GUN_PRICES, gun)) return
          const { fit } = activeLoadout(get())
          const { [slot]: _, ...others } = fit[gun] ?? {}
          if (!part) changeActiveLoadout({ fit: { ...fit, [gun]: others } })
          else if (get().parts.includes(part) && canMountPart(gun, part) && LASTLIGHT_PART_SLOTS[part] === slot)
            changeActiveLoadout({ fit: { ...fit, [gun]: { ...others, [slot]: part } } })
        },

        buyGun: (gun) => {
          const price = LASTLIGHT_GUN_PRICES[gun]
          if (price === undefined) return false
          return buyCosmetic({
            kind: 'llgun',
            id: gun,
            price,
            currency: 'coin',
            getOwnedIds: () => get().guns,
            addItem: () => {
              set(({ guns }) => ({ guns: [...guns, gun] }))
              get().setPrimary(gun)
            },
            removeItem: () => {
              set(({ guns }) => ({ guns: withoutId(guns, gun) }))
              changeAll((loadout) => (loadout.primary === gun ? { ...loadout, primary: 'ak' } : loadout))
            },
            replaceOwnedIds: (guns) => set({ guns: withStarters(guns) }),
          })
        },
        buyPart: (part, gun = activeLoadout(get()).primary) => {
          const price = LASTLIGHT_PART_PRICES[part]
          if (price === undefined) return false
          return buyCosmetic({
            kind: 'llpart',
            id: part,
            price,
            currency: 'coin',
            getOwnedIds: () => get().parts,
            addItem: () => {
              set(({ parts }) => ({ parts: [...parts, part] }))
              if (canMountPart(gun, part)) get().fitPart(gun, LASTLIGHT_PART_SLOTS[part]!, part)
            },
            // The part stays mounted, but isn't used.
            removeItem: () => set(({ parts }) => ({ parts: withoutId(parts, part) })),
            replaceOwnedIds: (parts) => set({ parts }),
          })
        },
        buyLook: (slot, id) => {
          const item = LASTLIGHT_LOOKS[slot].find((look) => look.id === id)
          if (!item || get().ownsLook(slot, id)) return false
          const { price, currency } = item
          return buyCosmetic({
            kind: LASTLIGHT_LOOK_KINDS[slot],
            id,
            price,
            currency,
            getOwnedIds: () => get().looks[slot],
            addItem: () => {
              setLooks(slot, [...get().looks[slot], id])
              get().setLook(slot, id)
            },
            removeItem: () => {
              setLooks(slot, withoutId(get().looks[slot], id))
              changeAll((loadout) =>
                loadout.look[slot] === id ? { ...loadout, look: { ...loadout.look, [slot]: LASTLIGHT_LOOK_DEFAULTS[slot] } } : loadout,
              )
            },
            replaceOwnedIds: (owned) => setLooks(slot, owned),
          })
        },

        setTrial: (trial) => set({ trial }),
        ownsLook: (slot, id) => LASTLIGHT_LOOK_DEFAULTS[slot] === id || get().looks[slot].includes(id),
        setLook: (slot, id) => {
          if (!LASTLIGHT_LOOKS[slot].some((item) => item.id === id) || !get().ownsLook(slot, id)) return
          changeActiveLoadout({ look: { ...LASTLIGHT_LOOK_DEFAULTS, ...activeLoadout(get()).look, [slot]: id } })
        },
        appearance: () => {
          const { look } = activeLoadout(get())
          const worn = LASTLIGHT_LOOK_SLOTS.filter((slot) => look[slot] && get().ownsLook(slot, look[slot]))
          return { ...LASTLIGHT_LOOK_DEFAULTS, ...Object.fromEntries(worn.map((slot) => [slot, look[slot]])) }
        },

        hydrate: ({ llgun, llpart, ...owned }) =>
          set(({ looks }) => ({
            ...(llgun && { guns: withStarters(llgun) }),
            ...(llpart && { parts: llpart }),
            looks: Object.fromEntries(
              LASTLIGHT_LOOK_SLOTS.map((slot) => [slot, owned[LASTLIGHT_LOOK_KINDS[slot]] ?? looks[slot]]),
            ) as Armoury['looks'],
          })),
        kit: ({ trial: lent = false } = {}) => {
          const { guns, parts, trial } = get()
          const { primary: chosen, fit } = activeLoadout(get())
          const { gun, part } = (lent && trial) || {}
          const primary = gun ?? (guns.includes(chosen) ? chosen : 'ak')
          const mountedParts = (carried: string) => fittedParts(fit[carried], carried, parts, part?.gun === carried ? part.id : undefined)
          return { primary, parts: mountedParts(primary), side: mountedParts('pistol') }
        },
      }
    },
    {
      name: 'kv.lastlight.lobby',
      scope: 'user',
      version: 2,
      partialize: ({ guns, parts, looks, set, sets }) => ({ guns, parts, looks, set, sets }),
      read: fields({
        guns: ids,
        parts: ids,
        looks: object({ outfit: ids, camo: ids, bag: ids, hat: ids }),
        sets: array(
          object({
            primary: string,
            op: string,
            fit: record(record(string)),
            look: object({ outfit: string, camo: string, bag: string, hat: string }),
          }),
        ),
      }),
      migrate,
    },
  ),
)
