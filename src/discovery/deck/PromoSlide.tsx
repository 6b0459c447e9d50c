import { WheelArt } from '#/rewards/ads/scenes'
import { useT } from '#/ui/i18n/hooks'

interface PromoSlideProps {
  /** It doesn't show: neither fingers nor readers find it. */
  disabled: boolean
  onTap: () => void
}

/** The daily wheel, on the cosmic ground. */
export function PromoSlide({ disabled, onTap }: PromoSlideProps) {
  const t = useT()
  return (
    <button type="button" disabled={disabled} aria-hidden={disabled} className="promo-slide" onClick={onTap}>
      <WheelArt />
      <span className="tiny relative rounded-full bg-white/20 px-2.5 py-0.5 font-bold">{t('promo.wheel.label')}</span>
      <b className="h2 relative mt-1.5">{t('promo.wheel.sub')}</b>
    </button>
  )
}
