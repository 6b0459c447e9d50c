/*
 * Runs a match between the player and a bot, with dice rolled on the device. The functions of the
 * rules turn the table's state into a new one, which `take` puts on the table. After an action of
 * the player, `run` keeps asking `botsPart` what the bot has to do and awaits it, until there is
 * nothing left. `busy` is set all that while and holds back rolling, moving and doubling.
 */
import { haptic } from '#/core/device/haptics'
import type { NardSide } from './nardBoard'
import { botShouldDouble, botTakes, type NardLevel, nardBotMove } from './nardBot'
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
} from './nardMatch'
import type { NardStep } from './nardMoves'
import { bumpNardStat, type NardStats, noNardStats } from './nardStats'
import { type NardActions, nardHands } from './nardTable'

export const NARD_BOT_TIMING = { think: 650, tumble: 820, step: 430, settle: 380, blocked: 1400, answer: 1100 }

const ME = 0
const BOT = 1

/** Rolls a fair die. */
export function nardDie(): number {
  const byte = new Uint8Array(1)
  // 252 is the highest multiple of 6 in a byte. Using the values above would favour low faces.
  do crypto.getRandomValues(byte)
  while (byte[0]! >= 252)
  // The 252 accepted values give each face 42 times: 0 becomes 1, and 251 leaves a remainder of 5
  // and becomes 6.
  return 1 + (byte[0]! % 6)
}

/** A match on this phone, against the bot. It is neither stored nor sent to the server. */
export function startNardPractice(level: NardLevel, target: number, die: () => number = nardDie) {
  const hands = nardHands(newNardMatch(target))
  const { table, pause, say, throwDice } = hands
  const { getState: now, setState: set } = table
  set({ ready: true })

  const count = (counter: keyof NardStats, side: NardSide, by = 1) =>
    set(({ stats }) => ({ stats: bumpNardStat(stats, counter, side, by) }))

  // Sets only the state, not the layout, which the steps shown before have already brought up to
  // date.
  function take({ state, events }: NardResult): void {
    set({ state })
    for (const event of events) if (event.t === 'game') hands.ring(event.result.winner)
  }

  async function roll(side: NardSide, dice: [number, number]): Promise<void> {
    await throwDice(side, dice, NARD_BOT_TIMING.tumble)
    if (dice[0] === dice[1]) count('doubles', side)
  }

  /** Rolls for the side to move. Returns false if it can't move. */
  async function rollTurn(side: NardSide): Promise<boolean> {
    const dice: [number, number] = [die(), die()]
    await roll(side, dice)
    // The dice are drawn before the throw is shown, but the rules get them only once they have
    // landed.
    const { state, events } = nardRoll(now().state, ...dice)
    const blocked = events.some(({ t }) => t === 'blocked')
    if (blocked) {
      say(side === ME ? 'nard.blocked' : 'nard.theyBlocked')
      if (side === ME) haptic('warning')
      await pause(NARD_BOT_TIMING.blocked)
      count('turns', side)
    }
    // A blocked side keeps the old state during the pause, so its dice stay in sight until the new
    // state comes.
    set(blocked ? { state, dice: null } : { state })
    return !blocked
  }

  async function open(): Promise<void> {
    const [mine, its] = [die(), die()]
    // The higher die decides whose throw it looks like: with 2 against 5 it is the bot's, though
    // the player's die still comes first.
    await roll(its > mine ? BOT : ME, [mine, its])
    const opened = nardOpening(now().state, mine, its)
    take(opened)
    if (mine === its) return say('nard.opening.tie')
    say(opened.state.turn === ME ? 'nard.opening.you' : 'nard.opening.them')
    // Gives the game's first move a sample to be compared with. A tie has returned before this.
    hands.note(ME, false)
  }

  function commit(side: NardSide, steps: readonly NardStep[]): void {
    // Comes first, because `note` reads the new state and adds no sample once the game has ended.
    take(nardCommit(now().state, steps))
    count('turns', side)
    count('hits', side, steps.filter(({ hit }) => hit).length)
    hands.note(
      side,
      steps.some(({ hit }) => hit),
    )
    set({ dice: null })
  }

  async function playBot(): Promise<void> {
    const { board, dice } = now().state
    // The whole move is chosen from one board. Showing its steps changes only the layout and the
    // dice; the state follows in `commit`.
    const steps = nardBotMove(board, BOT, dice, level)
    for (const step of steps) {
      await pause(NARD_BOT_TIMING.step)
      hands.show(BOT, step)
    }
    await pause(NARD_BOT_TIMING.settle)
    commit(BOT, steps)
  }

  async function answer(): Promise<void> {
    await pause(NARD_BOT_TIMING.answer)
    const { state } = now()
    const accepts = botTakes(state.board, BOT)
    take(accepts ? nardTake(state, BOT) : nardDrop(state, BOT))
    say(accepts ? 'nard.double.took' : 'nard.double.dropped')
  }

  async function botTurn(): Promise<void> {
    if (now().state.phase === 'roll') {
      await pause(NARD_BOT_TIMING.think)
      const { state } = now()
      // An offer ends the bot's part: `botsPart` gives null while the bot's own offer is open, and
      // the player answers with `take` or `drop`.
      if (level !== 'easy' && canDouble(state, BOT) && botShouldDouble(state.board, BOT)) {
        take(nardDouble(state, BOT))
        say('nard.double.offer')
        haptic('warning')
        return
      }
      if (!(await rollTurn(BOT))) return
    }
    await playBot()
  }

  /** The bot's next action; null if it has none. */
  function botsPart(): (() => Promise<void>) | null {
    const { phase, turn, offer } = now().state
    // `offer` is the side that doubled, so the bot answers only the player's offer.
    if (phase === 'cube') return offer === ME ? answer : null
    return turn === BOT && (phase === 'roll' || phase === 'move') ? botTurn : null
  }

  /** Runs an action, then the bot's actions that follow. The table is busy until they have finished. */
  async function run(first: (() => Promise<unknown>) | null): Promise<void> {
    set({ busy: true })
    // `botsPart` is asked again after each part, as it depends on the state that part left. If the
    // table is left during a pause, the pause never resolves and the loop goes no further.
    for (let part = first; part; part = botsPart()) await part()
    set({ busy: false })
  }

  const act: NardActions = {
    roll() {
      const { busy, state } = now()
      if (busy) return
      if (state.phase === 'opening') void run(open)
      else if (state.phase === 'roll' && state.turn === ME) void run(() => rollTurn(ME))
    },
    step(step) {
      if (!now().busy) hands.step(step)
    },
    undo() {
      if (!now().busy) hands.undo()
    },
    commit() {
      const { busy, state } = now()
      if (busy || state.phase !== 'move' || state.turn !== ME) return
      // Has to be done before `botsPart` is called below, which must see the state after the move.
      commit(ME, hands.handOver())
      void run(botsPart())
    },
    double() {
      const { busy, state } = now()
      if (busy || !canDouble(state, ME)) return
      take(nardDouble(state, ME))
      say('nard.double.wait')
      haptic('medium')
      void run(answer)
    },
    take() {
      const { state } = now()
      if (state.phase !== 'cube' || state.offer !== BOT) return
      // This is the function `take` from above, not the method itself: a method's name isn't a
      // variable in its own body.
      take(nardTake(state, ME))
      void run(botsPart())
    },
    drop() {
      const { state } = now()
      if (state.phase === 'cube' && state.offer === BOT) take(nardDrop(state, ME))
    },
    resign() {
      const { state } = now()
      if (state.phase !== 'over') take(nardResign(state, ME))
    },
    next() {
      const { state } = now()
      // A new match keeps the level and the target but starts with empty samples and counters. The
      // next game of a match keeps both.
      if (state.phase === 'over') hands.lay(newNardMatch(target), { samples: [], stats: noNardStats() })
      else if (state.phase === 'gameover') hands.lay(nardNextGame(state))
    },
  }

  return { table, act, leave: hands.leave }
}
