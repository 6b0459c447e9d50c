/*
 * Lists what a chest contained as a column of tiles. The guaranteed `floor` comes first as plain
 * tiles, then the gift and the drawn prize as `lead` tiles, and last a line of text if the opening
 * was `pitied`. The component keeps no state: everything follows from `opening`, and only the
 * coupon tile can react to a press, through `onCode`.
 */
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { CrownArt } from '../CrownArt'
import { GiftArt } from '../gifts/GiftArt'
import { giftById, meltValue } from '../gifts/gifts'
import { GIFT_TIER_BG } from '../gifts/tierLooks'
import { RewardIcon } from '../RewardChip'
import type { ChestOpening } from './chests'
import { PrizeTile } from './PrizeTile'
import { couponOff } from './prizeText'
import { WheelPrizeArt } from './WheelPrizeArt'

interface ChestPrizeTilesProps {
  /**
   * `floor` and `prize` are shown separately and not added up. With 50 coins in the floor and a
   * prize of 20 coins, there are two coin tiles, of which only the second is a `lead` tile.
   */
  opening: ChestOpening
  /** Shows the coupon from the chest. */
  onCode?: () => void
}

/** The contents of a chest. Coins and gems can fly from here (`flyRewards`). */
export function ChestPrizeTiles({ opening: { floor, prize, giftId, pitied }, onCode }: ChestPrizeTilesProps) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  // Looked up on its own, independent of `prize.kind`, so a gift can appear beside a prize. If the
  // lookup finds nothing, the tile is left out.
  const gift = giftById(giftId)
  // The branches on `prize.kind` exclude each other, so at most one prize tile appears; a new kind
  // needs its own branch, or it shows nothing. Without `onCode`, the coupon tile gets neither the
  // hint nor a press handler.
  return (
    <div className="flex flex-col gap-2">
      {floor.coins > 0 && <PrizeTile icon={<RewardIcon kind="coin" size={28} />} title={t('wheel.prize.coin', { n: num(floor.coins) })} />}
      {floor.gems > 0 && <PrizeTile icon={<RewardIcon kind="gem" size={28} />} title={t('wheel.prize.gem', { n: num(floor.gems) })} />}
      {gift && (
        <PrizeTile
          lead
          icon={<GiftArt gift={gift} size={36} eager />}
          plate={GIFT_TIER_BG[gift.tier]}
          title={pick(gift.name)}
          note={t('chest.gift.note', { n: num(meltValue(gift)) })}
        />
      )}
      {(prize.kind === 'coin' || prize.kind === 'gem') && (
        <PrizeTile
          lead
          icon={<RewardIcon kind={prize.kind} size={28} />}
          title={t(`wheel.prize.${prize.kind}`, { n: num(prize.amount) })}
        />
      )}
      {prize.kind === 'goldDays' && (
        <PrizeTile
          lead
          icon={<CrownArt size={34} />}
          plate="var(--kv-gold-soft)"
          title={t('chest.gold', { n: num(prize.amount) })}
          note={t('chest.gold.note')}
        />
      )}
      {prize.kind === 'promo' && (
        <PrizeTile
          lead
          icon={<WheelPrizeArt art="promo" size={44} />}
          plate="var(--kv-gold-soft)"
          title={t('wheel.prize.promo', { n: num(couponOff(prize.ref)) })}
          note={onCode && t('coupon.see')}
          onPress={onCode}
        />
      )}
      {prize.kind === 'other' && <PrizeTile lead icon={<WheelPrizeArt art="other" size={44} />} title={t('wheel.prize.other')} />}
      {pitied && <p className="tiny text-center text-ink-muted">{t('chest.pity')}</p>}
    </div>
  )
}
