/*
 * Runs a match between the user and the bot on top of the shared table controls. The match rules
 * return a new state and events, which `applyResult` puts into the table's store. An action of the
 * user starts `runWithBot`, which then asks `nextBotAction` again and again until the bot has
 * nothing to do. Everything reads the store afresh after a pause, as the state may have changed
 * meanwhile. The `busy` flag keeps the user from rolling, moving or doubling while such a chain
 * runs.
 */
import { haptic } from '#/core/device/haptics'
import type { NardSide } from '../rules/nardBoard'
import {
  canDouble,
  type NardResult,
  nardCommit,
  nardDouble,
  nardDrop,
  nardNextGame,
  nardOpening,
  nardResign,
  nardRoll,
  nardTake,
  newNardMatch,
} from '../rules/nardMatch'
import type { NardStep } from '../rules/nardMoves'
import { bumpNardStat, type NardStats, noNardStats } from '../rules/nardStats'
import { createNardControls, type NardActions } from '../table/nardTable'
import { botShouldDouble, botTakes, type NardLevel, nardBotMove } from './nardBot'

/**
 * In milliseconds. `step` is waited before each checker the bot moves, and `settle` after the last
 * one.
 */
export const NARD_BOT_TIMING = { think: 650, tumble: 820, step: 430, settle: 380, blocked: 1400, answer: 1100 }

/**
 * The sides also serve as positions in pairs: `stats.turns[0]` is the user's count.
 */
const ME = 0
const BOT = 1

/** Rolls a fair die. */
export function nardDie(): number {
  const byte = new Uint8Array(1)
  // 252 is the highest multiple of 6 in a byte. Using the values above would favour low faces.
  do crypto.getRandomValues(byte)
  while (byte[0]! >= 252)
  // The 252 remaining values give each face 42 of them: 0 becomes 1, and 251 becomes 6.
  return 1 + (byte[0]! % 6)
}

/** A match on this phone, against the bot. It is neither stored nor sent to the server. */
export function startNardPractice(level: NardLevel, target: number, die: () => number = nardDie) {
  const controls = createNardControls(newNardMatch(target))
  const { table, pause, showMessage, throwDice } = controls
  const { getState: now, setState: set } = table
  set({ ready: true })

  const countStat = (counter: keyof NardStats, side: NardSide, by = 1) =>
    set(({ stats }) => ({ stats: bumpNardStat(stats, counter, side, by) }))

  // The state is stored first, so the end of a game is played on a table that already has the
  // result.
  function applyResult({ state, events }: NardResult): void {
    set({ state })
    for (const event of events) if (event.t === 'game') controls.playGameEnd(event.result.winner)
  }

  async function rollDice(side: NardSide, dice: [number, number]): Promise<void> {
    await throwDice(side, dice, NARD_BOT_TIMING.tumble)
    if (dice[0] === dice[1]) countStat('doubles', side)
  }

  /** Rolls for the side to move. Returns false if it can't move. */
  async function rollTurn(side: NardSide): Promise<boolean> {
    const dice: [number, number] = [die(), die()]
    await rollDice(side, dice)
    // The result is kept back until the message has been shown. If it were stored at once, the
    // turn would pass while the user still reads why.
    const { state, events } = nardRoll(now().state, ...dice)
    const blocked = events.some(({ t }) => t === 'blocked')
    if (blocked) {
      showMessage(side === ME ? 'nard.blocked' : 'nard.theyBlocked')
      if (side === ME) haptic('warning')
      await pause(NARD_BOT_TIMING.blocked)
      // A blocked turn never reaches `commitMove`, so it is counted here.
      countStat('turns', side)
    }
    set(blocked ? { state, dice: null } : { state })
    return !blocked
  }

  async function playOpening(): Promise<void> {
    const [mine, its] = [die(), die()]
    // A tie is thrown as the user's, so its double counts for the user as well.
    await rollDice(its > mine ? BOT : ME, [mine, its])
    const opened = nardOpening(now().state, mine, its)
    applyResult(opened)
    // The phase stays at the opening, so the user has to roll again. No sample is added before the
    // opening is decided.
    if (mine === its) return showMessage('nard.opening.tie')
    showMessage(opened.state.turn === ME ? 'nard.opening.you' : 'nard.opening.them')
    controls.addSample(ME, false)
  }

  function commitMove(side: NardSide, steps: readonly NardStep[]): void {
    applyResult(nardCommit(now().state, steps))
    countStat('turns', side)
    countStat('hits', side, steps.filter(({ hit }) => hit).length)
    controls.addSample(
      side,
      steps.some(({ hit }) => hit),
    )
    // The message of the opening would stay into the user's turn.
    set({ dice: null, say: null })
  }

  // The steps are first only shown, one after another. The match state changes in `commitMove`,
  // once all of them are on the board.
  async function playBotMove(): Promise<void> {
    const { board, dice } = now().state
    const steps = nardBotMove(board, BOT, dice, level)
    for (const step of steps) {
      await pause(NARD_BOT_TIMING.step)
      controls.showStep(BOT, step)
    }
    await pause(NARD_BOT_TIMING.settle)
    commitMove(BOT, steps)
  }

  async function answerDouble(): Promise<void> {
    await pause(NARD_BOT_TIMING.answer)
    const { state } = now()
    const accepts = botTakes(state.board, BOT)
    applyResult(accepts ? nardTake(state, BOT) : nardDrop(state, BOT))
    showMessage(accepts ? 'nard.double.took' : 'nard.double.dropped')
  }

  async function playBotTurn(): Promise<void> {
    // After an opening that the bot has won, the phase is already `move` and the dice are set.
    // Doubling and rolling are then skipped.
    if (now().state.phase === 'roll') {
      await pause(NARD_BOT_TIMING.think)
      const { state } = now()
      if (level !== 'easy' && canDouble(state, BOT) && botShouldDouble(state.board, BOT)) {
        applyResult(nardDouble(state, BOT))
        showMessage('nard.double.offer')
        haptic('warning')
        // The phase is now `cube` with the bot's own offer, for which `nextBotAction` returns
        // null. The chain ends, and the user can answer.
        return
      }
      if (!(await rollTurn(BOT))) return
    }
    await playBotMove()
  }

  /** The bot's next action; null if it has none. */
  function nextBotAction(): (() => Promise<void>) | null {
    const { phase, turn, offer } = now().state
    // `offer` is the side that doubled, so the bot answers only the user's offer.
    if (phase === 'cube') return offer === ME ? answerDouble : null
    return turn === BOT && (phase === 'roll' || phase === 'move') ? playBotTurn : null
  }

  /** Runs an action, then the bot's actions that follow. The table is busy until they have finished. */
  async function runWithBot(firstAction: (() => Promise<unknown>) | null): Promise<void> {
    set({ busy: true })
    // The next action is chosen from the state that the last one left. If the user's roll is
    // blocked, for example, `rollTurn` is followed by `playBotTurn`, and the loop ends when the
    // user is to roll.
    for (let action = firstAction; action; action = nextBotAction()) await action()
    set({ busy: false })
  }

  const act: NardActions = {
    roll() {
      const { busy, state } = now()
      if (busy) return
      if (state.phase === 'opening') void runWithBot(playOpening)
      else if (state.phase === 'roll' && state.turn === ME) void runWithBot(() => rollTurn(ME))
    },
    step(step) {
      if (!now().busy) controls.step(step)
    },
    undo() {
      if (!now().busy) controls.undo()
    },
    commit() {
      const { busy, state } = now()
      if (busy || state.phase !== 'move' || state.turn !== ME) return
      commitMove(ME, controls.takePlayedSteps())
      // If the move has ended the game, there is no next action, and the table is free again at
      // once.
      void runWithBot(nextBotAction())
    },
    double() {
      const { busy, state } = now()
      if (busy || !canDouble(state, ME)) return
      applyResult(nardDouble(state, ME))
      showMessage('nard.double.wait')
      haptic('medium')
      void runWithBot(answerDouble)
    },
    take() {
      const { state } = now()
      if (state.phase !== 'cube' || state.offer !== BOT) return
      applyResult(nardTake(state, ME))
      // The bot doubled before its roll, so its turn now goes on.
      void runWithBot(nextBotAction())
    },
    drop() {
      const { state } = now()
      if (state.phase === 'cube' && state.offer === BOT) applyResult(nardDrop(state, ME))
    },
    resign() {
      const { state } = now()
      if (state.phase !== 'over') applyResult(nardResign(state, ME))
    },
    next() {
      const { state } = now()
      // A new match starts with empty samples and stats. The next game of the same match passes
      // neither.
      if (state.phase === 'over') controls.resetBoard(newNardMatch(target), { samples: [], stats: noNardStats() })
      else if (state.phase === 'gameover') controls.resetBoard(nardNextGame(state))
    },
  }

  // `leave` clears the timers that the pauses wait for, so a running chain goes no further.
  return { table, act, leave: controls.clearTimers }
}
