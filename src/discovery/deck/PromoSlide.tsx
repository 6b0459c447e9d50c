/*
 * Draws a tappable slide whose headline depends on the number of free spins, while its label and
 * subtitle stay fixed.
 */
import { useNum, useT } from '#/core/i18n/hooks'
import { WheelArt } from '#/rewards/ads/scenes'
import { useFreeSpins } from '#/rewards/wheel/useFreeSpins'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'

interface PromoSlideProps {
  /** Hidden, so it ignores taps and screen readers. */
  disabled: boolean
  onTap: () => void
}

/** An offer for the daily wheel. */
export function PromoSlide({ disabled, onTap }: PromoSlideProps) {
  const t = useT()
  const num = useNum()
  // The hook is told whether the slide is active. While it returns null, the headline is left out,
  // so no wrong number shows. After that, 0, 1 and larger numbers each have their own text: 3
  // picks 'promo.wheel.head' with n = 3.
  const spins = useFreeSpins(!disabled)
  return (
    <PlainButton disabled={disabled} aria-hidden={disabled} className="promo-slide" onClick={onTap}>
      <WheelArt />
      <span className="tiny relative rounded-full bg-white/20 px-2.5 py-0.5 font-bold">{t('promo.wheel.label')}</span>
      {spins !== null && (
        <b className="h2 relative mt-1">
          {t(spins > 1 ? 'promo.wheel.head' : spins ? 'promo.wheel.head.one' : 'promo.wheel.head.none', { n: num(spins) })}
        </b>
      )}
      <span className="small relative opacity-90">{t('promo.wheel.sub')}</span>
    </PlainButton>
  )
}
