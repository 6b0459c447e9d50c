import type { ReactNode } from 'react'
import { useT } from '#/core/i18n/hooks'
import { sendBeforeLeaving } from '#/core/session/leaving'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'
import { Remaining } from './Remaining'

/**
 * For buttons that sign out at once. `mayLeave` sends all waiting data, and asks for confirmation only if some would be lost. Render
 * `question` anywhere on the screen.
 */
export function useAskToLeave(): [mayLeave: () => Promise<boolean>, question: ReactNode] {
  const t = useT()
  const [ask, question] = useConfirm()
  async function mayLeave(): Promise<boolean> {
    const left = await sendBeforeLeaving()
    if (!left.length) return true
    return ask({
      title: t('account.signOut'),
      text: <Remaining left={left} />,
      confirm: t('leave.anyway'),
      cancel: t('leave.stay'),
      danger: true,
    })
  }
  return [mayLeave, question]
}
