import { Flag, Lightbulb, Undo2 } from 'lucide-react'
import { useState } from 'react'
import { Board } from '#/games/chess/rules/board'
import { GameLine } from '#/games/chess/rules/gameLine'
import { moveFrom, moveTo } from '#/games/chess/rules/moveWord'
import { squareIndex } from '#/games/chess/rules/squares'
import { CheckBubble } from '#/games/chess/table/CheckBubble'
import { ChessActionButton } from '#/games/chess/table/ChessActionButton'
import { ChessBoard } from '#/games/chess/table/ChessBoard'
import { ChessPlayerBar } from '#/games/chess/table/ChessPlayerBar'
import { ChessResultSheet } from '#/games/chess/table/ChessResultSheet'
import { ChessReviewSheet } from '#/games/chess/table/ChessReviewSheet'
import { ChessSettingsSheet } from '#/games/chess/table/ChessSettingsSheet'
import type { ChessOutcome } from '#/games/chess/table/chessTables'
import { MateOverlay } from '#/games/chess/table/MateOverlay'
import { MoveStrip } from '#/games/chess/table/MoveStrip'
import { Button } from '#/ui/kit/buttons/Button'
import { Example, Row } from './Example'

const noop = () => {}
const asked = new URLSearchParams(location.search).get('open')
const MOVES = 'e2e4 e7e5 g1f3 d7d6 d2d4 c8g4 d4e5 g4f3 d1f3 d6e5 f1c4 g8f6 f3b3 d8e7 b1c3 c7c6 c1g5 b7b5 c3b5 c6b5 c4b5 b8d7'.split(' ')
const START = new Board().fen()

/** The computer plays against itself. */
function Play({ fen }: { fen: string }) {
  const [line, setLine] = useState(() => new GameLine(fen))
  const move = line.moves.at(-1)
  const { board } = line
  const king = board.kings[board.turn >> 3]!
  return (
    <ChessBoard
      board={board}
      version={line.moves.join()}
      interactive={line.turn}
      onMove={(uci) => setLine(new GameLine(fen, [...line.ucis(), uci]))}
      lastMove={move === undefined ? null : { from: moveFrom(move), to: moveTo(move) }}
      overlay={(centerOf) => board.inCheck() && <CheckBubble {...centerOf(king)} ply={line.moves.length} />}
      ariaLabel="board"
    />
  )
}

const SHEETS = ['win', 'lose', 'draw', 'void', 'review', 'settings', 'mate'] as const

export default function Chess() {
  const [open, setOpen] = useState<string | null>(asked)
  const closeSheet = () => setOpen(null)
  const { board, sans } = new GameLine(START, MOVES)
  return (
    <>
      <Example title="ChessResultSheet, ChessReviewSheet, ChessSettingsSheet, MateOverlay">
        <Row>
          {SHEETS.map((name) => (
            <Button key={name} size="sm" onClick={() => setOpen(name)}>
              {name}
            </Button>
          ))}
        </Row>
      </Example>
      <Example title="ChessBoard" note="to play on; a pawn is about to arrive">
        <div className="mx-auto w-80 py-3">
          <Play fen="r1bqk2r/pP1p1ppp/2n5/2b1p3/4P1n1/5N2/P1PP1PPP/RNBQKB1R w KQkq - 0 1" />
        </div>
      </Example>
      <Example title="ChessBoard" note="to look at, from the other side, with arrows">
        <div className="mx-auto w-80 py-3">
          <ChessBoard
            board={board}
            version="arrows"
            orientation="b"
            arrows={[
              { from: squareIndex('b5'), to: squareIndex('d7'), tone: 'threat' },
              { from: squareIndex('e7'), to: squareIndex('b4'), tone: 'hint' },
              { from: squareIndex('a8'), to: squareIndex('d8'), tone: 'better' },
            ]}
          />
        </div>
      </Example>
      <Example title="ChessPlayerBar, MoveStrip, ChessActionButton">
        <div className="-mx-2 flex flex-col gap-2">
          <ChessPlayerBar
            p={{ name: 'Arash', level: 52, color: 'b', here: true, taken: ['n', 'p', 'p', 'p'], lead: 2 }}
            clock="02:47"
            onTap={noop}
          />
          <ChessPlayerBar p={{ name: '', level: 34, color: 'w', here: false, taken: ['q', 'p'], lead: 0 }} clock="03:12" running you />
          <ChessPlayerBar p={{ name: 'Sara', color: 'w', here: true, taken: [], lead: 0 }} clock="9.4" running low />
          <MoveStrip sans={sans} at={sans.length} onPick={noop} />
          <div className="flex gap-2">
            <ChessActionButton icon={<Lightbulb size={21} />} label="brand" tone="brand" badge="2" onClick={noop} />
            <ChessActionButton icon={<Undo2 size={21} />} label="plain" onClick={noop} />
            <ChessActionButton icon={<Undo2 size={21} />} label="disabled" disabled onClick={noop} />
            <ChessActionButton icon={<Flag size={21} />} label="danger" tone="danger" onClick={noop} />
          </div>
        </div>
      </Example>
      <ChessResultSheet
        open={['win', 'lose', 'draw', 'void'].includes(open ?? '')}
        outcome={(open ?? 'win') as ChessOutcome}
        reason={open === 'void' ? 'aborted' : 'resign'}
        plies={47}
        coins={25}
        xp={60}
        onReview={() => setOpen('review')}
        onAgain={closeSheet}
        onExit={closeSheet}
      />
      <ChessReviewSheet open={open === 'review'} onClose={closeSheet} start={START} moves={MOVES} orientation="w" />
      <ChessSettingsSheet open={open === 'settings'} onClose={closeSheet} />
      {open === 'mate' && <MateOverlay who="you" moves={24} onContinue={closeSheet} />}
    </>
  )
}
