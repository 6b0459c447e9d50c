import { Camera, MapPin, Pencil } from 'lucide-react'
import { useState } from 'react'
import { useMyName, useMySeal } from '#/account/ownIdentity'
import { FlipPhoto } from '#/account/photos/FlipPhoto'
import { MyPhotoViewer } from '#/account/photos/MyPhotoViewer'
import { ProfilePhotoSheet } from '#/account/photos/ProfilePhotoSheet'
import { usePrivacyStore } from '#/account/privacyStore'
import { useProfileStore } from '#/account/profileStore'
import { useMyCard } from '#/account/useMyCard'
import { useFlavor } from '#/core/access/flavor'
import { useNum, useT } from '#/core/i18n/hooks'
import { kindOf } from '#/core/rules/styleCatalogue'
import { langAndDir } from '#/core/text/langAndDir'
import { levelOf, useProgressStore } from '#/rewards/level/progressStore'
import { MyStyledName } from '#/rewards/style/MyStyledName'
import { useMyStyle } from '#/rewards/style/styleStore'
import { AuraRing } from '#/ui/identity/AuraRing'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Skeleton } from '#/ui/kit/screens/Skeleton'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { LevelChip } from './LevelChip'
import { MyCardSheet } from './MyCardSheet'
import { useIsAccountRead } from './useIsAccountRead'

/** The user's photo, name and a line about them. */
export function ProfileHeader({ active }: { active: boolean }) {
  const t = useT()
  const num = useNum()
  const navigate = useNavigate()
  const { around } = useFlavor()
  const name = useMyName()
  const seal = useMySeal()
  const { age, bio, city: place, username } = useMyCard()
  const online = usePrivacyStore((privacy) => privacy.showOnline)
  const isKnown = useIsAccountRead()
  const hasPhoto = useProfileStore((profile) => profile.photos.length > 0)
  const { level } = levelOf(useProgressStore(({ xp }) => xp))
  const aura = kindOf(useMyStyle().aura)
  const [sheet, setSheet] = useState<'card' | 'photos' | null>(null)
  /** The photo's position on the screen, from which the viewer opens. */
  const [viewer, setViewer] = useState<DOMRect | null>(null)

  const switchToSheet = (next: typeof sheet) => {
    setViewer(null)
    setSheet(next)
  }
  return (
    <section className="flex items-start gap-4 pt-3 pb-4.5">
      <div className="me-face relative shrink-0">
        <PlainButton
          aria-label={t(!around ? 'me.photo.title' : hasPhoto ? 'me.photos.title' : 'me.card.open')}
          className={cn('me-ring transition-transform duration-150 active:scale-97', !aura && 'is-own')}
          feel="light"
          onClick={({ currentTarget }) => {
            if (!around) setSheet('photos')
            else if (hasPhoto) setViewer(currentTarget.getBoundingClientRect())
            else setSheet('card')
          }}
        >
          <FlipPhoto peek={active} className="size-full rounded-full" />
          {aura && <AuraRing kind={aura} width={4} />}
        </PlainButton>
        <PlainButton
          aria-label={t('me.photo.title')}
          className="hit -end-1 -bottom-1 absolute! grid size-9 place-items-center rounded-full bg-brand bg-sheen text-on-brand ring-3 ring-bg transition-transform duration-150 active:scale-90"
          feel="select"
          onClick={() => setSheet('photos')}
        >
          <Camera size={17} aria-hidden="true" />
        </PlainButton>
      </div>

      <div className="min-w-0 flex-1 pt-0.5">
        <h2 className="h1 max-[374px]:h2 flex items-center gap-1.5">
          <MyStyledName className="min-w-0 truncate">{name}</MyStyledName>
          {seal && <VerifiedBadge kind={seal} size={26} />}
          {around && age !== null && <span className="font-normal text-ink-muted">{num(age)}</span>}
        </h2>
        <p className="small flex items-center gap-2 text-ink-muted">
          {username && (
            <span dir="ltr" className="truncate">
              @{username}
            </span>
          )}
          {isKnown && <LevelChip level={level} />}
        </p>
        {isKnown ? (
          <PlainButton
            aria-description={t('me.edit')}
            className="small hit mt-1.5 flex w-full items-start gap-1.5 text-start"
            feel="select"
            onClick={() => navigate('/settings/profile')}
          >
            <span
              {...langAndDir(bio)}
              className={cn('wrap-anywhere -me-4 line-clamp-2 pe-4 [text-align:-webkit-match-parent]', !bio && 'text-ink-faint')}
            >
              {bio || t('me.bio.empty')}
            </span>
            <Pencil size={14} aria-hidden="true" className="mt-1 shrink-0 text-ink-faint" />
          </PlainButton>
        ) : (
          <Skeleton className="mt-2.5 h-3.5 w-32" />
        )}
        {around && (place || online) && (
          <p className="tiny mt-1.5 flex items-center gap-2 divide-x divide-line-strong text-ink-muted">
            {place && (
              <span className="flex items-center gap-1 pe-2">
                <MapPin size={13} aria-hidden="true" />
                {place}
              </span>
            )}
            {online && (
              <span className="flex items-center gap-1.5">
                <span className="size-[7px] rounded-full bg-live" />
                {t('around.online')}
              </span>
            )}
          </p>
        )}
      </div>

      {around && (
        <>
          <MyPhotoViewer
            from={viewer}
            onClose={() => setViewer(null)}
            onCard={() => switchToSheet('card')}
            onEdit={() => switchToSheet('photos')}
          />
          <MyCardSheet open={sheet === 'card'} onClose={() => setSheet(null)} />
        </>
      )}
      <ProfilePhotoSheet open={sheet === 'photos'} onClose={() => setSheet(null)} />
    </section>
  )
}
