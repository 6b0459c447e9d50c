import { MapPin } from 'lucide-react'
import { useMyName, useMySeal } from '#/account/ownIdentity'
import { usePrivacyStore } from '#/account/privacyStore'
import { firstProfilePhoto, useProfileStore } from '#/account/profileStore'
import { useMyCard } from '#/account/useMyCard'
import { useNum, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { MyStyledName } from '#/rewards/style/MyStyledName'
import { Photo } from '#/ui/identity/Photo'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { OverChip } from '#/ui/kit/text/OverChip'
import { StarBadge, StarFoil, StarRim, StarSeal } from '../boost/StarPieces'

interface MyCardPreviewProps {
  /** Minutes left of a running boost. */
  boostLeft?: number
  /** The viewer of the card. Only strangers see the online status. */
  lens?: 'self' | 'stranger'
  /** Shows the decoration of a boost. */
  star?: boolean
  /** A highlight runs around the card when it appears. */
  live?: boolean
  /** A new value replays the sparks. */
  pulse?: number
}

/** The user's own card, as other people see it. */
export function MyCardPreview({ boostLeft = 0, lens = 'self', star = false, live = false, pulse = 0 }: MyCardPreviewProps) {
  const t = useT()
  const num = useNum()
  const name = useMyName()
  const photo = useProfileStore(firstProfilePhoto)
  const seal = useMySeal()
  const { age, ageHidden, bio, place } = useMyCard()
  const online = usePrivacyStore((privacy) => privacy.showOnline) && lens === 'stranger'
  return (
    <div className="relative mx-auto w-full max-w-85">
      {(star || boostLeft > 0) && <StarRim sweep={live} />}
      <div
        data-theme="dark"
        className="@container relative aspect-4/5 overflow-hidden rounded-[28px] bg-surface-3 text-white shadow-elev-2"
      >
        <Photo src={photo} eager />
        {star && <StarFoil />}
        <span className="pointer-events-none absolute inset-0 bg-linear-to-t from-black/85 to-55% to-transparent" />
        {boostLeft > 0 && (
          <span className="absolute start-3.5 top-3.5">
            <StarBadge left={boostLeft} />
          </span>
        )}
        <div className="pointer-events-none absolute inset-x-4.5 bottom-5">
          <p className="flex items-center gap-2 font-bold text-[min(28px,8.4cqw)] leading-10">
            <MyStyledName className="min-w-0 truncate">{name}</MyStyledName>
            {seal && <VerifiedBadge kind={seal} size={26} />}
            {age !== null && !ageHidden && <span className="font-normal">{num(age)}</span>}
          </p>
          {bio && (
            <p {...langAndDir(bio)} className="body truncate">
              {bio}
            </p>
          )}
          {(online || place) && (
            <p className="mt-2 flex gap-1.5">
              {online && (
                <OverChip>
                  <span className="size-1.5 rounded-full bg-live" />
                  {t('around.online')}
                </OverChip>
              )}
              {place && (
                <OverChip>
                  <MapPin size={13} aria-hidden="true" />
                  {place}
                </OverChip>
              )}
            </p>
          )}
        </div>
      </div>
      {star && <StarSeal pulse={pulse} />}
    </div>
  )
}
