import type { Sanction } from '#/core/access/accountStore'
import { usePick, useT } from '#/core/i18n/hooks'
import { useWhen } from '#/core/text/useWhen'
import { sanctionReasonKey, sanctionScopeKey } from './sanctionTexts'

/** Returns what a restriction blocks and until when, and why. `scope`: the scope of the blocked action. */
export function useSanctionText(): (scope: string, sanction: Sanction) => { title: string; reason: string } {
  const t = useT()
  const pick = usePick()
  const when = useWhen()
  return (scope, { endsAt, reason, reasonText }) => {
    const feature = t(sanctionScopeKey(scope))
    return {
      title: endsAt === null ? t('sanction.title.forever', { feature }) : t('sanction.title.until', { feature, until: when(endsAt) }),
      reason: [t('sanction.reason', { reason: t(sanctionReasonKey(reason)) }), reasonText && pick(reasonText)].filter(Boolean).join(' '),
    }
  }
}
