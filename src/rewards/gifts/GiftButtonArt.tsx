/*
 * Shows the suggested gift as a small picture and swaps it without a gap when the suggestion
 * changes. The picture that last reported itself visible is kept in state, while a new one is
 * mounted in the same grid cell with zero opacity. Once GiftArt calls back for the new one, it
 * becomes the shown picture and the old one is unmounted.
 */
import { Gift, Heart } from 'lucide-react'
import { useState } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import type { GiftDef } from '#/core/rules/giftTiers'
import { motion } from '#/ui/kit/animation/motion'
import { T } from '#/ui/kit/animation/transitions'
import { GiftArt } from './GiftArt'
import type { GiftSuggestion } from './useGiftSuggestions'

/**
 * The pose in which a picture waits until it is there. Lite mode skips it.
 */
const SMALL = { scale: 0.6, rotate: -8 }

/** The gift suggestion on a person's gift button. It changes from time to time. */
export function GiftButtonArt({ now: { gift, wish } }: { now: GiftSuggestion }) {
  const lite = usePerfMode() === 'lite'
  // Null until the first picture is ready, and the icon fills the place until then. If the
  // suggestion goes from A to B to C before B has loaded, A stays and B is dropped.
  const [shown, setShown] = useState<GiftDef | null>(null)
  // The previous picture stays until the new one has loaded.
  const pictures = shown && shown.id !== gift.id ? [shown, gift] : [gift]
  return (
    <span className="relative grid size-7.5 place-items-center *:[grid-area:1/1]">
      {!shown && <Gift size={22} aria-hidden="true" />}
      {pictures.map((pictured) => {
        const isThere = pictured.id === shown?.id
        return (
          <motion.span
            key={pictured.id}
            style={{ opacity: isThere ? 1 : 0 }}
            initial={lite ? false : SMALL}
            animate={lite || isThere ? { scale: 1, rotate: 0 } : SMALL}
            transition={T.enter}
          >
            <GiftArt gift={pictured} size={30} eager className="transition-none!" onShown={() => setShown(pictured)} />
          </motion.span>
        )
      })}
      {wish && <WishMark className="-end-1 -top-1 absolute" />}
    </span>
  )
}

/** Marks a gift that is on the person's wish list. */
export const WishMark = ({ className = '' }: { className?: string }) => (
  <span className={`grid size-4 place-items-center rounded-full bg-gold-fill text-on-gold ring-2 ring-ground ${className}`}>
    <Heart size={9} strokeWidth={3} fill="currentColor" aria-hidden="true" />
  </span>
)
