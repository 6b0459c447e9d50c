import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { useHasSession } from '#/core/session/tokens'
import { GiftTile } from '#/rewards/gifts/GiftTile'
import { giftById, meltValue } from '#/rewards/gifts/gifts'
import { type GiftRecord, useGiftsStore } from '#/rewards/gifts/giftsStore'
import { Avatar } from '#/ui/identity/Avatar'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { GiftThanksActions } from './GiftThanksActions'

interface GiftDetailSheetProps {
  rec: GiftRecord | null
  side: 'got' | 'sent'
  onClose: () => void
}

/** A received or sent gift: its sender or recipient, and the available actions. */
export function GiftDetailSheet({ rec, side, onClose }: GiftDetailSheetProps) {
  const t = useT()
  const pick = usePick()
  const isOnline = useHasSession()
  // Keeps the content while the sheet closes.
  const [shown, setShown] = useState(rec)
  if (rec && rec !== shown) setShown(rec)
  const gift = giftById(shown?.gift)
  if (!shown || !gift) return null
  const { key, who, whoName, whoPhoto, whoFallback } = shown
  const name = pick(gift.name)
  return (
    <Sheet open={!!rec} onClose={onClose} title={name}>
      <div className="flex flex-col items-center gap-4">
        <GiftTile gift={gift} size={132} radius={34} eager />
        {whoName && (
          <p className="body flex items-center gap-2">
            <Avatar src={whoPhoto} fallback={whoFallback} size={24} />
            {t(side === 'got' ? 'gift.from' : 'gift.to', { name: whoName })}
          </p>
        )}
        {!whoName && who === 'chest' && <p className="body text-ink-muted">{t('gift.from.chest')}</p>}
        {side === 'got' && whoName && Number(who) > 0 && (
          <GiftThanksActions
            key={key}
            userId={Number(who)}
            giftKey={key}
            giftName={name}
            senderName={whoName}
            senderPhoto={whoPhoto}
            onLeave={onClose}
          />
        )}
        {side === 'got' && !isOnline && <Melt key={key} rec={shown} coins={meltValue(gift)} onDone={onClose} />}
      </div>
    </Sheet>
  )
}

/** Only for gifts that are stored on this device. */
function Melt({ rec, coins, onDone }: { rec: GiftRecord; coins: number; onDone: () => void }) {
  const t = useT()
  const num = useNum()
  const [sure, setSure] = useState(false)
  if (!sure) return <Button onClick={() => setSure(true)}>{t('gift.melt', { n: num(coins) })}</Button>
  return (
    <div data-fresh className="flex flex-col gap-3">
      <p className="small text-ink-muted">{t('gift.melt.sure')}</p>
      <div className="grid grid-cols-2 gap-2">
        <Button
          variant="danger"
          onClick={() => {
            useGiftsStore.getState().melt(rec.key)
            haptic('success')
            onDone()
          }}
        >
          {t('gift.melt.do')}
        </Button>
        <Button onClick={() => setSure(false)}>{t('common.cancel')}</Button>
      </div>
    </div>
  )
}
