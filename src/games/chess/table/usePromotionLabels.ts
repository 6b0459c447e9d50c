import { useT } from '#/core/i18n/hooks'
import { PROMOTION_KEYS } from './chessTables'

/** Translated piece names for the promotion picker. */
export function usePromotionLabels() {
  const t = useT()
  return { q: t(PROMOTION_KEYS.q), n: t(PROMOTION_KEYS.n), r: t(PROMOTION_KEYS.r), b: t(PROMOTION_KEYS.b) }
}
