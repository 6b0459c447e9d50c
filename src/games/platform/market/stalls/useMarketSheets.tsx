import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { getMissingAmount, useStoreSheet } from '#/rewards/wallet/storeSheet'
import { useGameSetsStore } from '../gameSets'
import { findPick, type ItemPick, ItemSheet } from './ItemSheet'
import { type SetPick, SetSheet } from './SetSheet'
import type { MarketItem, MarketStall } from './stall'

interface MarketSheets {
  openItem: (stall: string, shelf: string, item: MarketItem) => void
  openSet: (set: string) => void
  /** Render this in the parent's tree, next to the elements that open it. */
  sheets: ReactNode
}

/** The sheets where the user buys and puts on the items of these stalls. One is open at a time. */
export function useMarketSheets(stalls: readonly MarketStall[]): MarketSheets {
  const [open, setOpen] = useState<ItemPick | SetPick | null>(null)
  /** The item or set to show again after the user has seen how much is missing. */
  const pendingPick = useRef<ItemPick | SetPick | null>(null)

  const reopenPendingPick = useEffectEvent(() => {
    const { current: pick } = pendingPick
    pendingPick.current = null
    if (!pick) return
    const thing = 'set' in pick ? useGameSetsStore.getState().sets.find(({ id }) => id === pick.set) : findPick(stalls, pick)?.item
    // A new object, so that the sheet starts again.
    if (thing && getMissingAmount(thing) <= 0) setOpen({ ...pick })
  })
  useEffect(() => useStoreSheet.subscribe((now, before) => before.open && !now.open && reopenPendingPick()), [])

  const closeSheet = () => setOpen(null)
  function closeForStore(): void {
    pendingPick.current = open
    closeSheet()
  }
  function openItem(stall: string, shelf: string, { id }: MarketItem): void {
    haptic('select')
    setOpen({ stall, shelf, item: id })
  }
  return {
    openItem,
    openSet: (set) => setOpen({ set }),
    sheets: (
      <>
        <ItemSheet stalls={stalls} pick={open && 'item' in open ? open : null} onClose={closeSheet} onShort={closeForStore} />
        <SetSheet stalls={stalls} pick={open && 'set' in open ? open : null} onClose={closeSheet} onShort={closeForStore} />
      </>
    ),
  }
}
