import { useEffect, useRef, useState } from 'react'
import { usePerfMode } from '#/core/device/perfMode'
import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Skeleton } from '#/ui/kit/screens/Skeleton'
import { type Gif, splitGifColumns } from './gifs'

/** How many gifs play at once. */
const GIF_PLAY_LIMIT = { full: 8, lite: 4 }
const GATHER_MS = 90
const NEAR = '120px 0px'

/** Ids of the gifs that may play: the first visible ones, in the order in which they came into view. */
function usePlaying(gifs: readonly Gif[]) {
  const limit = GIF_PLAY_LIMIT[usePerfMode()]
  const grid = useRef<HTMLDivElement>(null)
  const [playing, setPlaying] = useState<readonly string[]>([])
  // biome-ignore lint/correctness/useExhaustiveDependencies: new GIFs have new elements
  useEffect(() => {
    const inSight = new Set<string>()
    let timer: ReturnType<typeof setTimeout> | undefined
    const observer = new IntersectionObserver(
      (entries) => {
        for (const { target, isIntersecting } of entries) {
          const { gif = '' } = (target as HTMLElement).dataset
          if (isIntersecting) inSight.add(gif)
          else inSight.delete(gif)
        }
        if (timer) return
        timer = setTimeout(() => {
          timer = undefined
          const next = [...inSight].slice(0, limit)
          setPlaying((now) => (now.join() === next.join() ? now : next))
        }, GATHER_MS)
      },
      { rootMargin: NEAR },
    )
    for (const tile of grid.current!.querySelectorAll('[data-gif]')) observer.observe(tile)
    return () => {
      observer.disconnect()
      clearTimeout(timer)
    }
  }, [gifs, limit])
  return { grid, playing }
}

/** Gifs in two columns, each with its own shape. Only a few of them play. */
export function GifGrid({ gifs, onPick }: { gifs: readonly Gif[]; onPick: (gif: Gif) => void }) {
  const { grid, playing } = usePlaying(gifs)
  return (
    <div ref={grid} className="grid grid-cols-2 items-start gap-2">
      {splitGifColumns(gifs).map((column, k) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: there are always two
        <div key={k} className="flex flex-col gap-2">
          {column.map((gif) => (
            <GifTile key={gif.id} gif={gif} plays={playing.includes(String(gif.id))} onPick={onPick} />
          ))}
        </div>
      ))}
    </div>
  )
}

const PICTURE = { draggable: false, decoding: 'async', loading: 'lazy', className: 'absolute inset-0 size-full object-cover' } as const

function GifTile({ gif, plays, onPick }: { gif: Gif; plays: boolean; onPick: (gif: Gif) => void }) {
  const t = useT()
  const [came, setCame] = useState(false)
  const { id, url, preview, still, w, h } = gif
  return (
    <PlainButton
      data-gif={id}
      aria-label={t('explore.comment.gif')}
      className="relative w-full overflow-hidden rounded-2xl bg-surface-2 transition-transform active:scale-97"
      style={{ aspectRatio: w > 0 && h > 0 ? `${w} / ${h}` : 1 }}
      onClick={() => onPick(gif)}
    >
      {!(plays && came) && <img {...PICTURE} src={still ?? preview ?? url} alt="" />}
      {plays && <img {...PICTURE} src={preview ?? url} alt="" onLoad={() => setCame(true)} />}
    </PlainButton>
  )
}

/** Shapes of eight placeholder gifs, as height divided by width. */
const SHAPES = [
  [1, 0.78, 0.56, 1.1],
  [0.62, 1.25, 0.9, 0.7],
]

export const GifSkeleton = () => (
  <div className="grid grid-cols-2 items-start gap-2">
    {SHAPES.map((column) => (
      <div key={column[0]} className="flex flex-col gap-2">
        {column.map((height) => (
          <Skeleton key={height} className="w-full rounded-2xl" style={{ aspectRatio: 1 / height }} />
        ))}
      </div>
    ))}
  </div>
)
