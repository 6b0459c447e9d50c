/*
 * Runs a game against the engine as a React hook. The stored list of moves is the source from
 * which the board, the verdict and the side to move are derived. On the bot's turn, an effect
 * requests a move and adds it through the same record update as the user's moves, which hands the
 * turn back. Another effect stores the record, or null once the game is over. Hints and pending
 * bot moves belong to one particular moves array, so a new array makes them void.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { whenIdle } from '#/lib/whenIdle'
import { engineHint, engineMove, prepareEngine, retryEngineRequest, useEngine } from '../engine/engineDriver'
import { START_FEN } from '../rules/board'
import { GameLine } from '../rules/gameLine'
import type { ColorLetter } from '../rules/pieces'
import { squareIndex } from '../rules/squares'
import type { Verdict } from '../rules/verdict'
import type { BoardArrow } from '../table/BoardArrows'
import { useChessStore } from '../table/chessSettingsStore'
import { playChessSound } from '../table/chessSound'
import type { ChessOutcome } from '../table/chessTables'
import { sanSoundKind } from '../table/san'
import { type BotGameRecord, newBotGame, takeBack } from './botGame'

/** Minimum duration of the bot's turn in ms, random between 450 and 950, so that it seems to think. */
const randomThinkingTime = () => 450 + Math.random() * 500
const HINT_MS = 600

interface BotGame {
  record: BotGameRecord
  resigned: boolean
  /** Increases with every new position. */
  version: number
}

const otherColor = (color: ColorLetter): ColorLetter => (color === 'w' ? 'b' : 'w')

/**
 * Judges the result from the user's side; an unfinished game is 'void'. For '0-1' and Black, both
 * comparisons are false and therefore equal, which gives 'win'.
 */
function outcomeOf(verdict: Verdict, color: ColorLetter, resigned: boolean): ChessOutcome {
  if (resigned) return 'lose'
  if (!verdict.over) return 'void'
  if (verdict.result === '1/2-1/2') return 'draw'
  return (verdict.result === '1-0') === (color === 'w') ? 'win' : 'lose'
}

/** A game against the engine, stored after every move until it ends. */
export function useBotGame(open: () => BotGameRecord) {
  useEngine()
  useEffect(() => whenIdle(prepareEngine), [])
  // React takes only the initial state from `open`, so passing a different function later doesn't
  // change the game.
  const [{ record, resigned, version }, setGame] = useState<BotGame>(() => ({ record: open(), resigned: false, version: 0 }))
  const [thinking, setThinking] = useState(false)
  /** Only valid for the position after `moves`. Without an arrow, the engine is still searching. */
  const [hint, setHint] = useState<{ moves: readonly string[]; arrow?: BoardArrow } | null>(null)

  const { moves, colour, level } = record
  const line = new GameLine(START_FEN, moves)
  const verdict = line.board.verdict()
  const over = verdict.over || resigned
  const yourTurn = !over && line.turn === colour
  const botsTurn = !over && line.turn !== colour
  const outcome = outcomeOf(verdict, colour, resigned)

  // For Black, the computer begins.
  const hasMoved = moves.length > Number(colour === 'b')
  // `startedAt` identifies the game. Another game in the store is overwritten only from the first
  // move on for White and from the second for Black, because the bot's opening move doesn't count
  // as the user's.
  useEffect(() => {
    const { local, saveLocal } = useChessStore.getState()
    // An unfinished game stays until the user has moved in the new one.
    if (hasMoved || !local?.moves.length || local.startedAt === record.startedAt) saveLocal(over ? null : record)
  }, [record, over, hasMoved])

  // Merges into the latest state instead of the rendered one. Changed moves must come as a new
  // array, because the bot's effect and the hints compare it by identity.
  const updateRecord = (next: Partial<BotGameRecord>) =>
    setGame((game) => ({ ...game, record: { ...game.record, ...next }, version: game.version + 1 }))

  const playBotMove = useEffectEvent((uci: string) => {
    const san = new GameLine(START_FEN, moves).play(uci)
    if (san === null) return
    playChessSound(sanSoundKind(san))
    if (/[+#]/.test(san)) haptic('warning')
    updateRecord({ moves: [...moves, uci] })
  })
  useEffect(() => {
    if (!botsTurn) return
    let timer: ReturnType<typeof setTimeout>
    // The cleanup sets this to false, which ends the retries and turns a late answer into null, so
    // that no timer starts for it.
    let awaited = true
    // The search counts towards the thinking time. If 700 ms are drawn and the reply takes 300,
    // the move follows after another 400; after a longer search, the delay is 0.
    const requestedAt = performance.now()
    setThinking(true)
    const requestBotMove = () => engineMove(START_FEN, moves, level)
    void retryEngineRequest(requestBotMove, () => awaited).then((reply) => {
      if (!reply) return
      timer = setTimeout(
        () => {
          setThinking(false)
          playBotMove(reply.uci)
        },
        Math.max(0, randomThinkingTime() - (performance.now() - requestedAt)),
      )
    })
    // Also runs when the user undoes a move or resigns while the bot is thinking, so that no reply
    // to the old position is played. `timer` may still be unset, which clearTimeout ignores.
    return () => {
      awaited = false
      clearTimeout(timer)
      setThinking(false)
    }
  }, [botsTurn, moves, level])

  return {
    record,
    line,
    version,
    verdict,
    outcome,
    over,
    resigned,
    yourTurn,
    thinking,
    arrows: hint?.moves === moves && hint.arrow ? [hint.arrow] : undefined,

    play(uci: string): void {
      if (!yourTurn) return
      const san = new GameLine(START_FEN, moves).play(uci)
      playChessSound(san === null ? 'illegal' : sanSoundKind(san))
      if (san !== null) updateRecord({ moves: [...moves, uci] })
    },
    // After e2e4 e7e5, White loses both moves; while the bot is still thinking about e2e4, only
    // that one goes.
    undo: () => updateRecord({ moves: takeBack(moves, colour), undos: record.undos + 1 }),
    async askHint(): Promise<void> {
      // Ignores another tap while the search for this position is running.
      if (hint?.moves === moves && !hint.arrow) return
      setHint({ moves })
      const reply = await engineHint(START_FEN, moves, HINT_MS)
      const arrow = reply?.uci
        ? ({ from: squareIndex(reply.uci.slice(0, 2)), to: squareIndex(reply.uci.slice(2, 4)), tone: 'hint' } as const)
        : undefined
      // Leaves a hint for a newer position alone. Without a move from the engine, the hint becomes
      // null, so that the user can ask again.
      setHint((now) => (now?.moves === moves ? arrow && { moves, arrow } : now) ?? null)
      // If the user has moved meanwhile, the hint doesn't count.
      if (arrow)
        setGame((game) => (game.record.moves === moves ? { ...game, record: { ...game.record, hints: game.record.hints + 1 } } : game))
    },
    // Keeps the moves, but makes `over` true, which cancels a pending bot move and stores null.
    resign: () => setGame((game) => ({ ...game, resigned: true })),
    /** Starts a new game with the other colour. After a win, it is one level higher. */
    startNextGame(): void {
      const next = outcome === 'win' ? Math.min(10, level + 1) : level
      useChessStore.getState().setLevel(next)
      setGame({ record: newBotGame(next, otherColor(colour)), resigned: false, version: version + 1 })
    },
  }
}
