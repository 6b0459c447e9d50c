import { useT } from '#/core/i18n/hooks'
import type { Seal } from '#/core/rules/seal'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { pictureName } from '#/ui/kit/pictures/pictureName'

/* Everything is drawn in a box of 24 by 24 units, around its centre. */
const CENTER = 12

/** Returns the path of a closed shape with this many corners, the first at the top. The radii are used in turns. */
function cornerPoints(count: number, ...radii: number[]): string {
  const points = Array.from({ length: count }, (_, k) => {
    const turn = (k / count) * 2 * Math.PI - Math.PI / 2
    const radius = radii[k % radii.length]!
    return `${(CENTER + radius * Math.cos(turn)).toFixed(2)} ${(CENTER + radius * Math.sin(turn)).toFixed(2)}`
  })
  return `M${points.join('L')}Z`
}

const SEALS = {
  photo: { shape: cornerPoints(20, 11.4, 8.7), reach: 11.4, color: 'var(--kv-seal-photo)' },
  account: { shape: cornerPoints(8, 10.2), reach: 10.2, color: 'var(--kv-seal-account)' },
  admin: { shape: 'M12 1.8L21 5.4V12C21 17.2 17.2 21 12 22.4C6.8 21 3 17.2 3 12V5.4Z', reach: 10.3, color: 'var(--kv-seal-staff)' },
  good: { shape: cornerPoints(6, 10.4), reach: 10.4, color: 'var(--kv-seal-good)' },
} satisfies Record<Seal, { shape: string; reach: number; color: string }>

interface VerifiedBadgeProps {
  kind?: Seal
  /** In px, or a CSS length. */
  size?: number | string
  label?: string
  onClick?: () => void
}

export function VerifiedBadge({ kind = 'photo', size = 18, label, onClick }: VerifiedBadgeProps) {
  const t = useT()
  const { shape, reach, color } = SEALS[kind]
  const name = label ?? t(`seal.${kind}`)
  // All badges have the same margin and outline width, so the outlines must not be scaled with the shape.
  const scale = 7 / reach
  const fit = `translate(12 12) scale(${scale.toFixed(4)}) translate(-12 -12)`
  const seal = (
    // biome-ignore lint/a11y/noSvgWithoutTitle: `pictureName` names it
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      strokeLinejoin="round"
      className="inline-block shrink-0 -translate-y-[4%] overflow-visible"
      {...pictureName(onClick ? undefined : name)}
    >
      <path d={shape} transform={fit} fill="white" stroke="white" strokeWidth={6 / scale} />
      <path d={shape} transform={fit} fill={color} stroke={color} strokeWidth={3.6 / scale} />
      <path
        d="M8.4 12.3 10.9 14.85 15.8 9.75"
        transform={kind === 'admin' ? 'translate(0 -.35)' : undefined}
        fill="none"
        stroke="white"
        strokeWidth="2.7"
        strokeLinecap="round"
      />
    </svg>
  )
  if (!onClick) return seal
  return (
    <PlainButton aria-label={name} onClick={onClick} className="hit inline-flex shrink-0 rounded-full transition-transform active:scale-90">
      {seal}
    </PlainButton>
  )
}
