import { memo } from 'react'
import { useT } from '#/ui/i18n/hooks'
import { pictureName } from '#/ui/kit/pictureName'
import { kindOf, NO_STYLE, type StyleLook } from '#/ui/rules/styleCatalogue'
import { AuraRing, auraWidth } from './AuraRing'
import { Photo } from './Photo'

interface GoldAvatarProps {
  src?: string | null
  fallback?: string | null
  gold?: boolean
  look?: StyleLook
  size?: number
  tiny?: boolean
}

/** A round picture with what its person has earned: the crown and ring of gold members, the worn aura. */
export const GoldAvatar = memo(function GoldAvatar({
  src,
  fallback,
  gold = false,
  look = NO_STYLE,
  size = 36,
  tiny = true,
}: GoldAvatarProps) {
  const t = useT()
  const aura = kindOf(look.aura)
  const crownRoom = gold ? Math.round(size * 0.11) : 0
  return (
    <span
      {...(gold && pictureName(t('gold.word')))}
      className="relative inline-block shrink-0"
      style={{ width: size, height: size, paddingTop: crownRoom }}
    >
      <span className="relative block size-full">
        <Photo src={src} fallback={fallback} tiny={tiny} className="rounded-full" />
        {aura && <AuraRing kind={aura} width={auraWidth(size)} />}
        {gold && <span className="absolute inset-0 rounded-full inset-ring-2 inset-ring-gold-metal" />}
      </span>
      {gold && <Crown width={Math.round(size * 0.32)} />}
    </span>
  )
})

const Crown = ({ width }: { width: number }) => (
  <svg
    viewBox="0 0 24 16"
    width={width}
    height={Math.round((width * 16) / 24)}
    className="absolute top-0 start-1/2 overflow-visible drop-shadow-[0_1px_1px_rgb(0_0_0/0.35)]"
    style={{ transform: `translateX(calc(${-width / 2}px * var(--kv-mirror, 1)))` }}
    aria-hidden="true"
  >
    <path
      d="M2.6 14 1.2 3.6 7.2 7.4 12 1.4 16.8 7.4 22.8 3.6 21.4 14Z"
      fill="var(--kv-gold-metal)"
      stroke="var(--kv-bg)"
      strokeWidth="1"
      strokeLinejoin="round"
    />
  </svg>
)
