import { Eye } from 'lucide-react'
import { type CSSProperties, type ReactNode, useEffect, useEffectEvent, useId, useState } from 'react'
import { serverNow } from '#/core/clock/serverClock'
import { haptic } from '#/core/device/haptics'
import { useIsWide, usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { lastSeenLabel } from '#/core/text/durations'
import { trackEvent } from '#/lib/analytics'
import { clamp } from '#/lib/clamp'
import { MINUTE } from '#/lib/time'
import { whileForeground } from '#/lib/whileForeground'
import { FacesList } from '#/people/FacesList'
import { useWalletStore } from '#/rewards/walletStore'
import { Avatar } from '#/ui/identity/Avatar'
import { SlidingNumber } from '#/ui/kit/animation/SlidingNumber'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { TONES } from '#/ui/kit/tones'
import { useCloseOnLeave, useCoverShell } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { BlurredFace } from '../BlurredFaces'
import { MyCardPreview } from '../deck/MyCardPreview'
import { useHiddenCardText } from '../hiddenCard'
import {
  BOOST_KIND_ICONS,
  BOOST_KIND_TONES,
  type BoostArrival,
  type BoostKind,
  boostProgress,
  msToNextTick,
  useBoostLive,
} from './boostLive'
import { useBoostLiveStore } from './boostLiveStore'
import { boostMinutesLeft } from './boostTime'
import { StarIcon } from './StarPieces'
import './boostLive.css'

const SETTLED_MS = 320
const CLOSED_MS = 250
const FELT_EVERY_MS = 15_000
const HIDDEN_FACES = 5
const RING = { size: 152, radius: 62, stroke: 8 }

/**
 * Runs `beat` now, and then after the number of ms that it returned, until it returns null. Pauses while the page is hidden, and runs when
 * it shows again.
 */
function useRepeatedCall(beat: () => number | null, key: unknown): void {
  const run = useEffectEvent(beat)
  // biome-ignore lint/correctness/useExhaustiveDependencies: starts over for each `key`
  useEffect(
    () =>
      whileForeground(() => {
        let timer: ReturnType<typeof setTimeout> | undefined
        function runAndSchedule(): void {
          const wait = run()
          if (wait !== null) timer = setTimeout(runAndSchedule, wait)
        }
        runAndSchedule()
        return () => clearTimeout(timer)
      }),
    [key],
  )
}

/** The user's running boost: its visitors, and the time remaining. */
export function BoostLiveSheet() {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const { open, hide } = useBoostLiveStore()
  const gold = useWalletStore((wallet) => wallet.gold)
  const wallet = useWalletStore(({ boostUntil }) => boostUntil)
  const walletFrom = useWalletStore(({ boostFrom }) => boostFrom)
  const boost = useBoostLive(open)
  // The wallet may still have an earlier boost, and the response may be older than a new one.
  const [from, until] = boost.until !== null && boost.until >= (wallet ?? 0) ? [boost.from, boost.until] : [walletFrom, wallet]
  const [now, setNow] = useState(serverNow)
  const [settled, setSettled] = useState(false)
  const hidden = useHiddenCardText()
  const wide = useIsWide()
  useCloseOnLeave(open, hide)

  useEffect(() => {
    if (!open) return
    trackEvent('screen_view', { screen: 'boost_live' })
    const timer = setTimeout(() => setSettled(true), SETTLED_MS)
    return () => {
      clearTimeout(timer)
      setSettled(false)
    }
  }, [open])
  useRepeatedCall(() => {
    setNow(serverNow())
    const { elapsed, span } = boostProgress(from, until)
    return open && elapsed < span ? msToNextTick(elapsed) : null
  }, `${open} ${until}`)

  const { elapsed, span } = boostProgress(from, until, now)
  const minutesLeft = until === null ? 0 : boostMinutesLeft(until, now)
  const hours = minutesLeft >= 60
  const amount = hours ? Math.floor(minutesLeft / 60) : minutesLeft
  const faces = boost.arrivals.map(({ person }) => ({ src: person.photos[0], avatar: person.fallback, name: '' }))
  const more = boost.views - HIDDEN_FACES
  const isOver = minutesLeft <= 0 && (boost.ready || boost.failed)
  const wasStar = until !== null
  // The visitors of a star keep their names when it ends, because its last notification leads to them.
  const known = gold || wasStar
  // Only the high sheet hides the page, and only on a phone.
  useCoverShell(open && settled && !isOver && !wide)
  const brought = wasStar && boost.views + boost.likes + boost.requests > 0
  const verdict = brought ? 'boostLive.over' : boost.failed ? null : wasStar ? 'boostLive.over.none' : 'mirror.tag.star'
  /** There is nothing to show below the card, or it couldn't be loaded. */
  const isBare = isOver || boost.failed

  function openProfile(id: number): void {
    haptic('select')
    hide()
    // biome-ignore lint/plugin: the sheet has just closed
    if (known) setTimeout(() => navigate(`/u/${id}`), CLOSED_MS)
  }

  return (
    <Sheet
      open={open}
      onClose={hide}
      title={t(wasStar || boost.failed ? 'boostLive.title' : 'boost.title')}
      size={isOver ? undefined : 0.94}
    >
      <div className="flex flex-col items-center gap-4">
        <BoostArrivals isShown={minutesLeft > 0 && !hidden} arrivals={boost.arrivals} ready={boost.ready} />
        {minutesLeft > 0 ? (
          <BoostRing remain={until === null ? 0 : 1 - elapsed / span}>
            <StarIcon size={22} className="text-gold-metal" />
            <b className="h1">{num(amount)}</b>
            <span className="tiny text-ink-muted">{t(hours ? 'boostLive.hours' : 'boostLive.minutes', { n: amount })}</span>
          </BoostRing>
        ) : (
          isOver && verdict && <h2 className="h2 text-balance text-center">{t(verdict)}</h2>
        )}
        {minutesLeft > 0 && <p className="small -mt-2 text-balance text-center font-bold text-gold">{t(hidden ?? 'boostLive.running')}</p>}
        {boost.failed && <OfflineState inline onRetry={boost.again} className="w-full" />}
        <div className={cn('flex w-full gap-2', isBare && !brought && 'hidden')}>
          <BoostStat kind="view" value={boost.views} label={t('boostLive.views')} />
          <BoostStat kind="like" value={boost.likes} label={t('boostLive.likes')} />
          <BoostStat kind="request" value={boost.requests} label={t('boostLive.requests')} />
        </div>

        <section className={cn('w-full', isBare && !boost.arrivals.length && 'hidden')}>
          <h3 className="h3 mb-1 flex items-center gap-2">
            <span className="size-2 rounded-full bg-live" />
            {t('boostLive.feed')}
          </h3>
          {!boost.arrivals.length && <p className="small min-h-5 text-ink-muted">{boost.ready && t('boostLive.empty')}</p>}
          {boost.arrivals.map((arrival) => (
            <BoostFeedRow key={`${arrival.at} ${arrival.person.id}`} arrival={arrival} now={now} known={known} onOpen={openProfile} />
          ))}
        </section>
        {faces.length > 0 && (
          <section className="w-full">
            <h3 className="h3 mb-1">{t('boostLive.who')}</h3>
            {known ? (
              <VisitorNames arrivals={boost.arrivals} />
            ) : (
              <div className="isolate flex">
                {faces.slice(0, HIDDEN_FACES).map((face, k) => (
                  // biome-ignore lint/suspicious/noArrayIndexKey: hidden faces have no ids
                  <span key={k} className={k ? '-ms-3' : ''} style={{ zIndex: HIDDEN_FACES - k }}>
                    <BlurredFace face={face} blur={7} className="size-11 ring-2 ring-ground" />
                  </span>
                ))}
                {more > 0 && (
                  <span
                    dir="ltr"
                    className="small -ms-2 grid size-11 place-items-center rounded-full bg-surface-3 font-bold text-ink-muted"
                  >
                    +{num(more)}
                  </span>
                )}
              </div>
            )}
          </section>
        )}
      </div>
    </Sheet>
  )
}

function VisitorNames({ arrivals }: { arrivals: readonly BoostArrival[] }) {
  return <FacesList faces={arrivals.map(({ person }) => ({ src: person.photos[0], avatar: person.fallback, name: person.name }))} />
}

const keyOf = ({ at, person }: BoostArrival) => `${at} ${person.id}`
/** Returns the same position each time for the same visit. */
const stablePosition = ({ at, person }: BoostArrival, by: number) => ((at * 10 + (person.id % 10)) * by) % 1

interface ArrivalsProps {
  /** Others see the card first now. */
  isShown: boolean
  arrivals: readonly BoostArrival[]
  ready: boolean
}

/** The user's card as strangers see it. New visitors fly off it. */
function BoostArrivals({ isShown, arrivals, ready }: ArrivalsProps) {
  const t = useT()
  const still = usePrefersReducedMotion()
  const newest = arrivals[0] ? keyOf(arrivals[0]) : null
  /** Null until the first response, whose visitors were there before and aren't animated. */
  const [seen, setSeen] = useState<{ newest: string | null; at: number } | null>(null)
  const [flying, setFlying] = useState<readonly BoostArrival[]>([])
  const [pulse, setPulse] = useState(0)
  useEffect(() => {
    if (!ready || seen?.newest === newest) return
    const known = arrivals.findIndex((arrival) => keyOf(arrival) === seen?.newest)
    const fresh = !seen ? [] : arrivals.slice(0, known < 0 ? undefined : known)
    const feels = fresh.length > 0 && performance.now() - seen!.at > FELT_EVERY_MS
    if (feels) haptic('light')
    setSeen({ newest, at: feels ? performance.now() : (seen?.at ?? 0) })
    if (!fresh.length) return
    setFlying((now) => [...now, ...fresh])
    setPulse((count) => count + 1)
  }, [ready, newest, arrivals, seen])

  return (
    <div className="w-full text-center">
      <div className="boost-card">
        <MyCardPreview lens="stranger" star live pulse={pulse} />
        {isShown && (
          <span className="tiny absolute end-2 -bottom-2 z-4 rounded-full bg-gold-bright px-2.5 py-1 font-bold text-on-gold shadow-elev-1">
            {t('boostLive.preview.first')}
          </span>
        )}
        {!still &&
          flying.map((arrival) => (
            <span
              key={keyOf(arrival)}
              aria-hidden="true"
              className="boost-visitor"
              style={
                {
                  insetInlineStart: `${18 + 64 * stablePosition(arrival, 0.618)}%`,
                  '--drift': `${Math.round((stablePosition(arrival, 0.382) - 0.5) * 36)}px`,
                } as CSSProperties
              }
              onAnimationEnd={() => setFlying((now) => now.filter((other) => other !== arrival))}
            >
              <Avatar src={arrival.person.photos[0]} fallback={arrival.person.fallback} size={32} />
              <Eye size={11} className="absolute -end-1 -bottom-1 rounded-full bg-surface p-px text-brand" />
            </span>
          ))}
      </div>
      {isShown && <p className="small mt-4 text-ink-muted">{t('boostLive.preview')}</p>}
    </div>
  )
}

/** The time remaining, as a golden ring that shrinks clockwise. */
function BoostRing({ remain, children }: { remain: number; children: ReactNode }) {
  const fill = useId()
  const { size, radius, stroke } = RING
  const length = 2 * Math.PI * radius
  const circle = { cx: size / 2, cy: size / 2, r: radius, fill: 'none', strokeWidth: stroke }
  return (
    <div className="relative grid place-items-center" style={{ width: size, height: size }}>
      <svg viewBox={`0 0 ${size} ${size}`} aria-hidden="true" className="mirror absolute inset-0">
        <linearGradient id={fill} x2="1" y2="1">
          <stop stopColor="#ffdf8f" />
          <stop offset="1" stopColor="#f0a52b" />
        </linearGradient>
        <g transform={`rotate(-90 ${size / 2} ${size / 2})`}>
          <circle {...circle} stroke="var(--kv-surface-3)" />
          <circle
            {...circle}
            stroke={`url(#${fill})`}
            strokeLinecap="round"
            strokeDasharray={length}
            strokeDashoffset={length * (1 - clamp(remain, 0, 1))}
            className="transition-[stroke-dashoffset] duration-900 ease-kv"
          />
        </g>
      </svg>
      <span className="relative grid justify-items-center">{children}</span>
    </div>
  )
}

function BoostStat({ kind, value, label }: { kind: BoostKind; value: number; label: string }) {
  const Icon = BOOST_KIND_ICONS[kind]
  return (
    <div
      className={`${TONES[BOOST_KIND_TONES[kind]]} flex flex-1 flex-col items-center gap-0.5 rounded-card bg-fill px-2 py-3 text-center`}
    >
      <Icon size={18} aria-hidden="true" className="text-tone" />
      <b className="h2">
        <SlidingNumber value={value} />
      </b>
      <span className="tiny text-ink-muted">{label}</span>
    </div>
  )
}

interface BoostFeedRowProps {
  arrival: BoostArrival
  now: number
  /** The user may see who it was. */
  known: boolean
  onOpen: (id: number) => void
}

function BoostFeedRow({ arrival: { person, at }, now, known, onOpen }: BoostFeedRowProps) {
  const t = useT()
  const locale = useLocale()
  const name = person.name
  return (
    <PlainButton
      className="boost-row flex w-full items-center gap-3 py-2 text-start transition-transform duration-150 ease-kv active:scale-[0.985]"
      onClick={() => onOpen(person.id)}
    >
      {known ? (
        <Avatar src={person.photos[0]} fallback={person.fallback} size="sm" />
      ) : (
        <BlurredFace face={{ src: person.photos[0], avatar: person.fallback, name: '' }} blur={5} className="size-8" />
      )}
      <span className="min-w-0 flex-1">
        <span className="small block truncate">
          <b>{known ? name : t('boostLive.beat.someone')}</b> {t('boostLive.beat.view')}
        </span>
        <span className="tiny block text-ink-muted">{lastSeenLabel((now - at) / MINUTE, locale)}</span>
      </span>
      <Eye size={18} aria-hidden="true" className="text-brand" />
    </PlainButton>
  )
}
