import { Eye, Gift, Star, X } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { useMyName } from '#/account/ownIdentity'
import { usePrivacyStore } from '#/account/privacyStore'
import { firstProfilePhoto, useProfileStore } from '#/account/profileStore'
import { useMyProfileSummary } from '#/account/useMyProfileSummary'
import { useSecondsUntil } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { usePrefersReducedMotion } from '#/core/device/mediaQueries'
import { useDir, useLocale, useNum, useT } from '#/core/i18n/hooks'
import { timerText } from '#/core/text/durations'
import { langAndDir } from '#/core/text/langAndDir'
import { Photo } from '#/ui/identity/Photo'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { RoundButton } from '#/ui/kit/buttons/RoundButton'
import { cn } from '#/ui/kit/cn'
import { formatBoostSpan } from '../boost/boostTime'
import { OdometerText } from '../boost/OdometerText'
import { releaseRail, useRailSayStore } from '../boost/railBubbles'
import { StarFoil, StarRim, StarSeal } from '../boost/StarPieces'
import { useMirrorGift } from '../mirrorStore'
import { CardFrame } from './CardFrame'
import { OnlineChip } from './CardInfo'

const LIGHTS_MS = 1200
const FELT_MS = 380
const SAY_MS = 3000

/** The user's own card as others see it. It turns golden, as it would look during a boost. */
export function MirrorCardFace({ top, children }: { top: boolean; children: ReactNode }) {
  const t = useT()
  const num = useNum()
  const name = useMyName()
  const photo = useProfileStore(firstProfilePhoto)
  const { age, ageHidden } = useMyProfileSummary()
  const online = usePrivacyStore(({ showOnline }) => showOnline)
  const gift = useMirrorGift()
  const still = usePrefersReducedMotion()
  const [risen, setRisen] = useState(false)
  const lit = top && (still || risen)

  useEffect(() => {
    if (!top || still) return
    const timer = setTimeout(() => setRisen(true), LIGHTS_MS)
    return () => clearTimeout(timer)
  }, [top, still])
  useEffect(() => {
    if (!lit) return
    const timer = setTimeout(() => haptic('light'), FELT_MS)
    return () => clearTimeout(timer)
  }, [lit])

  return (
    <>
      {lit && <StarRim sweep />}
      <CardFrame starred={lit}>
        <Photo src={photo} eager />
        <span aria-hidden="true" className="card-shade" />
        {lit && <StarFoil />}
        {top && (
          <>
            <span key={String(lit)} className="mirror-tag over-photo tiny">
              <Eye size={14} aria-hidden="true" />
              {t(lit ? 'mirror.tag.star' : 'mirror.tag')}
            </span>
            <div data-theme="dark" className="card-info is-mirror">
              <div className="flex items-center gap-2">
                <b {...langAndDir(name)} className="card-name truncate">
                  {name}
                </b>
                {age !== null && !ageHidden && <span className="card-name font-normal opacity-92">{num(age)}</span>}
                {online && (
                  <span className="ms-auto">
                    <OnlineChip />
                  </span>
                )}
              </div>
              {gift && <MirrorGiftChip endsAt={gift.endsAt} />}
            </div>
          </>
        )}
      </CardFrame>
      {top && children}
      {lit && <StarSeal />}
    </>
  )
}

/** The free boost that came with the card, and the time left to use it. */
export function MirrorGiftChip({ endsAt }: { endsAt: number }) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const seconds = useSecondsUntil(endsAt)
  const [isTextShown, setTextShown] = useState(true)
  // Keeps the rail's bubbles closed meanwhile.
  useEffect(() => {
    useRailSayStore.setState({ holder: 'mirror-card' })
    const timer = setTimeout(() => setTextShown(false), SAY_MS)
    return () => {
      clearTimeout(timer)
      releaseRail('mirror-card')
    }
  }, [])
  if (!seconds) return null
  return (
    <div className={cn('mirror-gift small', !isTextShown && 'is-folded')}>
      <Gift size={20} aria-hidden="true" className="shrink-0" />
      <span className="mirror-gift-say">
        <span className="truncate">{t('mirror.gift.say', { span: formatBoostSpan(Math.ceil(seconds / 60), num, t) })}</span>
      </span>
      <b dir="ltr">
        <OdometerText text={timerText(seconds, locale)} />
      </b>
    </div>
  )
}

/** The buttons below the user's own card: start a boost, or later. */
export function MirrorActionBar({ onStar, onLater }: { onStar: () => void; onLater: () => void }) {
  const t = useT()
  const num = useNum()
  const dir = useDir()
  // The free time runs from the moment in which the card was dealt.
  const minutes = Math.ceil(useSecondsUntil(useMirrorGift()?.endsAt ?? null) / 60)
  return (
    <div className="deck-actions gap-3!">
      <PlainButton
        className="flex min-h-15 w-59 flex-col items-center justify-center rounded-full bg-gold-fill text-on-gold shadow-glow-gold transition-transform duration-150 ease-kv active:scale-95"
        onClick={onStar}
      >
        <span className="h2 flex items-center gap-1.5">
          <Star size={18} fill="currentColor" aria-hidden="true" />
          {t('boost.title')}
        </span>
        <span dir={dir} className="tiny">
          {minutes ? t('mirror.cta.gift', { span: formatBoostSpan(minutes, num, t) }) : t('mirror.cta.sub')}
        </span>
      </PlainButton>
      <RoundButton label={t('mirror.later')} onClick={onLater}>
        <X size={26} strokeWidth={2.6} />
      </RoundButton>
    </div>
  )
}
