/*
 * Opens a sheet while the store holds a question, and returns the user's decision through that
 * question's `answer`: true to go on, false to stay. Guests and users with remaining content get
 * different texts.
 */
import { useT } from '#/core/i18n/hooks'
import { useLeaveQuestion } from '#/core/session/leaving'
import { Remaining } from '#/safety/leaving/Remaining'
import { ConfirmSheet } from '#/ui/kit/sheets/ConfirmSheet'
import { useLastValue } from '#/ui/kit/useLastValue'
import { stayHere } from './signInFlow'

/** Tells a user who signs in to another account what stays in the old one, and what would be lost. */
export function LeaveQuestion() {
  const t = useT()
  const openQuestion = useLeaveQuestion(({ question }) => question)
  // The defaults let the closed sheet render before there has been a question.
  const { left = [], next = null, isGuest = false, leavesGuest = false } = useLastValue(openQuestion) ?? {}
  const place = next === null ? t('leave.next.guest') : t('leave.next', { name: next })
  return (
    <ConfirmSheet
      open={openQuestion !== null}
      onClose={() => {
        // Confirming clears the question before answering. This reads the store afresh, so a close
        // that follows a confirmation ends here and doesn't answer false as well.
        if (!useLeaveQuestion.getState().question) return
        stayHere()
        openQuestion?.answer(false)
      }}
      title={isGuest ? t('leave.next.new') : place}
      text={
        <>
          {leavesGuest && <span className="block pb-3">{t('leave.guest', { way: t('auth.guest.cta') })}</span>}
          <Remaining left={left} />
        </>
      }
      confirm={t(left.length && !leavesGuest ? 'leave.anyway' : 'auth.cta.continue')}
      cancel={t('leave.stay')}
      danger={left.length > 0}
      onConfirm={() => {
        useLeaveQuestion.setState({ question: null })
        openQuestion?.answer(true)
      }}
    />
  )
}
