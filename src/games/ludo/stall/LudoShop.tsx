import { useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { StallView } from '#/games/platform/market/stalls/StallView'
import { useMarketSheets } from '#/games/platform/market/stalls/useMarketSheets'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useLudoStall } from './useLudoStall'

interface LudoShopProps {
  open: boolean
  onClose: () => void
}

/** The ludo shop at the table. Equipped items apply to the current game at once. */
export function LudoShop({ open, onClose }: LudoShopProps) {
  const t = useT()
  const [shelf, setShelf] = useState('dice')
  const [mood, setMood] = useState<'idle' | 'bought'>('idle')
  function closeShop(): void {
    setShelf('dice')
    setMood('idle')
    onClose()
  }
  const stall = useLudoStall((kind) => {
    // Closes, because the sheet covers the new board.
    if (kind === 'boards') closeShop()
    else setMood('bought')
  })
  const { openItem, sheets } = useMarketSheets([stall])
  return (
    <>
      <Sheet open={open} onClose={closeShop} title={t('ludo.shop')} tall>
        <p role="status" className="mb-1 flex items-center gap-3 text-ink-muted">
          <img src="/toys/shop.webp" alt="" width={44} height={44} draggable={false} />
          {t(`ludo.host.${mood}`)}
        </p>
        <StallView
          stall={stall}
          shelfId={shelf}
          loadout={false}
          onShelf={setShelf}
          onPick={(place, item) => openItem(stall.id, place, item)}
        />
      </Sheet>
      {sheets}
    </>
  )
}
