import type { GiftDef } from '#/core/rules/giftTiers'
import { GiftArt } from './GiftArt'
import { GIFT_TIER_BG } from './tierLooks'

interface GiftTileProps {
  gift: GiftDef
  /** Width and height, in px. */
  size?: number
  eager?: boolean
  /** Corner radius, in px. */
  radius?: number
}

/** A gift on the background of its tier. */
export function GiftTile({ gift, size = 56, eager, radius = 18 }: GiftTileProps) {
  return (
    <span
      className="grid shrink-0 place-items-center"
      style={{ width: size, height: size, borderRadius: radius, background: GIFT_TIER_BG[gift.tier] }}
    >
      <GiftArt gift={gift} size={Math.round(size * 0.76)} eager={eager} />
    </span>
  )
}
