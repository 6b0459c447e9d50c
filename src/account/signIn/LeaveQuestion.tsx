import { useLeaveQuestion } from '#/core/net/leaving'
import { Remaining } from '#/safety/leaving/Remaining'
import { useT } from '#/ui/i18n/hooks'
import { ConfirmSheet } from '#/ui/kit/ConfirmSheet'
import { useLast } from '#/ui/kit/useLast'
import { stayHere } from './signInFlow'

/** Warns a user who signs in to another account that unsent data of the old one would be lost. */
export function LeaveQuestion() {
  const t = useT()
  const asked = useLeaveQuestion((question) => question.asked)
  const { left = [], next = null, isGuest = false } = useLast(asked) ?? {}
  const place = next === null ? t('leave.next.guest') : t('leave.next', { name: next })
  return (
    <ConfirmSheet
      open={asked !== null}
      onClose={() => {
        if (!useLeaveQuestion.getState().asked) return
        stayHere()
        asked?.answer(false)
      }}
      title={isGuest ? t('leave.next.new') : place}
      text={<Remaining left={left} />}
      confirm={t('leave.anyway')}
      cancel={t('leave.stay')}
      danger
      onConfirm={() => {
        useLeaveQuestion.setState({ asked: null })
        asked?.answer(true)
      }}
    />
  )
}
