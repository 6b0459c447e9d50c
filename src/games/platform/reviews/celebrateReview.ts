import { haptic } from '#/core/device/haptics'
import { celebrateRewardedGrant } from '#/rewards/ads/adOverlay'
import { formatNum } from '#/ui/i18n/format'
import { getLocale } from '#/ui/i18n/locale'
import { translate } from '#/ui/i18n/translate'
import { pushAlert } from '#/ui/kit/alertStore'
import { playSfx } from '#/ui/sound/sfx'

/** Shows how many coins a review has earned. */
export function celebrateReview(earned: number): void {
  haptic('reward')
  playSfx('reward')
  celebrateRewardedGrant()
  const title = translate(getLocale(), 'games.rate.earned', { n: formatNum(earned) })
  pushAlert({ id: 'games.review.earned', title, tone: 'gold', ms: 3500 })
}
