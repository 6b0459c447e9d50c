/*
 * Runs the daily wheel: it asks for a spin, turns the disc to the result, applies it and opens the
 * prize sheet. A press leads through `spin`, which moves the phase from asking to turning and back
 * to idle. The wheel store keeps an open or pending spin beyond the life of the screen, so a later
 * visit can repeat it or show its prize. Until the user has seen a prize, the header keeps the
 * earlier balances. Videos, the stake, the odds and the two lists all use this same state.
 */
import { Gift, Info, TvMinimalPlay, Volume2, VolumeX } from 'lucide-react'
import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from 'react'
import { onNewDay } from '#/core/clock/newDay'
import { haptic } from '#/core/device/haptics'
import { usePerfMode } from '#/core/device/perfMode'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { useReturnOrReconnect } from '#/core/net/connection/useReturnOrReconnect'
import { useLoad } from '#/core/net/reading/useLoad'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { preloadSoundGroups } from '#/core/sound/samples'
import { playSfx } from '#/core/sound/sfx'
import { pause } from '#/lib/time'
import { Button } from '#/ui/kit/buttons/Button'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { Screen } from '#/ui/kit/screens/Screen'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useCoverShell } from '#/ui/navigation/navigation'
import { useOfferedAd } from '../ads/useRewardedAd'
import { PayButton } from '../PayButton'
import { WalletBalances } from '../WalletBalances'
import { openStoreSheet, useCanPay } from '../wallet/storeSheet'
import { useWalletStore } from '../walletStore'
import { type ChestOpening, useChestStore } from './chests'
import { useCouponStore } from './coupons'
import { FortuneWheel, type WheelHandle } from './FortuneWheel'
import { type SpinList, SpinLists } from './SpinLists'
import { SpinRecordSheet } from './SpinRecordSheet'
import { StakeStepper } from './StakeStepper'
import { couponOfRecord } from './spinCoupon'
import { WheelOddsSheet } from './WheelOddsSheet'
import { WheelWinSheet } from './WheelWinSheet'
import { applySpinResult, earnVideoSpin, type Landed, loadWheelWinners, spinWheel, syncWheel } from './wheelSpins'
import { freeSpinsLeft, type SpinPrice, type SpinRecord, type SpinSource, spinPrice, useWheelStore, videoSpinsLeft } from './wheelStore'
import { stakeTone, useWheelTables } from './wheelTables'
import './wheel.css'

/**
 * Covers only a spin started by this mount of the screen. One left from an earlier visit is
 * visible in the store alone, as `open` or `pending`.
 */
type Phase = 'idle' | 'asking' | 'turning'

/**
 * Maps each reason for a failed spin to its text. The keys also form the type of the `error`
 * state, so every reason stored there needs an entry here.
 */
const ERROR = {
  ...FAILURE_TEXTS,
  offline: 'wheel.err.offline',
  unsure: 'wheel.err.unsure',
  spent: 'wheel.err.spent',
  unasked: 'wheel.err.retry',
  made: 'wheel.err.made',
  price: 'wheel.err.price',
  cap: 'wheel.tomorrow',
  video: 'wheel.video.none',
} as const satisfies Record<string, TextKey>

/** Lets the user see the result on the wheel before the sheet opens. */
const LOOK_MS = 450
const pauseToLook = () => pause(LOOK_MS)

/** The prize sheet's data for a chest that was opened while its sheet was closed. */
const chestAlone = ({ id }: ChestOpening): Landed => ({ level: 0, socket: 0, paid: { kind: 'box', ref: id } })

/** The daily wheel. */
export function WheelScreen() {
  const t = useT()
  const lite = usePerfMode() === 'lite'
  // The handle that turns the disc. React sets it to null when the screen goes, so `spin` also
  // uses it to notice after a wait that the user has left.
  const disc = useRef<WheelHandle>(null)
  const tables = useWheelTables()
  const wallet = useWalletStore()
  const wheel = useWheelStore()
  const coupons = useCouponStore(({ list }) => list)
  const [phase, setPhase] = useState<Phase>('idle')
  const { isAsking, canPay } = useCanPay()
  const [error, setError] = useState<keyof typeof ERROR | null>(null)
  // The result in the prize sheet, null while the sheet is closed.
  const [landed, setLanded] = useState<Landed | null>(null)
  /** The prize whose chest is open. */
  const [seen, setSeen] = useState<Landed | null>(null)
  const [record, setRecord] = useState<SpinRecord | null>(null)
  const [oddsOpen, setOddsOpen] = useState(false)
  // Read once at the first render. Later changes come from the user or from the end of a spin.
  const [list, setList] = useState<SpinList>(() => (useWheelStore.getState().history.length ? 'mine' : 'winners'))
  const playVideo = useOfferedAd('wheel_extraspin')

  const { muted, open } = wheel
  // A spin without a response is repeated first, so the screen shows its stake.
  const stake = open ? open.level : wheel.stake
  // The request may be from an earlier visit.
  const isSpinAsked = phase === 'asking' || open?.status === 'asking'
  // Blocks a new spin during a spin of this visit, a request from an earlier one and the question
  // to the server whether the balance is enough.
  const busy = phase !== 'idle' || isSpinAsked || isAsking
  const isPaidByVideo = open?.source === 'video'
  // The spin may already be paid, so it is allowed with any balance.
  const purse = open ? { ...wallet, diamonds: Number.POSITIVE_INFINITY } : wallet
  // A spin paid by video costs nothing, whatever the stake. For any other open spin the infinite
  // purse keeps `spinPrice` from reporting a shortage, so it can be repeated even after its price
  // has been taken.
  const price: SpinPrice = isPaidByVideo ? { kind: 'free', left: 0 } : spinPrice(stake, wheel, purse, tables)
  const tone = stakeTone(stake, tables)

  /** A spin is paid before the wheel stops, so the header keeps the earlier balances until the user has seen the prize. */
  const isPrizeHidden = phase !== 'idle' || !!open || !!wheel.pending || (!!landed && landed !== seen)
  // A copy of the wallet that lags behind on purpose. If a user with 100 gems spins for 15 and
  // wins 30, the wallet goes to 115 while the header stays at 100 until the sheet reports the
  // prize as seen.
  const [balances, setBalances] = useState(wallet)
  // Catches up during the render as soon as nothing is hidden. Comparing the objects ends this
  // after one extra render.
  if (!isPrizeHidden && balances !== wallet) setBalances(wallet)

  useCoverShell()
  useEffect(() => {
    preloadSoundGroups(['wheel'])
    useWheelStore.getState().roll()
  }, [])

  // Serves the list of own spins and the odds sheet alike.
  const spins = useLoad(syncWheel, [], { refreshes: true })
  const winners = useLoad(loadWheelWinners, [], { refreshes: true })
  // Only the offline message is cleared by a new connection. Other errors stay until the next spin
  // or a new day.
  useReturnOrReconnect(error === 'offline', () => setError(null))

  // The user has left during a spin, or the server has confirmed one that had no response.
  const isFound = phase === 'idle' && !landed && !!wheel.pending
  // An effect event sees the latest state without being a dependency, so the effect below runs
  // only when `isFound` changes.
  const showFound = useEffectEvent(() => {
    const found = applySpinResult()
    // There may be nothing left to apply, and then an error on the screen should stay.
    if (!found) return
    setError(null)
    setLanded(found)
  })
  useEffect(() => {
    if (isFound) showFound()
  }, [isFound])

  // A chest arrived after its sheet was closed, now or during an earlier visit.
  const late = useChestStore(({ last }) => last)
  // Waits for an idle wheel and a closed sheet, so a late chest never interrupts another prize.
  const isLate = phase === 'idle' && !landed && !!late
  // Decides on the newest state: a prize that has landed in the meantime is kept and not replaced
  // by the chest.
  const showLate = useEffectEvent(() => late && setLanded((now) => now ?? chestAlone(late)))
  useEffect(() => {
    if (isLate) showLate()
  }, [isLate])

  // It may concern yesterday's spins.
  useEffect(() => onNewDay(() => setError(null)), [])

  // Takes one spin from request to prize. After each wait the screen may be gone, so the disc is
  // checked before going on. Leaving loses nothing, since the result stays pending in the store.
  async function spin(source: SpinSource = 'wallet'): Promise<void> {
    setPhase('asking')
    setError(null)
    haptic('launch')
    // Taken before the request, so it can tell afterwards whether the user has moved on.
    const isStillHere = guardNavigation()
    // A spin earned by video is made at the lowest stake. Otherwise `stake` is that of the open
    // spin, if there is one, so a repeat asks for the same spin.
    const outcome = await spinWheel(source === 'video' ? 0 : stake, source)
    if (!disc.current) return
    if (!outcome.ok) {
      setPhase('idle')
      // Missing gems lead to the store instead of an error text, but only if the user is still on
      // this screen. Opening it elsewhere would be a surprise.
      if (outcome.why === 'short') return void (isStillHere() && openStoreSheet('gem', { kind: 'short', need: outcome.short }))
      // The open spin says so by itself.
      if (outcome.why !== 'unsure') setError(outcome.why)
      haptic('warning')
      return
    }
    setPhase('turning')
    // Resolves when the disc has come to rest on the socket, so haptic and sound mark the stop.
    await disc.current.spin(outcome.socket.at)
    haptic('reward')
    // Read from the store and not from `muted`, because the user may have switched the sound while
    // the wheel was turning.
    if (!useWheelStore.getState().muted) playSfx('wheel-stop')
    if (!lite) await pauseToLook()
    // Somebody who leaves before the prize shows sees it at the next visit.
    if (!disc.current) return
    // No wait may come between these steps. With an idle phase, no landed prize and a result still
    // pending, `isFound` would be true and `showFound` would apply the result as well.
    setPhase('idle')
    setLanded(applySpinResult())
    setList('mine')
  }

  function handleSpinPress(): void {
    if (busy) return
    // `canPay` wants the full price, which is the balance plus what is missing: with 10 gems and
    // 35 missing it is 45. No spin starts here, so the user has to press again.
    if (price.kind === 'blocked') void canPay({ price: wallet.diamonds + price.short, currency: 'gem' })
    else void spin()
  }

  async function watchForSpin(): Promise<void> {
    if (busy) return
    // Uses up an earned spin. The stake goes to 0 first, so the screen shows the one the spin is
    // made with.
    const spinEarned = () => {
      useWheelStore.getState().setStake(0)
      void spin('video')
      // The turning wheel says enough, and the server may still refuse the spin.
      return null
    }
    // An earned spin that failed earlier is taken without another video. After a new video the
    // spin starts only if `earnVideoSpin` returns nothing. Anything it does return is passed on to
    // the ad instead.
    if (wheel.earned) spinEarned()
    else await playVideo?.(() => earnVideoSpin() ?? spinEarned())
  }

  // An error of the latest try goes before the message about an open spin.
  const shownError = error ?? (open?.status === 'unsure' ? 'unsure' : null)
  // An earned spin can be taken at any time. A new video needs an ad at hand, no free spin left
  // and a video spin still allowed today.
  const mayWatch = wheel.earned || (playVideo !== null && freeSpinsLeft(wheel, wallet.gold) === 0 && videoSpinsLeft(wheel) > 0)
  return (
    <div className="wheel-sky" style={{ '--tone': tone } as CSSProperties}>
      <Screen
        title={t('wheel.title')}
        action={
          <>
            <HeaderButton
              round
              className="min-h-10 min-w-10"
              label={t('wheel.odds')}
              icon={<Info size={20} />}
              onClick={() => setOddsOpen(true)}
            />
            <WalletBalances shown={balances} />
          </>
        }
        flush
        className="wheel-page flex min-h-full flex-col px-4 pb-[calc(16px+var(--kv-safe-bottom))]"
      >
        <div className="wheel-stage relative -mx-4">
          <FortuneWheel ref={disc} level={stake} lite={lite} spinning={phase === 'turning'} muted={muted} />
          <span className="absolute end-4 bottom-1">
            <HeaderButton
              round
              className="min-h-10 min-w-10"
              label={t(muted ? 'wheel.sound.on' : 'wheel.sound.off')}
              aria-pressed={muted}
              icon={muted ? <VolumeX size={19} /> : <Volume2 size={19} />}
              onClick={() => useWheelStore.getState().toggleMute()}
            />
          </span>
        </div>
        <PayButton
          buys={JSON.stringify(price)}
          block
          variant="primary"
          size="lg"
          className="wheel-key mt-2"
          loading={busy}
          onClick={handleSpinPress}
        >
          <SpinLabel phase={isSpinAsked ? 'asking' : phase} price={price} />
        </PayButton>
        <div className="mt-3">
          <StakeStepper stake={stake} isFree={price.kind === 'free'} busy={busy || !!open} />
        </div>
        <div role="status" className="flex min-h-4 flex-col items-center justify-center gap-1.5 py-1.5">
          {shownError && <p className="small text-center text-balance text-danger">{t(ERROR[shownError])}</p>}
          {mayWatch && (wheel.earned || !shownError) && (
            <Button
              variant={wheel.earned ? 'tonal' : 'ghost'}
              size="sm"
              icon={wheel.earned ? <Gift size={18} /> : <TvMinimalPlay size={18} />}
              disabled={busy}
              onClick={watchForSpin}
            >
              {t(wheel.earned ? 'wheel.video.earned' : 'wheel.video')}
            </Button>
          )}
        </div>
        <SpinLists list={list} onList={setList} loading={list === 'mine' ? spins : winners} tone={tone} onOpen={setRecord} />
      </Screen>
      <SpinRecordSheet record={record} coupon={record && couponOfRecord(record, coupons)} onClose={() => setRecord(null)} />
      <WheelOddsSheet open={oddsOpen} onClose={() => setOddsOpen(false)} level={stake} loading={spins} />
      <WheelWinSheet
        landed={landed}
        onSeen={() => setSeen(landed)}
        onClose={() => {
          // Closing makes room for a found result or a late chest, both of which wait for `landed`
          // to be null.
          setLanded(null)
          void winners.reload()
        }}
        onLate={(opening) => setLanded(chestAlone(opening))}
      />
    </div>
  )
}

/**
 * The phase goes before the price, because the price already belongs to the next spin once this
 * one has been paid. The caller passes "asking" also for a request from an earlier visit.
 */
function SpinLabel({ phase, price }: { phase: Phase; price: SpinPrice }) {
  const t = useT()
  const num = useNum()
  if (phase === 'asking') return t('wheel.cta.preparing')
  if (phase === 'turning') return t('wheel.cta.spinning')
  if (price.kind === 'free') return t('wheel.cta.free')
  // What remains besides a price in gems is a blocked spin, which names the missing amount.
  return price.kind === 'gem' ? t('wheel.cta.price', { n: num(price.gems) }) : t('wheel.cta.short', { n: num(price.short) })
}
