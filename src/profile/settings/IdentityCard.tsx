import { ChevronRight } from 'lucide-react'
import { useMyAvatar, useMySeal } from '#/account/ownIdentity'
import { useProfileStore } from '#/account/profileStore'
import { useT } from '#/core/i18n/hooks'
import { kindOf } from '#/core/rules/styleCatalogue'
import { useSessionStore } from '#/core/session/sessionStore'
import { MyStyledName } from '#/rewards/style/MyStyledName'
import { useMyStyle } from '#/rewards/style/styleStore'
import { Avatar } from '#/ui/identity/Avatar'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useNavigate } from '#/ui/navigation/useNavigate'
import './settings.css'

/** The user's photo and name. Opens their profile. */
export function IdentityCard() {
  const t = useT()
  const navigate = useNavigate()
  const { src, fallback } = useMyAvatar()
  const name = useProfileStore((profile) => profile.name.trim())
  const username = useSessionStore((session) => session.username)
  const seal = useMySeal()
  const aura = kindOf(useMyStyle().aura)
  return (
    <PlainButton
      className="settings-me flex w-full flex-wrap items-center justify-end gap-x-3.5 gap-y-1 rounded-[24px] border border-line p-3.5 text-start shadow-elev-1 transition-transform duration-150 active:scale-[0.985]"
      feel="select"
      onClick={() => navigate('/settings/profile')}
    >
      {/* With a long name or large text, the last part wraps to the next line. */}
      <span className="flex min-w-0 flex-auto items-center gap-3.5">
        <Avatar src={src} fallback={fallback} size="lg" aura={aura} eager />
        <span className="min-w-0 flex-1">
          <span className="h2 flex items-center gap-1.5">
            <MyStyledName className="line-clamp-2 wrap-anywhere min-w-0">{name || t('me.you')}</MyStyledName>
            {seal && <VerifiedBadge kind={seal} size={22} />}
          </span>
          <span className="small block truncate text-ink-muted">
            {username ? <bdi dir="ltr">@{username}</bdi> : t('settings.identity.noHandle')}
          </span>
        </span>
      </span>
      <span className="small flex shrink-0 items-center gap-1 font-bold text-brand">
        {t('me.edit')}
        <ChevronRight aria-hidden="true" size={16} className="mirror" />
      </span>
    </PlainButton>
  )
}
