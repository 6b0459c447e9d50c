import { Clapperboard, Crown, MapPin, RotateCcw, SlidersHorizontal } from 'lucide-react'
import { type ReactNode, useEffect, useId, useState } from 'react'
import { useSecondsUntil } from '#/core/clock/useNow'
import { type HapticKind, haptic } from '#/core/device/haptics'
import { usePerfMode } from '#/core/device/perfMode'
import { useDigits, useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { isolate, isolatePlus } from '#/core/text/isolate'
import { SECOND } from '#/lib/time'
import type { Person } from '#/people/person'
import { getDeckLever } from '#/rewards/cardQuota'
import { useCanPay } from '#/rewards/wallet/storeSheet'
import { Photo } from '#/ui/identity/Photo'
import { SlidingNumber } from '#/ui/kit/animation/SlidingNumber'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { TONES, type Tone } from '#/ui/kit/tones'
import './deck.css'

/** From this number on, no exact count is shown. */
const MANY = 30

/** Users who tap card after card need this time to see that there is none left. */
const LOOK_MS = 1.5 * SECOND

interface OutOfCardsPanelProps extends QuotaPanelProps, TightPanelProps, ExhaustedPanelProps {
  /** `quota`, `filters`, or any other value from the server. */
  reason: string
  /** The last card, which is shown tilted behind the panel. */
  behind: Person | null
}

/** Replaces the cards: explains why there are none, and offers ways to get more. */
export function OutOfCardsPanel({ reason, behind, ...props }: OutOfCardsPanelProps) {
  return (
    <div className="deck-panel-place">
      {behind && <GhostCard person={behind} />}
      <section className="deck-panel">
        {reason === 'quota' ? (
          <QuotaPanel {...props} />
        ) : reason === 'filters' ? (
          <FiltersTooTightPanel {...props} />
        ) : (
          <DeckExhaustedPanel {...props} />
        )}
      </section>
    </div>
  )
}

function GhostCard({ person }: { person: Person }) {
  return (
    <div aria-hidden="true" className="ghost-card">
      <Photo src={person.photos[0]} fallback={person.fallback} />
      <span className="small">{person.name}</span>
    </div>
  )
}

interface PanelOptionProps {
  icon: ReactNode
  tone: Tone
  label: string
  sub?: string
  /** The user's reward, shown at the end of the row. */
  reward?: string
  disabled?: boolean
  /** Shows a spinner instead of the icon and ignores taps. */
  loading?: boolean
  feel?: HapticKind
  onClick: () => void
}

function PanelOption({ icon, tone, label, sub, reward, disabled, loading, feel = 'reward', onClick }: PanelOptionProps) {
  return (
    <PlainButton
      disabled={disabled}
      aria-disabled={loading || undefined}
      aria-busy={loading || undefined}
      className={cn(
        TONES[tone],
        'flex min-h-15 w-full items-center gap-3 rounded-[18px] border border-line bg-fill px-3 py-2 text-start transition duration-150 ease-kv active:scale-[0.985] disabled:opacity-45',
      )}
      onClick={() => {
        if (loading) return
        haptic(feel)
        onClick()
      }}
    >
      <IconTile tone={tone} className="size-10 rounded-full">
        {loading ? <Spinner size={18} /> : icon}
      </IconTile>
      <span className="min-w-0 flex-1">
        <b className="h3 block">{label}</b>
        {sub && <span className="tiny block text-ink-muted">{sub}</span>}
      </span>
      {reward && <span className="tiny shrink-0 rounded-full bg-tone-soft px-2.5 py-1 font-bold text-tone">{reward}</span>}
    </PlainButton>
  )
}

interface QuotaPanelProps {
  diamonds: number
  videosLeft: number
  refillAt: number | null
  /** A pack is only offered if there are as many people. A video costs nothing, so it is always offered. */
  peopleLeft: number
  /** Null while no videos are offered. */
  onWatchVideo: (() => void) | null
  onBuyPack: () => void
  /** The countdown is over, so new cards should be available. */
  onReset: () => void
}

function QuotaPanel({ diamonds, videosLeft, refillAt, peopleLeft, onWatchVideo, onBuyPack, onReset }: QuotaPanelProps) {
  const t = useT()
  const num = useNum()
  const cost = getDeckLever('deck.pack_diamonds')
  const [byVideo, byPack] = [getDeckLever('deck.video_cards'), getDeckLever('deck.pack_cards')]
  const formatCards = (count: number) => t('around.out.plus', { n: isolatePlus(num(count)) })
  const affordable = diamonds >= cost
  const { isAsking, canPay } = useCanPay()
  const [isSeen, setSeen] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setSeen(true), LOOK_MS)
    return () => clearTimeout(timer)
  }, [])
  return (
    <>
      <MoonOverCards />
      <h2 className="h2">{t('around.out.title')}</h2>
      <RefillCountdown refillAt={refillAt} onReset={onReset} />
      {/* These buttons appear where the user has just tapped or swiped, and one of them costs gems. */}
      <div data-pays="here" className={cn('deck-panel-options', !isSeen && 'pointer-events-none')}>
        {onWatchVideo && (
          <PanelOption
            icon={<Clapperboard size={20} />}
            tone="brand"
            label={t(videosLeft > 0 ? 'around.out.video' : 'around.out.videoDone')}
            reward={videosLeft > 0 ? formatCards(Math.min(byVideo, peopleLeft)) : undefined}
            disabled={videosLeft <= 0}
            onClick={onWatchVideo}
          />
        )}
        {peopleLeft >= byPack && (
          <PanelOption
            icon={<DiamondArt size={24} />}
            tone="diamond"
            label={affordable ? t('around.out.pack', { n: num(cost) }) : t('around.out.packShort', { n: num(diamonds) })}
            sub={affordable ? t('around.out.packUntil') : undefined}
            reward={affordable ? formatCards(byPack) : undefined}
            loading={isAsking}
            feel="select"
            onClick={() => (affordable ? onBuyPack() : void canPay({ price: cost, currency: 'gem' }))}
          />
        )}
      </div>
    </>
  )
}

/** The time until the next cards. Calls `onReset` when it is over, and again whenever the network or the user returns. */
function RefillCountdown({ refillAt, onReset }: { refillAt: number | null; onReset: () => void }) {
  const t = useT()
  const seconds = useSecondsUntil(refillAt)
  useLoad(seconds === 0 && onReset, [], { refreshes: true })
  return (
    <div role="timer" className="flex flex-col items-center">
      <p className="small mb-2 text-ink-muted">{t('around.out.nextIn')}</p>
      <div dir="ltr" className="flex gap-2.5">
        <CountdownDigits value={Math.floor(seconds / 60)} label={t('around.out.minutes')} />
        <b aria-hidden="true" className="text-[30px]/[62px] text-ink-faint">
          :
        </b>
        <CountdownDigits value={seconds % 60} label={t('around.out.seconds')} />
      </div>
    </div>
  )
}

function CountdownDigits({ value, label }: { value: number; label: string }) {
  const digits = useDigits()
  const roll = usePerfMode() === 'full'
  return (
    <span className="grid justify-items-center gap-1">
      <span className="flex gap-1">
        {[Math.floor(value / 10), value % 10].map((digit, k) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the digit
          <b key={k} className="countdown-digit">
            {roll ? <SlidingNumber value={digit} /> : digits(digit)}
          </b>
        ))}
      </span>
      <span className="tiny text-ink-muted">{label}</span>
    </span>
  )
}

interface TightPanelProps {
  /** Number of people that a wider search would find. */
  wider: number
  gold: boolean
  onWiden: () => void
  onChangeCity?: () => void
}

function FiltersTooTightPanel({ wider, gold, onWiden, onChangeCity }: TightPanelProps) {
  const t = useT()
  const num = useNum()
  const count = wider < MANY ? num(wider) : isolate(`${num(MANY)}+`)
  return (
    <>
      <LooseSliders />
      <h2 className="h2 text-balance">{t('around.filters.title')}</h2>
      <p className="small mt-1 text-ink-muted">{wider > 0 ? t('around.filters.wider', { n: count }) : t('around.filters.body')}</p>
      <div className="deck-panel-options">
        <PanelOption
          icon={<SlidersHorizontal size={20} />}
          tone="brand"
          label={t('around.filters.adjust')}
          feel="select"
          onClick={onWiden}
        />
        {onChangeCity && <CityOption gold={gold} onClick={onChangeCity} />}
      </div>
    </>
  )
}

function CityOption({ gold, onClick }: { gold: boolean; onClick: () => void }) {
  const t = useT()
  return (
    <PanelOption
      icon={gold ? <MapPin size={20} /> : <Crown size={20} />}
      tone={gold ? 'brand' : 'gold'}
      label={t('around.filters.city')}
      sub={t(gold ? 'around.filters.city.sub' : 'around.filters.city.offer')}
      reward={gold ? undefined : t('around.gold')}
      feel="select"
      onClick={onClick}
    />
  )
}

interface ExhaustedPanelProps {
  /** The cards of this run can be shown again. Otherwise only new people could appear. */
  canRestart: boolean
  /** The search is limited to an area, so there are more people elsewhere. */
  hasElsewhere: boolean
  onRestart: () => void
  onChangeCity?: () => void
}

function DeckExhaustedPanel({ canRestart, hasElsewhere, onRestart, onChangeCity }: ExhaustedPanelProps) {
  const t = useT()
  return (
    <>
      <div className="my-auto flex flex-col items-center">
        <MoonOverCards />
        <h2 className="h2">{t(canRestart ? 'around.empty.title' : 'around.empty.nobody')}</h2>
        <p className="small mt-1 mb-5 text-balance text-ink-muted">{t(canRestart ? 'around.empty.body' : 'around.empty.nobody.body')}</p>
        <Button variant="tonal" tone="love" icon={<RotateCcw size={18} />} onClick={onRestart}>
          {t(canRestart ? 'around.empty.action' : 'around.empty.again')}
        </Button>
      </div>
      {hasElsewhere && onChangeCity && (
        <div className="deck-panel-options">
          <CityOption gold onClick={onChangeCity} />
        </div>
      )}
    </>
  )
}

/** A night scene for the end of the cards. */
function MoonOverCards() {
  const moon = useId()
  return (
    <svg viewBox="0 0 120 56" aria-hidden="true" className="deck-panel-art h-21">
      <linearGradient id={moon} x2="1" y2="1">
        <stop stopColor="#fff6d8" />
        <stop offset="1" stopColor="#ffca62" />
      </linearGradient>
      <g fill="var(--kv-brand)" opacity="0.32">
        <rect x="22" y="20" width="26" height="34" rx="6" transform="rotate(-14 35 37)" />
        <rect x="72" y="20" width="26" height="34" rx="6" transform="rotate(14 85 37)" />
      </g>
      <circle cx="60" cy="28" r="25" fill={`url(#${moon})`} />
      <g fill="#e7a93f" opacity="0.5">
        <circle cx="52" cy="20" r="4" />
        <circle cx="69" cy="31" r="5.5" />
        <circle cx="53" cy="38" r="3" />
      </g>
      <g fill="var(--kv-brand)">
        <circle cx="14" cy="12" r="2" />
        <circle cx="106" cy="10" r="2.4" />
        <circle cx="96" cy="24" r="1.4" />
      </g>
    </svg>
  )
}

const LooseSliders = () => (
  <svg viewBox="0 0 150 112" aria-hidden="true" className="deck-panel-art my-3.5 h-34">
    <path d="M20 24h110M20 56h110M20 88h110" stroke="var(--kv-line-strong)" strokeWidth="5" strokeLinecap="round" />
    <g stroke="var(--kv-surface)" strokeWidth="4">
      <circle cx="52" cy="24" r="12" fill="var(--kv-brand)" />
      <circle cx="100" cy="56" r="12" fill="var(--kv-love)" />
      <circle cx="70" cy="88" r="12" fill="var(--kv-gold-metal)" />
    </g>
  </svg>
)
