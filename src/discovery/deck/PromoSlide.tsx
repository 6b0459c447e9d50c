import { WheelArt } from '#/rewards/ads/scenes'
import { useWalletStore } from '#/rewards/walletStore'
import { freeSpinsLeft, useWheelStore } from '#/rewards/wheel/wheelStore'
import { useNum, useT } from '#/ui/i18n/hooks'

interface PromoSlideProps {
  /** Hidden, so it ignores taps and screen readers. */
  disabled: boolean
  onTap: () => void
}

/** An offer for the daily wheel. */
export function PromoSlide({ disabled, onTap }: PromoSlideProps) {
  const t = useT()
  const num = useNum()
  const gold = useWalletStore((wallet) => wallet.gold)
  const spins = useWheelStore((wheel) => freeSpinsLeft(wheel, gold))
  const head = spins > 1 ? 'promo.wheel.head' : spins ? 'promo.wheel.head.one' : 'promo.wheel.head.none'
  return (
    <button type="button" disabled={disabled} aria-hidden={disabled} className="promo-slide" onClick={onTap}>
      <WheelArt />
      <span className="tiny relative rounded-full bg-white/20 px-2.5 py-0.5 font-bold">{t('promo.wheel.label')}</span>
      <b className="h2 relative mt-1">{t(head, { n: num(spins) })}</b>
      <span className="small relative opacity-90">{t('promo.wheel.sub')}</span>
    </button>
  )
}
