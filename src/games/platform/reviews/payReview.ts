import { haptic } from '#/core/device/haptics'
import { celebrateRewardedGrant } from '#/rewards/ads/adOverlay'
import { applyWalletSnapshot } from '#/rewards/walletStore'
import { formatNum } from '#/ui/i18n/format'
import { getLocale } from '#/ui/i18n/locale'
import { translate } from '#/ui/i18n/translate'
import { pushAlert } from '#/ui/kit/alertStore'
import { playSfx } from '#/ui/sound/sfx'
import type { ReviewPay } from './gameReviews'

/** Takes in what a review has earned, and says so. `askedAt`: when it was sent, in epoch ms. */
export function payReview({ earned, wallet }: ReviewPay, askedAt: number): void {
  applyWalletSnapshot(wallet, askedAt)
  haptic('reward')
  playSfx('reward')
  celebrateRewardedGrant()
  const title = translate(getLocale(), 'games.rate.earned', { n: formatNum(earned) })
  pushAlert({ id: 'games.review.earned', title, tone: 'gold', ms: 3500 })
}
