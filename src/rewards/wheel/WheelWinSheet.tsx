/*
 * Shows what a spin paid and, for a chest, leads the user from a closed lid to its loot. The outer
 * component holds on to the last win and mounts a fresh inner one for each new spin, so lid, video
 * and chest state belong to one win. A coin prize can become a chest: a watched video leads to a
 * request, and its result replaces the prize in place. If the sheet closes before that answer
 * comes, the chest is handed to the parent or looked up by spin id. Local spins are paid before
 * they get here.
 */
import { TvMinimalPlay } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { usePerfMode } from '#/core/device/perfMode'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS } from '#/core/net/request/failure'
import { playSfx } from '#/core/sound/sfx'
import { celebrate } from '#/ui/kit/animation/celebrate'
import { Button } from '#/ui/kit/buttons/Button'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useOfferedAd } from '../ads/useRewardedAd'
import { ChestArt } from '../ChestArt'
import { PrizeArt } from '../celebrations/PrizeArt'
import { giftById } from '../gifts/gifts'
import type { Reward } from '../reward'
import { CHEST_ART } from '../toys'
import { flyRewards, flyToWallet } from '../walletFlight'
import { ChestPrizeTiles } from './ChestPrizeTiles'
import { CouponSheet } from './CouponSheet'
import { type ChestOpening, useChestStore } from './chests'
import { useCouponStore } from './coupons'
import { socketArt, usePrizeText } from './prizeText'
import { couponOfPrize } from './spinCoupon'
import { WheelPrizeArt } from './WheelPrizeArt'
import { findChest, type Landed, upgradeSpin } from './wheelSpins'
import { useWheelStore } from './wheelStore'
import { type ChestId, socketAt } from './wheelTables'

/** The picture for each of the wheel's chests. */
const CHEST_ART_TIERS = { 'wheel.bronze': 'wood', 'wheel.silver': 'silver', 'wheel.legendary': 'violet' } as const satisfies Record<
  ChestId,
  string
>

/** The coins and gems from a chest. */
const getMoney = ({ floor, prize }: ChestOpening): Reward[] => [
  { kind: 'coin', amount: floor.coins + (prize.kind === 'coin' ? prize.amount : 0) },
  { kind: 'gem', amount: floor.gems + (prize.kind === 'gem' ? prize.amount : 0) },
]

/**
 * Decides whether opening the lid sets off stars. A missing or unknown gift counts as tier 0, so a
 * tier 3 gift stays quiet and a tier 4 gift celebrates.
 */
const isGreat = ({ prize, giftId }: ChestOpening) => prize.kind === 'goldDays' || (giftById(giftId)?.tier ?? 0) >= 4

/**
 * The spread has to come first: the keys after it replace the general failure texts with ones
 * about the upgrade.
 */
const UPGRADE_ERROR = {
  ...FAILURE_TEXTS,
  offline: 'wheel.upgrade.retry',
  server: 'wheel.upgrade.retry',
  busy: 'wheel.upgrade.retry',
  late: 'wheel.upgrade.late',
  used: 'wheel.upgrade.late',
  cap: 'wheel.upgrade.cap',
} as const satisfies Record<string, TextKey>

interface WheelWinSheetProps {
  /**
   * Compared by identity, so the parent must keep passing the same object for the same win. Null
   * closes the sheet.
   */
  landed: Landed | null
  /** Called when the user has opened the chest. */
  onSeen: () => void
  /**
   * The sheet stays open until the parent responds by passing null as `landed`.
   */
  onClose: () => void
  /** Called if a chest arrives after the sheet was closed. */
  onLate: (opening: ChestOpening) => void
}

/** The prize of a spin. The user can open a chest here, or turn coins into a chest by watching a video. */
export function WheelWinSheet({ landed, ...props }: WheelWinSheetProps) {
  /** Keeps the content while the sheet closes. */
  const [shown, setShown] = useState({ landed, spins: 0 })
  // Setting state during render makes React render again before it shows the old win. Null is
  // skipped here, so the content survives the closing animation. The raised counter becomes the
  // key below, which remounts `Win` and resets all its state.
  if (landed && landed !== shown.landed) setShown({ landed, spins: shown.spins + 1 })
  return shown.landed && <Win key={shown.spins} landed={shown.landed} open={landed !== null} {...props} />
}

function Win({ landed, open, onSeen, onClose, onLate }: WheelWinSheetProps & { landed: Landed; open: boolean }) {
  const t = useT()
  const text = usePrizeText()
  const lite = usePerfMode() === 'lite'
  const { level, paid, spinId = '' } = landed
  // Read once, on mount: the opening must already be recorded by then, and `openLid` later clears
  // the store while this copy is still on screen.
  const [chest, setChest] = useState(() => (paid.kind === 'box' ? useChestStore.getState().last : null))
  const [lid, setLid] = useState<'closed' | 'open'>('closed')
  const [upgrading, setUpgrading] = useState(false)
  /** The state of the chest earned by watching a video. */
  const upgrade = useRef<'none' | 'asking' | 'earned' | 'given'>('none')
  // Code that resumes after an await reads this ref, because the `open` it captured may be out of
  // date.
  const isShown = useRef(open)
  const [codeOpen, setCodeOpen] = useState(false)
  const coupons = useCouponStore(({ list }) => list)
  const prize = chest ? chest.prize : paid
  const coupon = prize.kind === 'promo' ? couponOfPrize(prize.ref, coupons, landed.at) : null
  const playVideo = useOfferedAd('wheel_result_upgrade')
  /** The video was watched, but the chest hasn't arrived. */
  const [isOwed, setOwed] = useState(false)
  /** The server accepts the last spin only, for a short time. */
  const isUpgradable = useWheelStore(
    ({ upgradable, upgradesLeft, history }) => upgradesLeft > 0 && !!upgradable && history[0]?.id === spinId,
  )
  const toy = useRef<HTMLDivElement>(null)
  const loot = useRef<HTMLDivElement>(null)
  // Null until there is a chest, which makes the header draw the wheel's own picture instead.
  const tier = chest && CHEST_ART_TIERS[chest.id]

  // Preloads the picture of the open chest.
  useEffect(() => {
    if (tier) new Image().src = CHEST_ART[tier].open
  }, [tier])

  // The cleanup runs on closing as well as on unmounting. A chest that is still owed is looked up
  // then; a request in flight ('asking') is left to `giveChest`, which checks `isShown` when its
  // answer arrives.
  useEffect(() => {
    isShown.current = open
    return () => {
      isShown.current = false
      if (upgrade.current === 'earned') void findChest(spinId)
    }
  }, [open, spinId])

  // Also drops a chest whose lid was never opened, so the store no longer holds it as unshown.
  function closeSheet(): void {
    useChestStore.getState().clearLast()
    onClose()
  }
  function openLid(): void {
    setLid('open')
    onSeen()
    // The prize has been seen, so it isn't shown again on the next visit.
    useChestStore.getState().clearLast()
    haptic('reward')
    playSfx('unlock')
    if (chest && isGreat(chest)) celebrate('stars', { at: toy.current })
  }
  // The flight starts before closing because it needs the loot element. Floor and prize are added
  // up first: 40 coins plus a prize of 60 fly as 100.
  function collectLoot(): void {
    if (chest) flyRewards(loot.current, getMoney(chest), lite)
    closeSheet()
  }
  // Only coins and gems fly to the wallet; other prizes just close the sheet.
  function collectPrize(): void {
    if (paid.kind === 'coin' || paid.kind === 'gem') flyToWallet(toy.current, paid.kind, lite)
    closeSheet()
  }

  /** Requests the chest for a watched video. If this sheet was closed meanwhile, another one opens for it. */
  async function giveChest(): Promise<boolean | null> {
    // A repeated call can't request a second chest. The result is true for a delivered chest, null
    // for one still owed and false for one already given.
    if (upgrade.current === 'given') return false
    upgrade.current = 'asking'
    const opening = await requestChest()
    if (!opening) {
      // From 'earned' on, the button calls this function directly, so a retry needs no second
      // video. `isOwed` repeats this as state because changing a ref doesn't render, and it keeps
      // the button visible when no video or upgrade is available.
      upgrade.current = 'earned'
      setOwed(true)
      if (!isShown.current) void findChest(spinId)
      return null
    }
    upgrade.current = 'given'
    haptic('reward')
    // The lid is still closed at this point, so the new chest goes through the usual opening
    // steps.
    if (isShown.current) setChest(opening)
    else onLate(opening)
    return true
  }
  async function requestChest(): Promise<ChestOpening | null> {
    setUpgrading(true)
    const outcome = await upgradeSpin(spinId)
    setUpgrading(false)
    if (outcome.ok) return outcome.opening
    // After closing, a failure stays silent; `giveChest` then starts the lookup.
    if (!isShown.current) return null
    haptic('warning')
    pushAlert({ id: 'wheel-upgrade', title: t(UPGRADE_ERROR[outcome.why]), tone: 'warning', ms: 4000 })
    return null
  }

  const socket = socketAt(landed.socket)
  const { title, note } = text(paid)
  const isSpecial = paid.kind === 'box' || paid.kind === 'promo'
  // The inner `key` changes when a chest replaces the coins, so React builds a new element and
  // `toy` points to that one.
  const header = (
    <PrizeArt tone={paid.kind === 'gem' && !chest ? 'diamond' : 'gold'} confetti={isSpecial ? 'stars' : undefined}>
      <div ref={toy} key={chest ? 'chest' : 'prize'}>
        {tier ? (
          <ChestArt tier={tier} open={lid === 'open'} size={lid === 'open' ? 136 : 148} />
        ) : (
          socket && <WheelPrizeArt art={socketArt(socket, level)} size={168} eager />
        )}
      </div>
    </PrizeArt>
  )

  return (
    <>
      <Sheet
        open={open}
        onClose={closeSheet}
        title={t('wheel.win.title')}
        header={header}
        footer={
          chest ? (
            <Button variant="gold" size="lg" block onClick={lid === 'open' ? collectLoot : openLid}>
              {t(lid === 'open' ? 'wheel.win.take' : 'chest.open')}
            </Button>
          ) : (
            <div className="flex flex-col gap-2">
              {paid.kind === 'promo' && coupon ? (
                <Button variant="gold" size="lg" block onClick={() => setCodeOpen(true)}>
                  {t('coupon.see')}
                </Button>
              ) : (
                <Button variant="gold" size="lg" block onClick={collectPrize}>
                  {t('wheel.win.take')}
                </Button>
              )}
              {paid.kind === 'coin' && !!paid.amount && (isOwed || (playVideo && isUpgradable)) && (
                <Button
                  size="lg"
                  block
                  loading={upgrading}
                  icon={<TvMinimalPlay size={20} />}
                  onClick={() => (upgrade.current === 'earned' ? giveChest() : playVideo?.(giveChest))}
                >
                  {t('wheel.win.upgrade')}
                </Button>
              )}
            </div>
          )
        }
      >
        <div ref={loot} className="pb-2">
          <h2 className="h1 text-center text-balance">{chest ? t(`wheel.prize.box.${chest.id}`) : title}</h2>
          {chest && lid === 'open' ? (
            <div className="mt-4">
              <ChestPrizeTiles opening={chest} onCode={coupon ? () => setCodeOpen(true) : undefined} />
            </div>
          ) : (
            <p className="mt-1 text-center text-ink-muted">{chest ? t('chest.tease') : note}</p>
          )}
        </div>
      </Sheet>
      <CouponSheet
        coupon={coupon}
        open={codeOpen}
        onClose={() => {
          // A coupon won directly is the whole prize, so both sheets close. One from a chest
          // returns to the loot, which can still be collected.
          setCodeOpen(false)
          if (!chest) closeSheet()
        }}
      />
    </>
  )
}
