/*
 * Puts together the wallet: balances, the swap of gems for coins, prizes, the card batch and the
 * transactions. The parts share no props for their data but read the same stores, so a swap or a
 * server answer shows up wherever it matters. `WalletScreen` starts the loading, and a changed
 * balance makes it read the history again. `Swap` runs in two steps, first a balance check that
 * opens the sheet and then the exchange, whose outcome decides between celebration, alert and a
 * sheet that stays open.
 */
import { ArrowLeftRight, Gift, Ticket } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useFlavor } from '#/core/access/flavor'
import { useNow } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { FAILURE_TEXTS, isFailure } from '#/core/net/request/failure'
import { GEM_TO_COIN } from '#/core/rules/gemToCoin'
import { useHasSession } from '#/core/session/tokens'
import { daysUntil, MINUTE } from '#/lib/time'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Screen } from '#/ui/kit/screens/Screen'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { isCardUseful, loadRewardCards, useRewardCardsStore } from '../cards/rewardCards'
import { useWinStore } from '../celebrations/winStore'
import { ToyArt } from '../ToyArt'
import { TOY_ART } from '../toys'
import { refreshWalletHistory } from '../walletHistory'
import { useBalances, useWalletStore } from '../walletStore'
import { CouponSheet } from '../wheel/CouponSheet'
import { type Coupon, usableCoupons, useCouponStore } from '../wheel/coupons'
import { couponOff, useCouponState } from '../wheel/prizeText'
import { syncWheel } from '../wheel/wheelSpins'
import { BalanceTile } from './BalanceTile'
import { CardBatch } from './CardBatch'
import { GemSwapSheet } from './GemSwapSheet'
import { LedgerRow } from './LedgerRow'
import { useLedgerStore } from './ledgerStore'
import { checkBalance, getMissingAmount } from './storeSheet'
import { exchangeGems } from './walletCalls'

function Balances() {
  const t = useT()
  const num = useNum()
  const { gem: gems, coin: coins } = useBalances()
  return (
    <div className="mt-7 grid grid-cols-[repeat(auto-fit,minmax(min(100%,6lh),1fr))] gap-x-3 gap-y-10">
      <BalanceTile
        tone="diamond"
        icon={<ToyArt src={TOY_ART.gems} size={88} eager fallback={<DiamondArt size={56} />} />}
        label={t('wallet.gem')}
        amount={num(gems)}
        hint={t('wallet.gem.for')}
      />
      <BalanceTile
        tone="gold"
        icon={<ToyArt src={TOY_ART.coins} size={88} eager fallback={<CoinArt size={56} />} />}
        label={t('wallet.coin')}
        amount={num(coins)}
        hint={t('wallet.coin.for')}
      />
    </div>
  )
}

function Swap() {
  const t = useT()
  const num = useNum()
  const balance = useBalances().gem
  const [open, setOpen] = useState(false)
  const [busy, setBusy] = useState(false)

  async function openSwap(): Promise<void> {
    // At least one gem is needed to open the sheet. On 'left' nothing happens at all, neither
    // alert nor sheet.
    const balance = await checkBalance({ price: 1, currency: 'gem' })
    if (balance === 'short') pushAlert({ id: 'swap-empty', title: t('wallet.swap.none'), tone: 'warning' })
    else if (balance !== 'left') setOpen(true)
  }
  async function swapGems(gems: number): Promise<void> {
    // Has to be taken before the exchange is awaited, as it later tells whether the user has moved
    // on in the meantime.
    const isStillHere = guardNavigation()
    // While busy, the sheet's `onClose` does nothing, so it can't be dismissed in the middle of an
    // exchange.
    setBusy(true)
    const outcome = await exchangeGems(gems)
    setBusy(false)
    if (outcome !== 'given') {
      haptic('error')
      // The sheet shows this itself and stays open.
      if (outcome === 'unsure') return
      // Measured after the answer, when the balance may have been corrected: asking for 140 gems
      // with 135 left gives 5.
      const short = outcome === 'refused' ? getMissingAmount({ price: gems, currency: 'gem' }) : 0
      // Failures such as being offline have their own texts. A refusal without missing gems and
      // any outcome that isn't a failure fall back to the text for a closed swap.
      const text = isFailure(outcome) && outcome !== 'refused' ? FAILURE_TEXTS[outcome] : 'wallet.swap.closed'
      const title = short > 0 ? t('wallet.short.gem', { n: num(short) }) : t(text)
      pushAlert({ id: 'swap', title, tone: 'warning' })
      return
    }
    haptic('reward')
    const amount = gems * GEM_TO_COIN
    setOpen(false)
    // A user who has gone elsewhere gets a short alert with the same amount, not a celebration
    // over another screen.
    if (!isStillHere()) return pushAlert({ id: 'swap', title: t('win.coins.title', { n: num(amount) }), tone: 'gold' })
    useWinStore.getState().show({ kind: 'coins', amount })
  }
  return (
    <>
      <ListGroup>
        <ListRow
          id="swap"
          tone="gold"
          icon={<ArrowLeftRight size={20} />}
          title={t('wallet.swap')}
          hint={t('wallet.swap.rate', { n: num(GEM_TO_COIN) })}
          onClick={openSwap}
        />
      </ListGroup>
      <GemSwapSheet open={open} onClose={() => busy || setOpen(false)} balance={balance} busy={busy} onSwap={swapGems} />
    </>
  )
}

/** Prize cards that can still be opened or used, and won discount codes. */
function Prizes() {
  const t = useT()
  const num = useNum()
  const stateOf = useCouponState()
  // Ticks each minute, so cards and codes that expire while the screen is open disappear from the
  // list.
  const now = useNow(MINUTE)
  // Filtered outside the selector, which would otherwise return a new array each time and look
  // like a change to the store hook.
  const cards = useRewardCardsStore((rewards) => rewards.cards).filter((card) => isCardUseful(card, now))
  const coupons = usableCoupons(
    useCouponStore(({ list }) => list),
    now,
  )
  // Kept apart from `open`, so the sheet still has its coupon to show while it closes.
  const [chosen, setChosen] = useState<Coupon | null>(null)
  const [open, setOpen] = useState(false)
  // Without prizes, the whole group goes, title included. It must stay below the hooks, which have
  // to run in each render.
  if (!cards.length && !coupons.length) return null
  return (
    <>
      <ListGroup title={t('wallet.prizes')}>
        {cards.map(({ id, state, expiresAt }) => (
          <ListRow
            key={id}
            tone="gold"
            icon={<Gift size={20} />}
            title={t('reward.eyebrow')}
            hint={state === 'new' ? t('coupon.left', { n: num(daysUntil(expiresAt, now)) }) : t('reward.code')}
            onClick={() => useRewardCardsStore.getState().show(id)}
          />
        ))}
        {coupons.map((coupon) => (
          <ListRow
            key={`${coupon.code} ${coupon.at}`}
            tone="gold"
            icon={<Ticket size={20} />}
            title={t('wheel.prize.promo', { n: num(couponOff(coupon.code)) })}
            hint={stateOf(coupon)}
            onClick={() => {
              setChosen(coupon)
              setOpen(true)
            }}
          />
        ))}
      </ListGroup>
      <CouponSheet coupon={chosen} open={open} onClose={() => setOpen(false)} />
    </>
  )
}

/** `unread`: the server's transactions haven't loaded yet. */
function Movements({ unread, onRetry }: { unread: false | 'waiting' | 'failed'; onRetry: () => unknown }) {
  const t = useT()
  const entries = useLedgerStore((ledger) => ledger.entries)
  const source = useLedgerStore((ledger) => ledger.source)
  // Known entries come first, so they stay visible while the server's are awaited or after a
  // failed read. Only an empty list shows the retry, the skeleton or the empty state. The hint
  // about local entries waits until nothing is unread.
  return (
    <ListGroup id="log" title={t('wallet.log')} hint={!unread && source === 'device' && t('wallet.log.local')}>
      {entries.length ? (
        <ul className="divide-y divide-line">
          {entries.map((entry) => (
            <LedgerRow key={entry.id} entry={entry} />
          ))}
        </ul>
      ) : unread === 'failed' ? (
        <OfflineState onRetry={onRetry} className="py-6" />
      ) : unread ? (
        <ListSkeleton rows={4} />
      ) : (
        <EmptyState
          small
          drawing={<ToyArt src={TOY_ART.coins} size={150} fallback={<CoinArt size={112} />} />}
          title={t('wallet.log.none')}
          className="py-6"
        />
      )}
    </ListGroup>
  )
}

/** The user's balances and transactions. */
export function WalletScreen() {
  const t = useT()
  const hasAccount = useHasSession()
  const { around } = useFlavor()
  const isRead = useLedgerStore((ledger) => ledger.source === 'server')
  // Brings the card batch up to date on mount, in case its window ended since the wallet was last
  // used.
  useEffect(() => useWalletStore.getState().roll(), [])
  const { gem: gems, coin: coins } = useBalances()
  // Each change of a balance has its transaction. The screen may also have been left open for a night.
  const { failed, reload } = useLoad(hasAccount && refreshWalletHistory, [gems, coins], { refreshes: true })
  useLoad(hasAccount && (() => loadRewardCards()), [])
  // Brings the discount codes.
  useLoad(syncWheel, [])
  // `unread` is false without an account and once the ledger holds the server's entries, so a
  // later failed refresh doesn't bring back the error state. Before that, it tells a failed read
  // from one still under way.
  return (
    <Screen title={t('me.wallet')} onRefresh={reload}>
      <Balances />
      <Swap />
      <Prizes />
      {around && (
        <section>
          <h2 className="small px-1 pb-2 font-bold text-ink-muted">{t('wallet.batch')}</h2>
          <CardBatch />
        </section>
      )}
      <Movements unread={hasAccount && !isRead && (failed ? 'failed' : 'waiting')} onRetry={reload} />
      <p className="tiny px-1 text-ink-muted">{t('wallet.disclaimer')}</p>
    </Screen>
  )
}
