/*
 * Lets the user step through a finished game next to the engine's verdict on each move.
 * `useReview` takes the review from a cache or requests it, reporting progress meanwhile, and
 * `ReviewedGame` combines it with the ply on show. That ply is the shared state: the arrows and
 * the move list set it, and the board, evaluation bar, grade mark and caption follow from it. Ply
 * 0 is the starting position and ply n the position after n half-moves, so the move and entry of
 * ply n are at index n - 1. The game can be browsed before the review is ready.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { useDigits, useDir, useNum, usePercent, useT } from '#/core/i18n/hooks'
import { clamp } from '#/lib/clamp'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Progress } from '#/ui/kit/screens/Progress'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { cancelReview, engineReview, retryEngineRequest, useEngine } from '../engine/engineDriver'
import type { ReviewGrade } from '../engine/gradeMove'
import type { Review, ReviewEntry } from '../engine/reviewGame'
import { GameLine } from '../rules/gameLine'
import { moveFrom, moveTo } from '../rules/moveWord'
import type { ColorLetter } from '../rules/pieces'
import { type CenterOf, ChessBoard } from './ChessBoard'
import { GRADE_KEYS, GRADE_MARKS, gradeColor, reviewCache, reviewKey } from './chessTables'
import { positionAt } from './positionAt'
import { figurineSan } from './san'
import './chessChrome.css'
import './reviewSheet.css'

interface ChessReviewSheetProps {
  open: boolean
  onClose: () => void
  /** The starting position as FEN. */
  start: string
  /** The game's moves in UCI notation. */
  moves: readonly string[]
  orientation: ColorLetter
}

/** Engine time per position in ms. Less for long games. */
const thinkingTime = (plies: number) => (plies > 90 ? 120 : 220)

/** Shows a finished game with the engine's opinion on each move. */
export function ChessReviewSheet({ open, onClose, start, moves, orientation }: ChessReviewSheetProps) {
  const t = useT()
  useEngine()
  return (
    <Sheet open={open} onClose={onClose} title={t('chess.review.title')} tall fade={false}>
      <ReviewedGame start={start} moves={moves} orientation={orientation} />
    </Sheet>
  )
}

/** The game's review, or its progress from 0 to 1 until it is ready. */
function useReview(start: string, moves: readonly string[]): { review: Review | null; progress: number } {
  // Identifies the game in both the state and the cache. The effect depends on this key and not on
  // the `moves` array, so a new array that yields the same key does not restart the engine.
  const key = reviewKey(start, moves)
  const [state, setState] = useState({ key, review: reviewCache.get(key) ?? null, progress: 0 })
  // After a change of game, the state still belongs to the previous one. For a cached game the
  // effect returns early and never replaces that state, so this fallback is what shows its review.
  const current = state.key === key ? state : { key, review: reviewCache.get(key) ?? null, progress: 0 }
  // An effect event reads the latest `start` and `moves` without making them dependencies of the
  // effect.
  const requestReview = useEffectEvent((onProgress: (done: number, total: number) => void) =>
    engineReview(start, moves, thinkingTime(moves.length), onProgress),
  )
  const count = moves.length
  useEffect(() => {
    if (count === 0 || reviewCache.has(key)) return
    // Belongs to one run of the effect, so a late answer for an earlier game cannot overwrite the
    // state of the current one.
    let dropped = false
    const showProgress = (review: Review | null, progress: number) => {
      if (!dropped) setState({ key, review, progress })
    }
    // With 10 of 40 positions done, the progress is 0.25.
    const startReview = () => requestReview((done, total) => showProgress(null, done / total))
    void retryEngineRequest(startReview, () => !dropped).then((reply) => {
      if (!reply) return
      const review = { moves: reply.moves, accuracy: reply.accuracy }
      // Stored even if the sheet was closed in the meantime, so a finished review is there the
      // next time. Only the state update is skipped then.
      reviewCache.set(key, review)
      showProgress(review, 1)
    })
    return () => {
      // Set before cancelling, so that whatever the cancelling sets off already finds this run
      // dropped and does not try again.
      dropped = true
      cancelReview()
    }
  }, [key, count])
  return current
}

function ReviewedGame({ start, moves, orientation }: Omit<ChessReviewSheetProps, 'open' | 'onClose'>) {
  const t = useT()
  const dir = useDir()
  const { review, progress } = useReview(start, moves)
  const line = new GameLine(start, moves)
  const last = line.moves.length
  // Opens at the final position. The length is kept with the ply to notice when the game has
  // changed.
  const [place, setPlace] = useState({ last, ply: last })
  // A different number of half-moves jumps to the new end, which also keeps `ply` from pointing
  // past a shorter game. React discards this pass and renders again with the new place.
  if (place.last !== last) setPlace({ last, ply: last })
  const { ply } = place
  const showPly = (to: number) => setPlace({ last, ply: to })

  // Undefined at the start and until the review has arrived. The mark, the grade and the better
  // move are then left out, and the evaluation bar stands at its middle.
  const entry = ply > 0 ? review?.moves[ply - 1] : undefined
  const better = entry && betterMove(line, entry)
  // At ply 0 this reads index -1 and gives undefined, which the code below takes as the starting
  // position.
  const move = line.moves[ply - 1]

  const gradeMark = (centerOf: CenterOf) => {
    if (!entry || move === undefined) return null
    // `centerOf` already allows for the board's orientation and converts the square itself, so the
    // raw square of the move is passed. With White at the bottom, h8 has its centre at 0.9375 and
    // 0.0625; the shift would give 0.9875 and 0.0125, which the limits turn into 96% and 4%.
    const { x, y } = centerOf(moveTo(move))
    return (
      <span
        className="review-mark"
        // Keeps the mark inside the board at its edges.
        style={{
          left: `${Math.min(0.96, x + 0.05) * 100}%`,
          top: `${Math.max(0.04, y - 0.05) * 100}%`,
          background: gradeColor(entry.grade),
        }}
      >
        {GRADE_MARKS[entry.grade]}
      </span>
    )
  }

  // The board gets no `onMove`, so it can only be looked at. Its `version` is built from the ply,
  // which makes it read the position again at each step.
  return (
    <div className="review">
      {review ? <SideCards review={review} /> : <Loading progress={progress} />}
      {/* Sticky, so that the board stays visible while the user selects moves below it. */}
      <div className="review-board">
        <div dir="ltr" className="flex gap-4 pe-2">
          <EvaluationBar cp={entry?.cp ?? 0} upsideDown={orientation === 'b'} />
          <div className="min-w-0 flex-1">
            <ChessBoard
              board={positionAt(line, ply)}
              version={`r${ply}`}
              orientation={orientation}
              lastMove={move === undefined ? null : { from: moveFrom(move), to: moveTo(move) }}
              arrows={better ? [{ from: moveFrom(better.move), to: moveTo(better.move), tone: 'better' }] : undefined}
              overlay={gradeMark}
            />
          </div>
        </div>
        {/* Moves go from left to right in both languages, so "next" is always on the right. */}
        <div dir="ltr" className="flex min-h-13 items-center gap-2">
          <IconButton label={t('chess.review.prev')} disabled={ply === 0} onClick={() => showPly(ply - 1)}>
            <ChevronLeft size={22} />
          </IconButton>
          <p dir={dir} className="min-w-0 flex-1 text-center" aria-live="polite">
            {move === undefined ? (
              <span className="text-ink-muted">{t('chess.review.start')}</span>
            ) : (
              <>
                {entry && <b style={{ color: gradeColor(entry.grade) }}>{t(GRADE_KEYS[entry.grade], { n: 1 })} </b>}
                <b dir="ltr" className="inline-block">
                  {figurineSan(line.sans[ply - 1]!)}
                </b>
                {better && (
                  <span className="small block text-ink-muted">
                    {t('chess.review.better')}{' '}
                    <b dir="ltr" className="inline-block text-ink">
                      {better.text}
                    </b>
                  </span>
                )}
              </>
            )}
          </p>
          <IconButton label={t('chess.review.next')} disabled={ply === last} onClick={() => showPly(ply + 1)}>
            <ChevronRight size={22} />
          </IconButton>
        </div>
      </div>
      <MoveList sans={line.sans} entries={review?.moves} shown={ply} onPick={showPly} />
    </div>
  )
}

/**
 * For these grades no alternative is shown, even if the entry names one.
 */
const WELL_PLAYED: readonly ReviewGrade[] = ['best', 'brilliant', 'book']

/** The engine's preferred move; undefined if the played one was good. */
function betterMove(line: GameLine, { ply, better, grade }: ReviewEntry): { move: number; text: string } | undefined {
  if (!better || WELL_PLAYED.includes(grade)) return
  // The alternative replaces the played move, so it needs the position before it: for ply 5, the
  // one after 4 half-moves. Both the parsing and the notation depend on that position.
  const board = positionAt(line, ply - 1)
  const move = board.parseUci(better)
  // A result of 0 from the parser counts as no move, so neither arrow nor text appears.
  return move === 0 ? undefined : { move, text: figurineSan(board.san(move)) }
}

function Loading({ progress }: { progress: number }) {
  const t = useT()
  const percent = usePercent()
  return (
    <div className="flex flex-col gap-2 text-center">
      <Progress aria-label={t('chess.review.title')} value={Math.round(progress * 100)} />
      <p className="small text-ink-muted">{t('chess.review.loading', { p: percent(Math.round(progress * 100)) })}</p>
    </div>
  )
}

/** White's share of the bar in percent. */
const whiteShare = (cp: number) => clamp(50 + 50 * (2 / (1 + Math.exp(-0.004 * cp)) - 1), 4, 96)

/**
 * The fill is pushed down by the share that White lacks. A `cp` of 0 gives 50%, and 200 gives
 * about 69%, so the fill moves down by 31%. The share stays between 4 and 96, which leaves a strip
 * of both sides visible in a decided game. Turning the bar by 180 degrees puts Black's part at the
 * bottom, as on the board.
 */
const EvaluationBar = ({ cp, upsideDown }: { cp: number; upsideDown: boolean }) => (
  <div aria-hidden="true" className={cn('review-bar', upsideDown && 'rotate-180')}>
    <i style={{ transform: `translateY(${100 - whiteShare(cp)}%)` }} />
  </div>
)

/**
 * Also sets the order of the counts on the cards. Other grades, such as book moves, are not
 * listed.
 */
const COUNTED: readonly ReviewGrade[] = ['brilliant', 'best', 'inaccuracy', 'mistake', 'blunder']

function SideCards({ review }: { review: Review }) {
  const t = useT()
  const num = useNum()
  const percent = usePercent()
  return (
    <div className="flex gap-2.5">
      {(['w', 'b'] as const).map((side) => {
        // Plies count from 1, so 1, 3 and 5 go to White's card and 2, 4 and 6 to Black's.
        const sideMoves = review.moves.filter(({ ply }) => (ply % 2 === 1) === (side === 'w'))
        const counts = COUNTED.map((grade) => ({ grade, count: sideMoves.filter((entry) => entry.grade === grade).length }))
        return (
          <section key={side} className="min-w-0 flex-1 rounded-card bg-fill p-3">
            <h3 className="small flex items-center gap-1.5 font-bold">
              <i className="chess-disc" data-color={side} />
              {t(side === 'w' ? 'chess.colour.w' : 'chess.colour.b')}
            </h3>
            <p className="mt-1 flex items-baseline gap-1.5">
              <b className="text-[24px] leading-8">{percent(Math.round(review.accuracy[side]))}</b>
              <span className="small text-ink-muted">{t('chess.review.accuracy')}</span>
            </p>
            <p className="mt-1.5 flex flex-wrap gap-1">
              {counts.map(
                ({ grade, count }) =>
                  count > 0 && (
                    <span key={grade} className="review-count tiny" style={{ color: gradeColor(grade) }}>
                      {num(count)} {t(GRADE_KEYS[grade], { n: count })}
                    </span>
                  ),
              )}
            </p>
          </section>
        )
      })}
    </div>
  )
}

/**
 * Unlike `COUNTED`, this leaves out the best moves, so that the list highlights the exceptional
 * ones and the errors.
 */
const UNDERLINED: readonly ReviewGrade[] = ['brilliant', 'inaccuracy', 'mistake', 'blunder']

interface MoveListProps {
  sans: readonly string[]
  /**
   * Missing until the review is ready; the moves can be selected by then, but have no underlines.
   */
  entries?: readonly ReviewEntry[]
  /**
   * A ply, so 0 marks no move as current.
   */
  shown: number
  onPick: (ply: number) => void
}

/**
 * Button i stands for ply i + 1. Even indexes begin a numbered pair: index 4 shows "3." and index
 * 5 shows no number.
 */
function MoveList({ sans, entries, shown, onPick }: MoveListProps) {
  const digits = useDigits()
  return (
    <div dir="ltr" className="flex flex-wrap gap-1">
      {sans.map((san, i) => {
        const grade = entries?.[i]?.grade
        // The current move gets no underline, as it is marked through `aria-current` instead.
        const underlined = i + 1 !== shown && grade && UNDERLINED.includes(grade)
        return (
          <PlainButton
            // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the move
            key={i}
            aria-current={i + 1 === shown || undefined}
            className="review-ply small"
            style={underlined ? { backgroundImage: `linear-gradient(${gradeColor(grade)} 0 0)` } : undefined}
            onClick={() => onPick(i + 1)}
          >
            {i % 2 === 0 && <span className="opacity-60">{digits(i / 2 + 1)}.</span>} {figurineSan(san)}
          </PlainButton>
        )
      })}
    </div>
  )
}
