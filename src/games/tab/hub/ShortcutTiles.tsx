import { Gift } from 'lucide-react'
import { type CSSProperties, useEffect, useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import type { HUB_TILES } from '#/games/platform/gameCatalogue'
import { ToyArt } from '#/rewards/ToyArt'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Count } from '#/ui/kit/text/Count'
import { Ticker } from './Ticker'

export type TileId = (typeof HUB_TILES)[number]

interface TileLine {
  text: string
  /** The person that the line is about. */
  personId?: number
}

export interface Tile {
  id: TileId
  /** How many things are waiting there. */
  badge: number
  /** The user's rank this week; null without one. */
  rank?: number | null
  /** Whether this rank wins a prize. */
  paid?: boolean
  news: readonly TileLine[]
}

const LOOKS: Record<TileId, { title: TextKey; toy: string; color: string }> = {
  shop: { title: 'game.shop', toy: '/toys/shop.webp', color: '#ff5f86' },
  missions: { title: 'game.missions', toy: '/toys/target.webp', color: '#7a55f2' },
  wheel: { title: 'wheel.title', toy: '/toys/wheel.webp', color: '#ffb92e' },
  ranking: { title: 'game.ranking', toy: '/toys/trophy.webp', color: '#2fc3a0' },
}

const TURN_AFTER_MS = 650

interface ShortcutTilesProps {
  tiles: readonly Tile[]
  /** Whether the page is visible. */
  live: boolean
  onOpen: (tile: TileId, personId?: number) => unknown
}

/** The tiles that lead from the hub to everything but the games. Each shows its news one after the other. */
export function ShortcutTiles({ tiles, live, onOpen }: ShortcutTilesProps) {
  const [turned, setTurned] = useState(false)
  const turns = live && !turned && tiles.some(({ rank }) => rank != null)
  useEffect(() => {
    if (!turns) return
    const timer = setTimeout(() => setTurned(true), TURN_AFTER_MS)
    return () => clearTimeout(timer)
  }, [turns])
  return (
    // With large text, there are two tiles in a row instead of four. The factor of 99 rules out any width in between.
    <nav className="relative mt-4 grid grid-cols-[repeat(auto-fit,minmax(clamp(25%-7px,(10.4lh+24px-100%)*99,50%-4px),1fr))] gap-x-2 gap-y-7">
      {tiles.map((tile, k) => (
        <ShortcutTile key={tile.id} tile={tile} live={live} turned={turned} delay={k * 900} onOpen={onOpen} />
      ))}
    </nav>
  )
}

interface ShortcutTileProps extends Pick<ShortcutTilesProps, 'live' | 'onOpen'> {
  tile: Tile
  turned: boolean
  delay: number
}

function ShortcutTile({ tile: { id, badge, rank = null, paid, news }, live, turned, delay, onOpen }: ShortcutTileProps) {
  const t = useT()
  const { title, toy, color } = LOOKS[id]
  const name = t(title)
  const [line, setLine] = useState(name)
  return (
    <PlainButton
      aria-label={[name, ...news.map(({ text }) => text)].join(' — ')}
      className="hub-tile"
      style={{ '--tile': color } as CSSProperties}
      feel="select"
      onClick={() => onOpen(id, news.find(({ text }) => text === line)?.personId)}
    >
      <span className="hub-toy">
        <span className={cn('hub-turn', turned && rank !== null && 'is-turned')}>
          <ToyArt src={toy} size={58} fallback={<span />} eager />
          {rank !== null && <RankPlate rank={rank} />}
        </span>
      </span>
      {rank !== null && (
        <span
          className={cn(
            '-top-1.5 -end-1 absolute z-1 grid size-5 place-items-center rounded-full ring-2 ring-bg',
            paid ? 'bg-live text-surface' : 'bg-surface-3 text-ink-muted',
          )}
        >
          <Gift size={12} strokeWidth={2.5} />
        </span>
      )}
      <Count value={badge} className="top-[calc(6px-0.67lh)] -end-1 absolute z-1 ring-2 ring-bg" />
      <span className="tiny w-full text-center font-bold">
        <Ticker
          lines={news.length ? news.flatMap(({ text }) => [name, text]) : [name]}
          live={live}
          interval={4200}
          delay={delay}
          onLine={setLine}
        />
      </span>
    </PlainButton>
  )
}

function RankPlate({ rank }: { rank: number }) {
  const num = useNum()
  const text = num(rank)
  return (
    <span className="is-back">
      <span className="hub-plate" style={{ fontSize: text.length > 3 ? 15 : 21 }}>
        {text}
      </span>
    </span>
  )
}
