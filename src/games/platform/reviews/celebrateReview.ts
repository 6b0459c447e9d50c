import { haptic } from '#/core/device/haptics'
import { formatNum } from '#/core/i18n/format'
import { getLocale } from '#/core/i18n/locale'
import { translate } from '#/core/i18n/translate'
import { playSfx } from '#/core/sound/sfx'
import { celebrateRewardedGrant } from '#/rewards/ads/adOverlay'
import { pushAlert } from '#/ui/kit/notices/alertStore'

/** Shows how many coins a review has earned. */
export function celebrateReview(earned: number): void {
  haptic('reward')
  playSfx('reward')
  celebrateRewardedGrant()
  const title = translate(getLocale(), 'games.rate.earned', { n: formatNum(earned) })
  pushAlert({ id: 'games.review.earned', title, tone: 'gold', ms: 3500 })
}
