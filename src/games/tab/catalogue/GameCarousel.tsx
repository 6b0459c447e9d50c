import { type UIEvent, useState } from 'react'
import type { GameEntry } from '#/games/platform/gameCatalogue'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { HeroGameCard } from './HeroGameCard'

interface GameCarouselProps {
  games: readonly GameEntry[]
  onOpen: (game: GameEntry['id']) => void
  onPlay: (game: GameEntry['id']) => void
}

/** The posters of a few games, to swipe through. */
export function GameCarousel({ games, onOpen, onPlay }: GameCarouselProps) {
  const [page, setPage] = useState(0)
  // In right-to-left layouts the offsets are negative.
  const updatePage = ({ currentTarget: { scrollLeft, scrollWidth } }: UIEvent<HTMLElement>) =>
    setPage(Math.round(Math.abs(scrollLeft) / Math.max(1, scrollWidth / Math.max(1, games.length))))
  return (
    <section>
      <Scroller fade={false} className="-mx-4 scrollbar-none flex snap-x snap-mandatory gap-3 px-4" onScroll={updatePage}>
        {games.map((entry) => (
          <HeroGameCard key={entry.id} entry={entry} onOpen={() => onOpen(entry.id)} onPlay={() => onPlay(entry.id)} />
        ))}
      </Scroller>
      {games.length > 1 && (
        <div aria-hidden="true" className="mt-3 flex justify-center gap-1.5">
          {games.map(({ id }, k) => (
            <i
              key={id}
              data-here={k === page || undefined}
              className="h-1.5 w-1.5 rounded-full bg-line-strong transition-[width,background-color] duration-200 data-here:w-5 data-here:bg-brand"
            />
          ))}
        </div>
      )}
    </section>
  )
}
