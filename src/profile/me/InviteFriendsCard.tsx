import { useNum, useT } from '#/core/i18n/hooks'
import { openInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { ladderDiamonds, useInviteStore } from '#/rewards/invites/inviteStore'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { GiftBoxArt } from '#/ui/kit/currency/CurrencyArt'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'

/** Opens the invitation sheet and shows its rewards. */
export function InviteFriendsCard() {
  const t = useT()
  const num = useNum()
  const { qualified, diamonds, ladder, ladderTail } = useInviteStore()
  const gems = qualified > 0 ? diamonds : ladderDiamonds(ladder)
  return (
    <PlainButton
      className="relative flex min-h-23 w-full items-center overflow-hidden rounded-3xl bg-cosmic p-4.5 text-start text-white shadow-glow-brand transition-transform duration-150 ease-kv active:scale-98"
      feel="select"
      onClick={openInviteSheet}
    >
      <span className="min-w-0 flex-1">
        <b className="h2 block">{t('invite.title')}</b>
        <span className="small block text-pretty *:mx-1 *:inline">
          {qualified > 0 ? t('invite.sub.n', { n: num(qualified) }) : gems > 0 && t('invite.sub.upTo')}
          {qualified > 0 && gems > 0 && ' ·'}
          {gems > 0 && <CurrencySum currency="gem" value={gems} size={17} after />}
          {!qualified && ladderTail && `${gems > 0 ? '· ' : ''}${t('invite.sub.endless')}`}
        </span>
      </span>
      <span className="-my-4 rotate-8">
        <GiftBoxArt size={84} />
      </span>
    </PlainButton>
  )
}
