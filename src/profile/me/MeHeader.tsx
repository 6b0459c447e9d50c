import { Settings, UserPlus } from 'lucide-react'
import { useMyName } from '#/account/ownIdentity'
import { FlipPhoto } from '#/account/photos/FlipPhoto'
import { useNum, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { AttentionBadge } from '#/notifications/AttentionBadge'
import { useAttention } from '#/notifications/attention'
import { openInviteSheet } from '#/rewards/invites/inviteSheetStore'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { cn } from '#/ui/kit/cn'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { WalletChip } from './WalletChip'

/** Shows the tab's name. Once the page has scrolled `under` the header, it shows the user's name instead. */
export function MeHeader({ under }: { under: boolean }) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const name = useMyName()
  const attention = useAttention()
  const waits = attention.act ? t('attn.aria.act', { n: num(attention.act) }) : attention.know > 0 && t('attn.aria.know')
  return (
    <header className={cn('me-head', under && 'is-under')}>
      <HeaderButton round label={t('invite.title')} icon={<UserPlus size={20} />} onClick={openInviteSheet} />
      <div className="me-titles">
        <h1 className="is-title h1 text-center">
          {t('tab.me')}
          <span aria-hidden="true" className="mx-auto block h-1 w-6.5 rounded-full bg-cosmic" />
        </h1>
        <p aria-hidden={!under} className="is-name h3 flex items-center gap-2">
          <FlipPhoto className="size-9 shrink-0 rounded-full" />
          <span {...langAndDir(name)} className="truncate">
            {name.split(' ')[0]}
          </span>
        </p>
      </div>
      <WalletChip narrow={under} />
      <span className="relative">
        <HeaderButton
          round
          label={[t('me.settings'), waits].filter(Boolean).join(' — ')}
          icon={<Settings size={20} />}
          onClick={() => navigate('/settings')}
        />
        <AttentionBadge a={attention} className="end-0 top-0 absolute" />
      </span>
    </header>
  )
}
