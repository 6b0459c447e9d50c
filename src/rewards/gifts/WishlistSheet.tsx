import { Plus } from 'lucide-react'
import { useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { GIFT_TIER_IDS, GIFT_TIERS } from '#/core/rules/giftTiers'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { GiftCell, GiftSheetSection } from './GiftCell'
import { GiftPriceChip } from './GiftPriceChip'
import { GiftTile } from './GiftTile'
import { loadMyWishes, MAX_WISHES, saveWishes } from './giftCalls'
import { GIFTS, giftById } from './gifts'
import { useGiftsStore } from './giftsStore'

/** Shows the first wishes and opens the wish list. */
export function WishlistCard({ wishes, onWish }: { wishes: readonly string[]; onWish: () => void }) {
  const t = useT()
  const num = useNum()
  return (
    <PlainButton
      className="grid w-full grid-cols-[1fr_auto] items-center gap-x-3 gap-y-2 rounded-card bg-surface p-4 text-start shadow-elev-1 transition-transform duration-150 active:scale-[0.98]"
      onClick={onWish}
    >
      <span className="h3">{t('gift.wishes.mine')}</span>
      <span className="tiny whitespace-nowrap text-end text-ink-muted">
        {t('gift.wishes.count', { a: num(wishes.length), b: num(MAX_WISHES) })}
      </span>
      <span className="tiny text-ink-muted">{t('gift.wishes.hint')}</span>
      <span className="flex gap-1.5">
        {[0, 1, 2].map((slot) => {
          const gift = giftById(wishes[slot])
          if (gift) return <GiftTile key={slot} gift={gift} size={44} radius={14} />
          return (
            <span
              key={slot}
              className="grid size-11 place-items-center rounded-field border border-line-strong border-dashed text-ink-faint"
            >
              <Plus size={16} aria-hidden="true" />
            </span>
          )
        })}
      </span>
    </PlainButton>
  )
}

/** Whether each changed gift is now on the list, by gift id. */
type Changes = Readonly<Record<string, boolean>>

const applyChanges = (wishes: readonly string[], changes: Changes): string[] => [
  ...wishes.filter((id) => changes[id] !== false),
  ...Object.keys(changes).filter((id) => changes[id] && !wishes.includes(id)),
]

/** Lets the user choose gifts that they wish for. The list may still be loading. */
export function WishlistSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const wishes = useGiftsStore((gifts) => gifts.wishes)
  const [changes, setChanges] = useState<Changes>({})
  const chosen = applyChanges(wishes, changes)
  const [saving, setSaving] = useState(false)
  useEffect(() => {
    if (open) setChanges({})
  }, [open])

  function toggleWish(id: string, on: boolean): void {
    // The response refers to the wishes that are being saved.
    if (saving) return
    const isFull = !on && chosen.length >= MAX_WISHES
    haptic(isFull ? 'warning' : 'select')
    if (!isFull) setChanges({ ...changes, [id]: !on })
  }

  async function saveChanges(): Promise<void> {
    setSaving(true)
    const isKnown = await loadMyWishes()
    const list = applyChanges(useGiftsStore.getState().wishes, changes)
    const saved = isKnown && list.length <= MAX_WISHES && (await saveWishes(list))
    setSaving(false)
    haptic(saved ? 'success' : 'warning')
    if (saved) onClose()
    else pushAlert({ id: 'wishes', title: t('gift.wishes.failed'), tone: 'warning' })
  }

  return (
    <Sheet
      open={open}
      onClose={() => saving || onClose()}
      tall
      title={t('gift.wishes.mine')}
      footer={
        <Button block size="lg" variant="primary" disabled={chosen.length > MAX_WISHES} loading={saving} onClick={saveChanges}>
          {t('gift.wishes.save', { a: num(chosen.length), b: num(MAX_WISHES) })}
        </Button>
      }
    >
      <p className="small mb-4 text-ink-muted">{t('gift.wishes.explain')}</p>
      {GIFT_TIER_IDS.map((tier) => (
        <GiftSheetSection key={tier} title={pick(GIFT_TIERS[tier].name)} sub={<GiftPriceChip tier={tier} />}>
          {GIFTS.filter((gift) => gift.tier === tier).map((gift) => {
            const on = chosen.includes(gift.id)
            return <GiftCell key={gift.id} gift={gift} on={on} wish={on} onTap={() => toggleWish(gift.id, on)} />
          })}
        </GiftSheetSection>
      ))}
    </Sheet>
  )
}
