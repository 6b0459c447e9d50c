/*
 * Draws a gift card whose foil is scratched off, and shrinks the card once the gift is opened. The
 * parent owns the opened state: the foil reports through onReveal, and the card only reacts when
 * the prop changes. The gift's picture is also loaded into a separate image, because the foil is
 * engraved with it on a canvas context.
 */
import { useEffect, useState } from 'react'
import type { GiftDef } from '#/core/rules/giftTiers'
import { clamp } from '#/lib/clamp'
import { motion } from '#/ui/kit/animation/motion'
import { EASE_KV } from '#/ui/kit/animation/transitions'
import { cn } from '#/ui/kit/cn'
import { engraveFoilImage } from './foil'
import { GiftArt } from './GiftArt'
import { giftArtUrl } from './gifts'
import { ScratchFoil } from './ScratchFoil'
import { GIFT_TIER_BG } from './tierLooks'

const GIFT_CARD_MIN = 200
const GIFT_CARD_INSET = 0.07
/**
 * Leaves 72 px beside the card, within 200 to 300 px. A window of 360 px gives 288, one of 390 px
 * is capped at 300.
 */
export const giftCardSize = (width = typeof window === 'undefined' ? 360 : window.innerWidth): number =>
  clamp(width - 72, GIFT_CARD_MIN, 300)

interface GiftScratchCardProps {
  gift: GiftDef
  opened: boolean
  lite: boolean
  onReveal: () => void
  label: string
}

/** A gift below a foil that the user scratches off. */
export function GiftScratchCard({ gift, opened, lite, onReveal, label }: GiftScratchCardProps) {
  // Measured once, so that resizing the window doesn't change the card and its foil halfway
  // through scratching.
  const [side] = useState(() => giftCardSize())
  const [art, setArt] = useState<HTMLImageElement | null>(null)
  useEffect(() => {
    const image = new Image()
    image.onload = () => setArt(image)
    image.src = giftArtUrl(gift.id) ?? ''
    return () => {
      // A picture that arrives after the gift has changed or the card is gone must not set the
      // state.
      image.onload = null
    }
  }, [gift.id])
  // With a side of 288, the inset is 20 and the foil 248 px.
  const inset = Math.round(side * GIFT_CARD_INSET)
  const foil = side - 2 * inset
  // The outer box takes up the layout space, while the inner card keeps its size and is only
  // scaled from its top left corner, here by 200 / 288. Both use the same transition, so they stay
  // aligned and the foil needn't be redrawn.
  const box = opened ? GIFT_CARD_MIN : side
  const transition = { duration: lite ? 0 : 0.36, ease: EASE_KV }
  return (
    <motion.div dir="ltr" className="relative" initial={false} animate={{ width: box, height: box }} transition={transition}>
      <motion.div
        className={cn('absolute top-0 left-0 grid place-items-center', !opened && !lite && 'gift-wiggles')}
        style={{ width: side, height: side, borderRadius: side * 0.18, background: GIFT_TIER_BG[gift.tier], transformOrigin: '0 0' }}
        initial={false}
        animate={{ scale: box / side }}
        transition={transition}
      >
        <GiftArt gift={gift} size={Math.round(side * 0.74)} eager />
        <ScratchFoil
          width={foil}
          height={foil}
          radius={Math.round(side * 0.13)}
          style={{ left: inset, top: inset }}
          engraveKey={art ? gift.id : ''}
          engrave={(context, width, height, colors, ratio) =>
            art && engraveFoilImage(context, colors, art, width / 2, height / 2, width * 0.72, ratio)
          }
          revealed={opened}
          onReveal={onReveal}
          lite={lite}
          label={label}
        />
      </motion.div>
    </motion.div>
  )
}
