/*
 * Draws the prize wheel and turns it to a socket that the caller has already chosen. The parent
 * calls `spin` through the ref; it animates the disc directly in the DOM, while chained timers
 * play the ticks and swing the needle. React state holds only `rest`, the final angle, from which
 * pictures and texts get their upright position. `angle` remembers where the last finished spin
 * ended, and `turn` lets a new spin or an unmount stop the running one.
 */
import { type CSSProperties, type Ref, useEffect, useId, useImperativeHandle, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { prefersReducedMotion } from '#/core/device/mediaQueries'
import { useLocale } from '#/core/i18n/hooks'
import { DIR } from '#/core/i18n/locale'
import { playSfx } from '#/core/sound/sfx'
import { PRIZE_ART, socketArt, usePrizeLabel } from './prizeText'
import { needleSwing, normalizeAngle, polarPoint, tickTimes, turnTo, WHEEL_EASING, WHEEL_SPIN } from './turn'
import { SOCKET_ANGLE, type Socket, stakeTone, useWheelTables, type WheelPaint } from './wheelTables'
import './FortuneWheel.css'

export interface WheelHandle {
  /** Spins the wheel. Resolves when it has stopped with this socket at the needle. */
  spin: (socket: number) => Promise<void>
}

interface FortuneWheelProps {
  /**
   * Changes labels, pictures and the colour tone, but not the order of the sockets.
   */
  ref: Ref<WheelHandle>
  /** The stake, which determines the shown prizes. */
  level: number
  /**
   * Leaves out the glow and uses the `lite` values for turns and duration.
   */
  lite: boolean
  /**
   * Only sets an attribute for the stylesheet. The motion itself starts with `spin`.
   */
  spinning: boolean
  /**
   * Silences the ticks, but not their haptics.
   */
  muted: boolean
}

/** After this time the wheel is blurred by its speed, so the user doesn't notice when the prizes are rotated for their final position. */
const BLUR_MS = 260

/** The wheel of prizes. It doesn't handle the price or the payment of a spin. Its face is a single layer that is only moved. */
export function FortuneWheel({ ref, level, lite, spinning, muted }: FortuneWheelProps) {
  const face = useRef<HTMLDivElement>(null)
  const needle = useRef<HTMLImageElement>(null)
  // In degrees, and written only when a spin finishes. After a stopped spin it is therefore still
  // the angle from before.
  const angle = useRef(0)
  // Null while no animated spin is running.
  const turn = useRef<{ stop: () => void } | null>(null)
  // A ref, so that the timers of a running spin see a change at once and the handle needn't be
  // rebuilt.
  const isMuted = useRef(muted)
  /** The angle at which the disc rests or will rest. Pictures and texts are upright there. */
  const [rest, setRest] = useState(0)
  const tables = useWheelTables()

  useEffect(() => {
    isMuted.current = muted
  }, [muted])
  // Otherwise the ticks would go on after the wheel has left the screen.
  useEffect(() => () => turn.current?.stop(), [])

  useImperativeHandle(ref, () => {
    function playTick(): void {
      haptic('detent')
      if (!isMuted.current) playSfx('wheel-tick')
    }
    // `gap` is the time since the previous tick in ms. A swing that is still running is cancelled
    // first, so that swings don't overlap when ticks come quickly.
    function swingNeedle(gap: number): void {
      const { keyframes, duration } = needleSwing(gap)
      for (const running of needle.current?.getAnimations() ?? []) running.cancel()
      needle.current?.animate(keyframes, duration)
    }
    async function spin(socket: number): Promise<void> {
      // Cancelling puts the disc back to its inline transform, which matches `angle`, the start of
      // the new spin.
      turn.current?.stop()
      const { current: disc } = face
      if (!disc) return
      const from = angle.current
      const still = prefersReducedMotion()
      const { turns, ms } = WHEEL_SPIN[lite ? 'lite' : 'full']
      // With reduced motion there are no extra turns, and the disc jumps to its place below.
      const to = turnTo(from, socket, still ? 0 : turns)
      const finishSpin = () => {
        angle.current = to
        // React doesn't overwrite this when it renders again, because the `style` in the JSX only
        // has the background.
        disc.style.transform = `rotate(${to}deg)`
        setRest(normalizeAngle(to))
      }
      if (still) {
        finishSpin()
        haptic('detent')
        return
      }

      // `forwards` holds the last frame until `finishSpin` has written the same angle into the
      // style.
      const motion = disc.animate([{ transform: `rotate(${from}deg)` }, { transform: `rotate(${to}deg)` }], {
        duration: ms,
        easing: WHEEL_EASING,
        fill: 'forwards',
      })
      const times = tickTimes(from, to, ms)
      const began = performance.now()
      let timer: ReturnType<typeof setTimeout> | undefined
      // Each tick sets the timer for the next, and the chain ends when `times` has no more
      // entries. The delay is counted from `began`, so late timers don't add up: if a tick is due
      // at 400 ms and 390 have passed, it waits 10.
      const scheduleTick = (k: number) => {
        const at = times[k]
        if (at === undefined) return
        timer = setTimeout(
          () => {
            playTick()
            swingNeedle(at - (times[k - 1] ?? 0))
            scheduleTick(k + 1)
          },
          began + at - performance.now(),
        )
      }
      scheduleTick(0)
      // Turns the prizes and texts early, while the disc is fast. The same value in `finishSpin`
      // then changes nothing visible at the stop.
      const upright = setTimeout(() => setRest(normalizeAngle(to)), BLUR_MS)
      turn.current = {
        stop: () => {
          clearTimeout(timer)
          clearTimeout(upright)
          motion.onfinish = null
          motion.cancel()
        },
      }
      // If the spin is cancelled, this promise never resolves.
      await new Promise<unknown>((resolve) => {
        motion.onfinish = resolve
      })
      // The style must have the final angle before the animation goes, as the disc would otherwise
      // fall back to where it started.
      finishSpin()
      motion.cancel()
      turn.current = null
      playTick()
    }
    return { spin }
  }, [lite])

  const label = usePrizeLabel()
  return (
    <div className="fortune" data-spinning={spinning || undefined} style={{ '--tone': stakeTone(level, tables) } as CSSProperties}>
      {!lite && <i className="fortune-glow" />}
      <i className="fortune-well" />
      <div ref={face} className="fortune-face" style={{ background: discGradient(tables.sockets) }}>
        <DiscFace sockets={tables.sockets} rest={rest} textOf={(socket) => label(socket, level)} />
        {tables.sockets.map((socket) => {
          const { src, share } = PRIZE_ART[socketArt(socket, level, tables)]
          // The picture is turned to its place, moved outwards and turned back by `place + rest`,
          // so it is upright once the disc rests. With a place of 90° and a rest of 270°, it turns
          // back by 360°, and the disc's own 270° + 90° cancel this.
          const place = socket.at * SOCKET_ANGLE
          return (
            <span
              key={socket.at}
              className="fortune-prize"
              style={{ transform: `rotate(${place}deg) translateY(-122%) rotate(${-place - rest}deg)` }}
            >
              <img src={src} alt={label(socket, level).title} draggable={false} style={{ width: `${100 * share}%` }} />
            </span>
          )
        })}
      </div>
      <i className="fortune-gloss" />
      <img src="/toys/wheel-rim.webp" alt="" draggable={false} className="fortune-rim" />
      {[0, 1].map((first) => (
        <svg key={first} viewBox="0 0 100 100" aria-hidden="true" className="fortune-bulbs">
          {BULBS.filter((_, k) => k % 2 === first).map(([x, y]) => (
            <circle key={x + 100 * y} cx={x} cy={y} r="1.5" fill="#6b3a12" />
          ))}
        </svg>
      ))}
      <img src="/toys/wheel-hub.webp" alt="" draggable={false} className="fortune-hub" />
      <img ref={needle} src="/toys/wheel-needle.webp" alt="" draggable={false} className="fortune-needle" />
    </div>
  )
}

/** Two bulbs per socket, on the rim. */
const BULBS = Array.from({ length: 16 }, (_, k) => polarPoint(k * 22.5, 45.4))

/**
 * Starts half a socket early, so that each colour is centred on its socket. With sockets of 45°,
 * the one at 1 fills 45° to 90° of the gradient, which is 22.5° to 67.5° on the disc. The stops of
 * a gradient must ascend, hence the sorting, done on a copy to leave the shared table alone.
 */
function discGradient(sockets: readonly Socket[]): string {
  const byPlace = [...sockets].sort((a, b) => a.at - b.at)
  const parts = byPlace.map(({ at, paint }) => `var(--kv-wheel-${paint}-a) ${at * SOCKET_ANGLE}deg ${(at + 1) * SOCKET_ANGLE}deg`)
  return `conic-gradient(from ${-SOCKET_ANGLE / 2}deg, ${parts.join()})`
}

/**
 * The halo contrasts with the ink: dark around light letters, and light around the dark ones on
 * gold.
 */
const LIGHT = { ink: 'var(--kv-wheel-ink-light)', halo: 'rgb(0 0 0 / 0.34)' }
const LABEL_INKS: Record<WheelPaint, typeof LIGHT> = {
  violet: LIGHT,
  blue: LIGHT,
  ember: LIGHT,
  gold: { ink: 'var(--kv-wheel-ink-dark)', halo: 'rgb(255 255 255 / 0.42)' },
}
/**
 * In units of the SVG's view box, which is 100 wide, as are the radii below.
 */
const LABEL_SIZE = 5.7
/** Longer texts use a smaller font, to fit into their sector. */
const LABEL_LETTERS = 10
/** The radius of the text's baseline. Texts at the bottom are turned the other way round, so theirs is further out. */
const LABEL_RADIUS = { out: 38.2, in: 41.6 }

interface DiscFaceProps {
  sockets: readonly Socket[]
  rest: number
  textOf: (socket: Socket) => { short: string; unit: string }
}

function DiscFace({ sockets, rest, textOf }: DiscFaceProps) {
  // Ids count for the whole page, so a second wheel would otherwise pick up the gradients and arcs
  // of the first.
  const id = useId()
  const dir = DIR[useLocale()]
  // The dividers stand half a socket before each centre, on the borders of the colours.
  const half = SOCKET_ANGLE / 2
  return (
    <svg viewBox="0 0 100 100" aria-hidden="true">
      <defs>
        <linearGradient id={`${id}metal`} x1="0" x2="1">
          <stop stopColor="#b9771a" />
          <stop offset="0.45" stopColor="#ffe6a3" />
          <stop offset="1" stopColor="#d8922a" />
        </linearGradient>
        <radialGradient id={`${id}dish`}>
          <stop offset="0.2" stopColor="#14003c" stopOpacity="0.34" />
          <stop offset="0.5" stopColor="#14003c" stopOpacity="0" />
          <stop offset="0.82" stopColor="#14003c" stopOpacity="0.04" />
          <stop offset="1" stopColor="#14003c" stopOpacity="0.3" />
        </radialGradient>
      </defs>
      <circle cx="50" cy="50" r="50" fill={`url(#${id}dish)`} />
      {sockets.map(({ at }) => (
        <g key={at} transform={`rotate(${at * SOCKET_ANGLE - half} 50 50)`}>
          <rect x="49.2" width="2" height="37" fill="rgb(10 0 40 / 0.22)" />
          <rect x="49.55" width="0.9" height="37" fill={`url(#${id}metal)`} />
          <circle cx="50" cy="4.6" r="1.5" fill={`url(#${id}metal)`} />
          <circle cx="49.6" cy="4.1" r="0.5" fill="#fff6d8" />
        </g>
      ))}
      {sockets.map((socket) => {
        const place = socket.at * SOCKET_ANGLE
        // Where the socket will be on the screen when the disc rests, not where it is on the disc.
        const stands = normalizeAngle(place + rest)
        // Sockets at the sides, at 90° and 270°, still count as upper ones. With a place of 90°
        // and a rest of 135°, the socket stands at 225° and its text is turned round.
        const isBelow = stands > 95 && stands < 265
        const radius = LABEL_RADIUS[isBelow ? 'in' : 'out']
        // Longer than any text, because letters beyond the ends of the path aren't rendered, and a number would lose its first digit.
        const span = isBelow ? -SOCKET_ANGLE : SOCKET_ANGLE
        // The pair becomes "x,y" when it is put into the path. For lower sockets `span` is
        // negative, so the arc runs the opposite way and the letters stand upright.
        const point = (angle: number) => polarPoint(angle, radius).map((part) => part.toFixed(2))
        const { ink, halo } = LABEL_INKS[socket.paint]
        const { short, unit } = textOf(socket)
        const text = socket.base.kind === 'box' ? short : `${short} ${unit}`
        // Up to 10 letters keep the full size. A text of 12 gets 5.7 × 10 / 12 = 4.75, and the
        // halo, a share of the size, shrinks with it.
        const size = LABEL_SIZE * Math.min(1, LABEL_LETTERS / text.length)
        // The anchor and the offset of 50% centre the text on its socket, and the halo is painted
        // before the fill so that it doesn't cover the letters.
        return (
          <g key={socket.at}>
            <path
              id={`${id}arc${socket.at}`}
              fill="none"
              d={`M${point(place - span)}A${radius} ${radius} 0 0 ${isBelow ? 0 : 1} ${point(place + span)}`}
            />
            <text
              style={{ direction: dir }}
              fontSize={size}
              fontWeight="800"
              textAnchor="middle"
              fill={ink}
              stroke={halo}
              strokeWidth={size * 0.255}
              strokeLinejoin="round"
              paintOrder="stroke"
            >
              <textPath href={`#${id}arc${socket.at}`} startOffset="50%">
                {text}
              </textPath>
            </text>
          </g>
        )
      })}
    </svg>
  )
}
