import { useT } from '#/core/i18n/hooks'
import { CrownArt } from '#/rewards/CrownArt'
import { SlidingNumber } from '#/ui/kit/animation/SlidingNumber'
import { cn } from '#/ui/kit/cn'
import { CoinsArt, GemsArt } from '#/ui/kit/currency/CurrencyArt'
import { ToyArt } from '../ToyArt'
import { TOY_ART } from '../toys'
import type { RewardPrize } from './rewardCards'

const UNITS = { coin: 'wallet.unit.coin', gem: 'wallet.unit.gem', goldDays: 'reward.unit.goldDays', code: 'reward.unit.toman' } as const

function RewardPrizeArt({ kind }: Pick<RewardPrize, 'kind'>) {
  return (
    <span aria-hidden="true" className="reward-art">
      {kind === 'coin' && <ToyArt src={TOY_ART.coins} size={104} eager fallback={<CoinsArt size={88} />} />}
      {kind === 'gem' && <ToyArt src={TOY_ART.gems} size={104} eager fallback={<GemsArt size={88} />} />}
      {kind === 'goldDays' && <CrownArt size={104} />}
      {kind === 'code' && (
        <>
          <ToyArt src="/toys/ticket.webp" size={104} eager fallback={null} />
          <ToyArt src="/toys/gem.webp" size={52} eager fallback={null} className="-ms-7 self-end" />
        </>
      )}
      <i />
      <i />
      <i />
    </span>
  )
}

/** The prize of a card. */
export function RewardPrizeFace({ prize: { kind, amount }, uncovered }: { prize: RewardPrize; uncovered: boolean }) {
  const t = useT()
  return (
    <div className="flex size-full flex-col items-center justify-center text-center">
      <RewardPrizeArt kind={kind} />
      <span className="small mt-1 text-ink-muted">{t(kind === 'code' ? 'reward.upto' : 'reward.yours')}</span>
      <span className="flex items-baseline gap-2">
        <b className={cn('text-[34px] text-gold leading-12', uncovered && 'reward-amount')}>
          <SlidingNumber value={amount} />
        </b>
        <span className="h3 text-ink-muted">{t(UNITS[kind], { n: amount })}</span>
      </span>
    </div>
  )
}
