import type { TextKey } from '#/core/i18n/translate'
import { useIsDelayed } from '#/core/net/writing/useIsDelayed'
import { useModelLoad } from './modelLoad'

/** The text during a check: `usual`, or that the classifier is still loading, which takes minutes on a slow connection. */
export function useCheckingText(usual: TextKey): TextKey {
  return useIsDelayed(useModelLoad(({ status }) => status === 'loading')) ? 'moderate.loading' : usual
}
