/*
 * Shows one of two confirmation sheets, depending on what `useLinkQuestion` holds: a route to open
 * or an invite code to redeem. Confirming a route navigates there. Confirming a code stores it
 * first and then tries to redeem it, so that a missing account or a failed request doesn't lose
 * it.
 */
import { Gamepad2, Gift } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { useLinkQuestion } from '#/core/links/openUntrustedLink'
import { retryLater } from '#/core/net/connection/retry'
import { hasSession } from '#/core/session/tokens'
import { openInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { hydrateInvite, syncInvite } from '#/rewards/invites/inviteStore'
import { redeemCode, useReferralStore } from '#/rewards/invites/referralStore'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { ConfirmSheet } from '#/ui/kit/sheets/ConfirmSheet'
import { useLastValue } from '#/ui/kit/useLastValue'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useNavigate } from '#/ui/navigation/useNavigate'

/**
 * Doesn't touch `leaves`, so the wording stays the same while the sheet closes.
 */
const closeQuestion = () => useLinkQuestion.setState({ route: null, invite: null })
const PLAY = { title: 'game.link.ask', text: 'game.link.ask.sub', confirm: 'game.link.ask.go', cancel: 'game.invited.later' } as const
const LEAVE = { title: 'quiz.leave', text: 'game.link.leave', confirm: 'quiz.leave.go', cancel: 'quiz.leave.stay' } as const

/** Asks the user to confirm a link that does more than show something. */
export function LinkQuestion() {
  const t = useT()
  const navigate = useNavigate()
  const { route, invite, leaves } = useLinkQuestion()
  const ask = leaves ? LEAVE : PLAY
  // Closing sets `invite` to `null` at once; the last value keeps the code in the text meanwhile.
  const code = useLastValue(invite)

  async function redeemInvite(): Promise<void> {
    if (!invite) return
    // Must be taken before the first `await`, because it is compared with where the user is after
    // the requests.
    const isStillHere = guardNavigation()
    // The code is kept until the server has responded, or until there is an account.
    useReferralStore.getState().capture(invite, 'link')
    if (!hasSession()) return pushAlert({ id: 'invite', title: t('invite.link.kept') })
    // The sheet that opens next shows the result.
    await redeemCode(invite, 'link').catch(() => void retryLater(syncInvite))
    // Also runs after a failed redemption, whose error is caught above and leads to a later
    // `syncInvite`.
    await hydrateInvite()
    // Someone who has moved on in the meantime isn't interrupted by the sheet.
    if (isStillHere()) openInviteSheet()
  }
  return (
    <>
      <ConfirmSheet
        open={route !== null}
        onClose={closeQuestion}
        icon={<Gamepad2 size={30} />}
        title={t(ask.title)}
        text={t(ask.text)}
        confirm={t(ask.confirm)}
        cancel={t(ask.cancel)}
        onConfirm={() => {
          if (route) navigate(route)
        }}
      />
      <ConfirmSheet
        open={invite !== null}
        onClose={closeQuestion}
        icon={<Gift size={30} />}
        title={t('invite.link.ask')}
        text={t('invite.link.ask.sub', { code: code ?? '' })}
        confirm={t('invite.link.ask.go')}
        cancel={t('invite.link.ask.no')}
        onConfirm={redeemInvite}
      />
    </>
  )
}
