import { useState } from 'react'
import { StallView } from '#/games/platform/market/stalls/StallView'
import { useMarketSheets } from '#/games/platform/market/stalls/useMarketSheets'
import { useT } from '#/ui/i18n/hooks'
import { Sheet } from '#/ui/kit/Sheet'
import { useLudoStall } from './useLudoStall'

interface LudoShopProps {
  open: boolean
  onClose: () => void
}

/** Ludo's stall at the table: what is put on there is played with at once. */
export function LudoShop({ open, onClose }: LudoShopProps) {
  const t = useT()
  const [shelf, setShelf] = useState('dice')
  const [mood, setMood] = useState<'idle' | 'bought'>('idle')
  function close(): void {
    setShelf('dice')
    setMood('idle')
    onClose()
  }
  const stall = useLudoStall((kind) => {
    // The board lies under the sheet: it should be seen.
    if (kind === 'boards') close()
    else setMood('bought')
  })
  const { openItem, sheets } = useMarketSheets([stall])
  return (
    <>
      <Sheet open={open} onClose={close} title={t('ludo.shop')} tall>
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
