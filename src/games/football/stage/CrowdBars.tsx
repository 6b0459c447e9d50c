/** Heights of the four bars, as fractions of the picture's height. */
const CROWD_BARS: Record<string, readonly number[]> = {
  home: [1, 0.3, 1, 0.3],
  big: [1, 0, 0.55, 0],
  clap: [0.25, 1, 0.25, 1],
  horns: [1, 0, 0.7, 0],
}

interface CrowdBarsProps {
  id: string
  size?: number
  playing?: boolean
}

/** A crowd's rhythm as a bar chart. */
export function CrowdBars({ id, size = 64, playing = false }: CrowdBarsProps) {
  const bars = Object.hasOwn(CROWD_BARS, id) ? CROWD_BARS[id]! : CROWD_BARS.home!
  return (
    <span aria-hidden className="flex flex-none items-end justify-center gap-[3px]" style={{ width: 1.1 * size, height: size }}>
      {bars.map((bar, place) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: their order never changes
          key={place}
          className={`w-[18%] rounded-full transition-[height,background-color] duration-200 ${
            bar === 0 ? 'bg-ink-faint opacity-30' : playing ? 'bg-brand' : 'bg-ink'
          }`}
          style={{ height: `${Math.max(9, 100 * bar)}%` }}
        />
      ))}
    </span>
  )
}
