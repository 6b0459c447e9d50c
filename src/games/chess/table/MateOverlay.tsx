/*
 * Shows a modal dialog with the mate word, a line for the winner, the number of moves and a button
 * that hands control back through `onContinue`. Mounting it plays the mate sound with a haptic,
 * and a timer adds the win or lose sound. The component keeps no state of its own, so its parent
 * decides when it appears and goes.
 */
import { useEffect, useRef } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { Button } from '#/ui/kit/buttons/Button'
import { useFocusTrap } from '#/ui/kit/sheets/trapFocus'
import { playChessSound } from './chessSound'
import './chessTheme.css'
import './mateOverlay.css'

/** The winner. `white` and `black` are for spectators. */
type MateBy = 'you' | 'them' | 'white' | 'black'

interface MateOverlayProps {
  who: MateBy
  /** Full moves, each with one ply per side. */
  moves: number
  onContinue: () => void
}

const LINES: Record<MateBy, TextKey> = {
  you: 'chess.mate.you',
  them: 'chess.mate.them',
  white: 'chess.mate.whiteWon',
  black: 'chess.mate.blackWon',
}

/** After the word's animation. */
const FANFARE_MS = 1900

/** Announces a checkmate, before the result sheet opens. */
export function MateOverlay({ who, moves, onContinue }: MateOverlayProps) {
  const t = useT()
  const num = useNum()
  const dialog = useRef<HTMLDivElement>(null)
  // Only `them` is a defeat. Spectators, with `white` or `black`, get the same sound and haptic as
  // a winner.
  const lost = who === 'them'

  // Runs on mounting and again only if `lost` changes, so a new `onContinue` doesn't replay the
  // sounds. The cleanup cancels the second sound if the overlay is gone before it is due.
  useEffect(() => {
    playChessSound('mate')
    haptic(lost ? 'error' : 'success')
    const timer = setTimeout(() => playChessSound(lost ? 'lose' : 'win'), FANFARE_MS)
    return () => clearTimeout(timer)
  }, [lost])
  useFocusTrap(dialog, { before: null })

  return (
    <div ref={dialog} role="dialog" aria-modal="true" aria-label={t('chess.mate.word')} tabIndex={-1} className="mate">
      <div className="mate-veil" />
      <p className="mate-word">
        <span>{t('chess.mate.word')}</span>
      </p>
      <div className="mate-words">
        <h2 className="h1 mate-rise [--after:1750ms]">
          {t(LINES[who])}
          {moves > 0 && <span className="block font-normal opacity-70">{t('chess.mate.inMoves', { n: num(moves) })}</span>}
        </h2>
        <p className="small mate-rise mx-auto mt-2.5 max-w-78 opacity-85 [--after:2300ms]">{t('chess.mate.fact')}</p>
        <Button
          variant="primary"
          size="lg"
          className="mate-rise mt-5.5 w-full max-w-65 bg-cosmic text-white [--after:2900ms]"
          onClick={onContinue}
        >
          {t('chess.mate.continue')}
        </Button>
      </div>
    </div>
  )
}
