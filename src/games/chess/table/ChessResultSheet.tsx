/*
 * Presents the end of a game in a sheet: the outcome with its picture, the reason and length, the
 * earnings, and buttons to review, play again or leave. Most of the content is read from a copy of
 * the props taken while the sheet was open, whereas `open`, `onExit` and `rematch` come from the
 * current props. The outcome decides much of the rest, since a void game shows no length, earnings
 * or review button.
 */
import { ChartNoAxesColumn, RotateCcw } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { PrizeArt } from '#/rewards/celebrations/PrizeArt'
import { useMyStyle } from '#/rewards/style/styleStore'
import { TOY_ART } from '#/rewards/toys'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { EarnedChips } from '../../platform/end/EarnedChips'
import { type EndButton, EndButtons } from '../../platform/end/EndButtons'
import { EndToy } from '../../platform/end/EndHero'
import { ResultTitle } from '../../platform/end/ResultTitle'
import type { Rematch } from '../../platform/lobby/useRematch'
import { victoryConfetti } from '../../platform/style/victoryConfetti'
import { type ChessEndReason, type ChessOutcome, REASON_KEYS, RESULT_KEYS } from './chessTables'

interface ChessResultSheetProps {
  open: boolean
  outcome: ChessOutcome
  reason?: ChessEndReason | null
  /** Number of half-moves played. */
  plies: number
  /** The user's earnings. */
  coins?: number | null
  xp?: number | null
  /** The daily limit of coins was already reached. */
  capped?: boolean
  /**
   * A short line in a pill under the title; nothing is rendered when it is null or empty.
   */
  note?: string | null
  /** Buttons without a callback are hidden. */
  onReview?: () => void
  /**
   * Ignored as long as `rematch` supplies a main button.
   */
  onAgain?: () => void
  againLabel?: string
  /** Replaces `onAgain` after a game against another user. */
  rematch?: Rematch
  /** Also called when the sheet is closed in another way. */
  onExit: () => void
  /**
   * Placed below the earnings. They belong to the held props, so they stop updating once `open` is
   * false.
   */
  children?: ReactNode
}

export function ChessResultSheet(props: ChessResultSheetProps) {
  const t = useT()
  const num = useNum()
  const look = useMyStyle()
  // The next game may start while the sheet is closing, so it keeps showing the previous result.
  const [held, hold] = useState(props)
  // Setting state while rendering makes React repeat the render at once with the same props
  // object, so the second pass finds them equal and stops. When `open` turns false, the copy stays
  // as it was.
  if (props.open && held !== props) hold(props)
  const { outcome, reason, plies, coins, xp, capped, note, onReview, onAgain, againLabel, children } = held
  // These must not come from the held copy: its `open` would stay true, and the sheet could never
  // close.
  const { open, onExit, rematch } = props
  // Undefined if there is neither a rematch button nor `onAgain`. Exit then becomes the main
  // button instead of the secondary one.
  const again: EndButton | undefined =
    rematch?.main ?? (onAgain && { label: againLabel ?? t('chess.result.again'), icon: <RotateCcw size={19} />, onClick: onAgain })
  const exit = { label: t('chess.result.exit'), onClick: onExit }
  const begun = outcome !== 'void'
  const won = outcome === 'win'
  // Two half-moves make one move, rounded up, so 41 plies are shown as 21 moves. Missing parts are
  // falsy and get filtered out before joining, which avoids a stray separator.
  const line = [reason && t(REASON_KEYS[reason]), begun && plies > 0 && t('chess.result.moves', { n: num(Math.ceil(plies / 2)) })]
  return (
    <Sheet
      open={open}
      onClose={onExit}
      title={t(RESULT_KEYS[outcome])}
      className="end-sheet"
      header={
        <PrizeArt tone={won ? 'gold' : 'brand'} confetti={won ? victoryConfetti(look, 'pop') : undefined}>
          {won ? <EndToy src={TOY_ART.trophy} size={140} /> : <King falling={outcome === 'lose'} />}
        </PrizeArt>
      }
    >
      <div className="end-sheet-body flex flex-col gap-5 text-center">
        <div className="flex flex-col items-center gap-3.5">
          <div>
            <ResultTitle as="h2" lost={outcome === 'lose'}>
              {t(RESULT_KEYS[outcome])}
            </ResultTitle>
            <p className="text-ink-muted">{line.filter(Boolean).join(' · ')}</p>
          </div>
          {note && <p className="small rounded-full bg-brand-soft px-3.5 py-1 font-bold text-brand">{note}</p>}
          {begun && <EarnedChips coins={coins} xp={xp} />}
          {capped && <p className="small text-ink-muted">{t('chess.result.capped')}</p>}
          {children}
        </div>
        <div className="flex flex-col gap-2.5">
          {onReview && begun && plies > 1 && (
            <Button variant="tonal" size="lg" block icon={<ChartNoAxesColumn size={20} />} onClick={onReview}>
              {t('chess.result.review')}
            </Button>
          )}
          {again ? <EndButtons {...rematch} main={again} leave={exit} /> : <EndButtons main={exit} />}
        </div>
      </div>
    </Sheet>
  )
}

/**
 * Stands in for the trophy after any outcome but a win, and is tilted after a loss. The empty
 * `alt` hides it from screen readers, as the title already tells the result.
 */
const King = ({ falling }: { falling: boolean }) => (
  <img
    src="/game/chess/king.webp"
    alt=""
    width={136}
    height={136}
    draggable={false}
    className={cn('end-toy object-contain', falling && '-rotate-18')}
  />
)
