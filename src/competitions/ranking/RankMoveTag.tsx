import { ChevronsDown, ChevronsUp, Minus, MoveDown, MoveUp } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import type { RankMove } from './rankMove'

const ICONS = { up: MoveUp, down: MoveDown, leapUp: ChevronsUp, leapDown: ChevronsDown, hold: Minus }

function iconOf(move: RankMove) {
  if (!('places' in move)) return move.kind === 'hold' ? ICONS.hold : null
  if (move.leap) return move.kind === 'up' ? ICONS.leapUp : ICONS.leapDown
  return ICONS[move.kind]
}

interface RankMoveTagProps {
  move: RankMove | null
  /** Shows only an arrow and a number, and nothing if the rank hasn't changed. */
  compact?: boolean
  className?: string
}

/** The change of a rank since midnight. */
export function RankMoveTag({ move, compact = false, className }: RankMoveTagProps) {
  const t = useT()
  const num = useNum()
  if (!move || (compact && (move.kind === 'hold' || move.kind === 'new'))) return null
  const Icon = iconOf(move)
  const moved = 'places' in move
  const text = moved ? t(`rank.move.${move.kind}`, { n: num(move.places) }) : t(`rank.move.${move.kind}`)
  const whole = `${text} — ${t('rank.move.since')}`
  return (
    <span
      role="img"
      aria-label={whole}
      title={whole}
      className={cn(
        'tiny inline-flex items-center gap-0.5 whitespace-nowrap tabular-nums',
        move.kind === 'up' ? 'text-success' : move.kind === 'new' ? 'text-brand' : 'text-ink-muted',
        moved && move.leap && 'font-bold',
        className,
      )}
    >
      {Icon && <Icon size={moved && move.leap ? 14 : 12} strokeWidth={2.5} />}
      {moved && compact ? num(move.places) : move.kind !== 'hold' && text}
    </span>
  )
}
