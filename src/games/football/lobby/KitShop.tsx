/*
 * Shows the football stall and keeps which shelf is open, starting with the club shelf. A picked
 * item goes to the shared market sheets together with the stall's id, and those sheets are drawn
 * beside the stall.
 */
import { useState } from 'react'
import { StallView } from '../../platform/market/stalls/StallView'
import { useMarketSheets } from '../../platform/market/stalls/useMarketSheets'
import { useFootballStall } from '../stall/useFootballStall'

export function KitShop() {
  const stall = useFootballStall()
  const [shelf, setShelf] = useState('club')
  const { openItem, sheets } = useMarketSheets([stall])
  return (
    <>
      <StallView stall={stall} shelfId={shelf} onShelf={setShelf} onPick={(on, item) => openItem(stall.id, on, item)} />
      {sheets}
    </>
  )
}
