/*
 * Draws one player's strip: the avatar with a presence dot, the name, level, captured pieces and
 * material lead, then the clock. `ChessPlayerBar` keeps no state, so what it shows follows from
 * its props, the language hooks and the child components. It hands the captured pieces to `Taken`
 * in the opposite colour, because a player captures the other side's pieces. Both components are
 * memoized, so a parent that builds a new `p` on every render makes the bar render again too.
 */
import { memo, type ReactNode } from 'react'
import { useDigits, useT } from '#/core/i18n/hooks'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { StyledName } from '#/ui/identity/StyledName'
import type { Someone } from '#/ui/identity/someone'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import type { ColorLetter, PieceLetter } from '../rules/pieces'
import { PieceIcon } from './PieceIcon'
import './chessChrome.css'

interface ChessPlayer {
  name: string
  /** Missing for the computer. */
  person?: Someone | null
  /**
   * Hidden when null or missing, but a level of 0 still gets its badge.
   */
  level?: number | null
  color: ColorLetter
  /** Whether the player is connected. */
  here: boolean
  /** Captured pieces, the strongest first. */
  taken: readonly PieceLetter[]
  /** Material advantage in points. */
  lead: number
}

interface ChessPlayerBarProps {
  p: ChessPlayer
  /**
   * Text that is ready to show. Null or undefined removes the clock, while an empty string leaves
   * an empty one in place.
   */
  clock?: string | null
  /** It is this player's turn. */
  running?: boolean
  /** The time is running out. */
  low?: boolean
  /** The user's own bar. */
  you?: boolean
  /**
   * Without it the button is disabled, and the bar shows no press effect.
   */
  onTap?: () => void
  /** Shown after the clock. */
  aside?: ReactNode
  /** Replaces the default avatar. */
  avatar?: ReactNode
}

/**
 * Applies to the default avatar alone. An element passed as `avatar` must bring its own size.
 */
const FACE = 40

export const ChessPlayerBar = memo(function ChessPlayerBar({
  p,
  clock,
  running = false,
  low = false,
  you = false,
  onTap,
  aside,
  avatar,
}: ChessPlayerBarProps) {
  const t = useT()
  const digits = useDigits()
  // The user's own bar ignores `p.name`, but the gold and style of the name still come from
  // `p.person`.
  const name = you ? t('chess.you') : p.name
  return (
    <div className="chess-bar">
      <PlainButton
        disabled={!onTap}
        className="flex min-w-0 flex-1 items-center gap-2.5 rounded-2xl text-start transition-transform duration-150 not-disabled:active:scale-[0.98]"
        feel="select"
        onClick={() => onTap?.()}
      >
        <span className="chess-face" data-turn={running || undefined}>
          {avatar ?? <PersonAvatar person={p.person ?? {}} size={FACE} eager className="block" />}
          <span
            role="img"
            aria-label={t(p.here ? 'ludo.presence.here' : 'ludo.presence.away')}
            className={cn('absolute end-0 -bottom-px size-3 rounded-full ring-2 ring-bg', p.here ? 'bg-live' : 'bg-ink-faint')}
          />
        </span>
        <span className="min-w-0 flex-1">
          <span className="flex items-center gap-1.5">
            <StyledName gold={p.person?.gold} look={p.person?.style ?? undefined} className="h3 truncate">
              {name}
            </StyledName>
            {p.level != null && (
              <span className="tiny shrink-0 rounded-full bg-brand-soft px-2 py-0.5 font-bold text-brand">
                {t('chess.level.short', { n: digits(p.level) })}
              </span>
            )}
          </span>
          <span className="flex h-4.5 items-center gap-1.5">
            <i className="chess-disc" data-color={p.color} />
            <Taken pieces={p.taken} color={p.color === 'w' ? 'b' : 'w'} />
            {p.lead > 0 && (
              <b dir="ltr" className="tiny text-brand">
                +{digits(p.lead)}
              </b>
            )}
          </span>
        </span>
      </PlainButton>
      {clock != null && (
        <span dir="auto" className="chess-clock" data-running={running || undefined} data-low={(running && low) || undefined}>
          {clock}
        </span>
      )}
      {aside}
    </div>
  )
})

/**
 * Renders nothing for an empty list. A piece of the same kind as the one before it is pulled 7px
 * back over it, so three pawns take 15 + 8 + 8 = 31px. This compares neighbours only, so equal
 * pieces must stand next to each other in `pieces`.
 */
const Taken = memo(function Taken({ pieces, color }: { pieces: readonly PieceLetter[]; color: ColorLetter }) {
  return (
    pieces.length > 0 && (
      <span className="chess-taken flex" aria-hidden="true">
        {pieces.map((kind, i) => (
          <span
            // biome-ignore lint/suspicious/noArrayIndexKey: pieces of the same kind look the same
            key={i}
            className={cn('size-[15px]', kind === pieces[i - 1] && '-ms-[7px]')}
          >
            <PieceIcon color={color} kind={kind} />
          </span>
        ))}
      </span>
    )
  )
})
