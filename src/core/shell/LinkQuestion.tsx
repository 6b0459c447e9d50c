/*
 * Shows one of two confirmation sheets, depending on which field of the link question store is not
 * null: `route` leads to a navigation, `invite` to the redeeming of a code. Closing either sheet
 * clears both fields.
 */
import { Gamepad2, Gift } from 'lucide-react'
import { useLinkQuestion } from '#/core/net/openFromOutside'
import { useNavigate } from '#/lib/useNavigate'
import { openInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { hydrateInvite } from '#/rewards/invites/inviteStore'
import { redeemCode, useReferralStore } from '#/rewards/invites/referralStore'
import { useT } from '#/ui/i18n/hooks'
import { ConfirmSheet } from '#/ui/kit/ConfirmSheet'
import { trackNavigation } from '#/ui/kit/trackNavigation'
import { useLast } from '#/ui/kit/useLast'

const close = () => useLinkQuestion.setState({ route: null, invite: null })

/** Asks the user to confirm a link that does more than show something. */
export function LinkQuestion() {
  const t = useT()
  const navigate = useNavigate()
  const { route, invite } = useLinkQuestion()
  const code = useLast(invite)

  async function takeInvite(): Promise<void> {
    if (!invite) return
    // Taken before the first await, so that `isHere` can tell afterwards whether the user moved on
    // while the requests ran.
    const isHere = trackNavigation()
    // Without a response, the code is used at the next start.
    useReferralStore.getState().capture(invite, 'link')
    // The sheet that opens next shows the result.
    await redeemCode(invite, 'link').catch(() => {})
    // The rejection of `redeemCode` is swallowed above, so this runs after a failed redeem as
    // well. Should this call itself reject, the sheet below doesn't open.
    await hydrateInvite()
    if (isHere()) openInviteSheet()
  }
  return (
    <>
      <ConfirmSheet
        open={route !== null}
        onClose={close}
        icon={<Gamepad2 size={30} />}
        title={t('game.link.ask')}
        text={t('game.link.ask.sub')}
        confirm={t('game.link.ask.go')}
        cancel={t('game.invited.later')}
        onConfirm={() => {
          // `route` is null while the other question is open, and the check also narrows its type
          // for `navigate`.
          if (route) navigate(route)
        }}
      />
      <ConfirmSheet
        open={invite !== null}
        onClose={close}
        icon={<Gift size={30} />}
        title={t('invite.link.ask')}
        text={t('invite.link.ask.sub', { code: code ?? '' })}
        confirm={t('invite.link.ask.go')}
        cancel={t('game.invited.later')}
        onConfirm={takeInvite}
      />
    </>
  )
}
