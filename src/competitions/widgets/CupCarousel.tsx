import { useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import type { Cup } from '../cups/cup'
import { CupSlide } from './CupSlide'

interface CupCarouselProps {
  cups: readonly Cup[]
  now: number
  onOpen: (cup: Cup) => void
  /** Starts the user's next match in a cup that they have entered. */
  onPlay: (cup: Cup) => void
}

/** Index of the visible slide. In right-to-left layouts, scrollLeft is negative. */
const slideAt = ({ scrollLeft, scrollWidth, clientWidth }: Element, count: number) =>
  Math.round((Math.abs(scrollLeft) / Math.max(1, scrollWidth - clientWidth)) * (count - 1))

export function CupCarousel({ cups, now, onOpen, onPlay }: CupCarouselProps) {
  const t = useT()
  const [shown, setShown] = useState(0)
  const first = cups[0]?.id
  const [began, setBegan] = useState(first)
  if (began !== first) {
    setBegan(first)
    setShown(0)
  }
  if (!cups.length) return null
  return (
    <div>
      <Scroller
        // Starts again when another cup comes first. Otherwise the browser would follow the previous one to its new place in the list.
        key={first}
        role="region"
        aria-label={t('tour.cups')}
        fade={false}
        className="-mx-4 -mb-4 flex snap-x snap-mandatory gap-3 px-4 pb-6"
        onScroll={({ currentTarget }) => setShown(slideAt(currentTarget, cups.length))}
      >
        {cups.map((cup, index) => (
          <CupSlide key={cup.id} cup={cup} now={now} index={index} total={cups.length} onOpen={onOpen} onPlay={onPlay} />
        ))}
      </Scroller>
      {cups.length > 1 && (
        <div aria-hidden="true" className="flex justify-center gap-1.5 pt-3">
          {cups.map(({ id }, k) => (
            <i
              key={id}
              data-on={k === shown || undefined}
              className={cn('h-1.5 rounded-full transition-[width] duration-200', k === shown ? 'w-4 bg-brand' : 'w-1.5 bg-line-strong')}
            />
          ))}
        </div>
      )}
    </div>
  )
}
