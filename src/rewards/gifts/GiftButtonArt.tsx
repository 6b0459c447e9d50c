import { Gift, Heart } from 'lucide-react'
import { useState } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { T } from '#/ui/kit/motion'
import { motion } from '#/ui/kit/moving/motion'
import { GiftArt } from './GiftArt'
import type { GiftSuggestion } from './useGiftSuggestions'

/** The gift on somebody's gift button, which changes by itself. */
export function GiftButtonArt({ now: { gift, wish } }: { now: GiftSuggestion }) {
  const lite = usePerfMode() === 'lite'
  const [shown, setShown] = useState(false)
  return (
    <span className="relative grid size-7.5 place-items-center">
      {/* Until the first one has come. */}
      {!shown && <Gift size={22} aria-hidden="true" className="absolute" />}
      <motion.span
        key={gift.id}
        initial={lite ? false : { opacity: 0, scale: 0.6, rotate: -8 }}
        animate={{ opacity: 1, scale: 1, rotate: 0 }}
        transition={T.enter}
      >
        <GiftArt gift={gift} size={30} eager onShown={() => setShown(true)} />
      </motion.span>
      {wish && <WishMark className="-end-1 -top-1 absolute" />}
    </span>
  )
}

/** Says that somebody wishes for it. */
export const WishMark = ({ className = '' }: { className?: string }) => (
  <span className={`grid size-4 place-items-center rounded-full bg-gold-fill text-on-gold ring-2 ring-ground ${className}`}>
    <Heart size={9} strokeWidth={3} fill="currentColor" aria-hidden="true" />
  </span>
)
