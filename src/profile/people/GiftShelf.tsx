import { useState } from 'react'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { isSampleId, sampleNumber } from '#/core/net/request/sampleIds'
import { GiftTile } from '#/rewards/gifts/GiftTile'
import { loadUserGifts, useUserGiftsStore } from '#/rewards/gifts/giftCalls'
import { GIFTS, giftById } from '#/rewards/gifts/gifts'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { Count } from '#/ui/kit/text/Count'
import { GiftDetailSheet } from './GiftDetailSheet'
import { type GiftShelfRow, sampleGiftShelf } from './sampleGiftShelf'

/** The gifts that a person has received. `onSend`: the user wants to send them one, too. */
export function GiftShelf({ userId, onSend }: { userId: number; onSend: () => void }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const gifts = useGiftShelf(userId)
  const [open, setOpen] = useState<GiftShelfRow | null>(null)
  if (!gifts.length) return null
  return (
    <Card className="p-4">
      <h2 className="h3">{t('profile.gifts')}</h2>
      <p className="small mb-3 text-ink-muted">{t('profile.gifts.sub')}</p>
      <div className="flex flex-wrap gap-2.5">
        {gifts.map((row) => (
          <PlainButton
            key={row.gift.id}
            aria-label={`${pick(row.gift.name)} · ${t('profile.gifts.count', { n: num(row.n) })}`}
            className="relative transition duration-150 ease-kv active:scale-94"
            feel="select"
            onClick={() => setOpen(row)}
          >
            <GiftTile gift={row.gift} size={60} />
            {row.n > 1 && <Count value={row.n} tone="neutral" className="-end-1 -top-1 absolute ring-2 ring-surface" />}
          </PlainButton>
        ))}
      </div>
      <GiftDetailSheet
        row={open}
        onClose={() => setOpen(null)}
        onSend={() => {
          setOpen(null)
          onSend()
        }}
      />
    </Card>
  )
}

/** A person's received gifts, without those that this version of the app doesn't know. */
function useGiftShelf(userId: number): GiftShelfRow[] {
  useLoad(() => loadUserGifts(userId, true), [userId])
  const shelf = useUserGiftsStore(({ byUser }) => byUser[userId]?.shelf) ?? []
  if (isSampleId(userId)) return sampleGiftShelf(sampleNumber(userId), GIFTS)
  return shelf.flatMap(({ ref, n }) => {
    const gift = giftById(ref)
    return gift ? [{ gift, n }] : []
  })
}
