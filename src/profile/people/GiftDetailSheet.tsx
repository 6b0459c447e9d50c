import { useState } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { GIFT_TIERS } from '#/core/rules/giftTiers'
import { GiftTile } from '#/rewards/gifts/GiftTile'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { Badge } from '#/ui/kit/text/Badge'
import type { GiftShelfRow } from './sampleGiftShelf'

interface GiftDetailSheetProps {
  row: GiftShelfRow | null
  onClose: () => void
  onSend: () => void
}

/** One kind of gift that a person has received. */
export function GiftDetailSheet({ row, onClose, onSend }: GiftDetailSheetProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  // Keeps the content while the sheet closes.
  const [shown, setShown] = useState(row)
  if (row && row !== shown) setShown(row)
  return (
    <Sheet open={!!row} onClose={onClose} title={shown ? pick(shown.gift.name) : undefined}>
      {shown && (
        <div className="flex flex-col items-center gap-3">
          <GiftTile gift={shown.gift} size={104} radius={28} eager />
          <Badge tone="gold">{pick(GIFT_TIERS[shown.gift.tier].name)}</Badge>
          {shown.n > 1 && <p className="small text-ink-muted">{t('profile.gifts.count', { n: num(shown.n) })}</p>}
          <Button variant="primary" size="lg" block className="mt-2" onClick={onSend}>
            {t('profile.gifts.send')}
          </Button>
        </div>
      )}
    </Sheet>
  )
}
