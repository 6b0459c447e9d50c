/*
 * Runs a nard table whose match is kept on the server. The user's actions go out through
 * `sendAction`, and the reply is put into the same shape as a pushed turn, so that `showTurn` can
 * play both. Where turns can't be replayed, `showMatch` puts the server's state on the table at
 * once. Both write to the one `table` store, and its `busy` flag holds back rolls, moves and cube
 * actions meanwhile. `startFollowing` has to run first, because `sendAction` does nothing without
 * a followed match.
 */
import { haptic } from '#/core/device/haptics'
import type { TextKey } from '#/core/i18n/translate'
import { FAILURE_TEXTS, failureOf } from '#/core/net/request/failure'
import { type FollowedMatch, followMatch, type MatchWire } from '#/games/platform/match/followMatch'
import { ownSeat } from '#/games/platform/match/gameMatch'
import { alertMatchCancelled } from '#/games/platform/match/matchAlerts'
import { prizeOf } from '#/games/platform/match/matchPrize'
import { type NardSide, otherNardSide } from '../rules/nardBoard'
import { nardNextGame, newNardMatch } from '../rules/nardMatch'
import { nardLayoutBoard, sameNardBoard } from '../table/nardLayout'
import { createNardControls, type NardActions } from '../table/nardTable'
import {
  cubeNard,
  fetchNardMatch,
  leaveNardMatch,
  type NardMatch,
  type NardReply,
  type NardTurn,
  type NardTurnEvent,
  type NardTurnRow,
  onNardTurn,
  playNard,
  rollNard,
} from './nardCalls'

/**
 * In ms. The pauses of one turn have to fit into `MAX_TURN_MS`: four steps of a double and a
 * game's result take 4 × 430 + 3500 = 5220.
 */
export const NARD_ONLINE_TIMING = { tumble: 900, step: 430, blocked: 1400, pause: 3500 }

const ERROR_MS = 4500
/** The longest time in ms that showing a turn may take, including a game's result. */
const MAX_TURN_MS = 15_000
const MAX_WAITING = 4

/** The match has been read again by the time the user reads this, so an outage is over. */
function errorTextOf(error: unknown): TextKey {
  const why = failureOf(error)
  return why === 'refused' || why === 'offline' ? 'nard.stale' : FAILURE_TEXTS[why]
}

/**
 * `read` is left out because `readMatch` depends on the state of one joined table;
 * `startFollowing` adds it.
 */
const wire: Omit<MatchWire<NardTurn, NardMatch>, 'read'> = {
  async readSince(id, version) {
    const match = await fetchNardMatch(id, version)
    const { rows, nard: state, deadline_at: deadlineAt } = match
    // With no row or with several, `{ match }` is returned and the state is shown without a
    // replay.
    const [row, ...more] = rows
    // The response contains only the state after the last row, so several rows can't be shown step by step.
    return row && !more.length ? { steps: [{ version: row.version, row, state, deadlineAt }], deadlineAt } : { match }
  },
  listen: (id, listener) => onNardTurn((matchId, turn) => matchId === id && listener({ steps: [turn], deadlineAt: turn.deadlineAt })),
}

/** A match on the server, which rolls the dice and checks the moves. */
export function joinNardMatch(id: number, watch: boolean) {
  const controls = createNardControls(newNardMatch(3))
  const { table, pause, showMessage } = controls
  const { getState: now, setState: set } = table
  let followed: FollowedMatch<NardTurn, NardMatch> | null = null
  let isShowing = false
  let sending = false
  let hasLeft = false
  /** Ends the display of a game's result early. */
  let endResultDisplay = () => {}

  // Has to be called after each change to one of these three, since the checks in `act` read only
  // `busy`.
  const updateBusy = () => set({ busy: isShowing || sending || !now().ready })
  updateBusy()

  let errors = 0
  function showError(error: TextKey): void {
    // Only the latest error's timer may clear the text. If a second error comes 3 s after the
    // first, the first timer finds 1 instead of 2 and leaves the new text alone.
    const shown = ++errors
    set({ error })
    void pause(ERROR_MS).then(() => shown === errors && set({ error: null }))
  }

  /** Reads the match. If it has just begun, its first roll is shown as a step, so that everything later waits for it. */
  async function readMatch(): Promise<NardMatch> {
    if (now().ready) return fetchNardMatch(id)
    const match = await fetchNardMatch(id, 0)
    const { version, rows, nard: state, deadline_at: deadlineAt } = match
    const [row] = rows
    if (version !== 1 || row?.action !== 'open') return match
    void followed?.applyUpdate({ steps: [{ version, row, state, deadlineAt }] })
    // The step passed on above has version 1, so the match is returned as it stood before that:
    // version 0, with no dice. The board needs no change, because an opening roll moves no
    // checker.
    return { ...match, version: 0, nard: { ...state, phase: 'opening', dice: [] } }
  }

  /** Shows the match's current state without replaying what led to it. */
  function showMatch(match: NardMatch, moved: boolean): void {
    if (!moved) return
    // A turn that got stuck, for example because the phone froze the app, must not go on and replace the newer state.
    controls.clearTimers()
    // The interrupted `showTurn` may never reach its `finally` once its timers are gone, and the
    // table would stay busy.
    isShowing = false
    const seat = ownSeat(match, watch)
    const { nard, players, stats, deadline_at: deadline } = match
    // A spectator has no seat and sees the table from side 0. Only then does `near` hold the user
    // sitting there.
    const me = seat === 1 ? 1 : 0
    const userAt = (side: NardSide) => players.find((player) => player.seat === side)?.user ?? null
    const watching = seat === null
    const [near, opponent] = [watching ? userAt(me) : null, userAt(otherNardSide(me))]
    controls.resetBoard(nard, { ready: true, error: null, say: null, me, opponent, watching, near, stats, deadline })
    updateBusy()
  }

  const throwDice = (side: NardSide, dice: readonly number[]) => controls.throwDice(side, dice, NARD_ONLINE_TIMING.tumble)

  async function showEvent(event: NardTurnEvent, { row, state }: NardTurn): Promise<void> {
    // `me` is 0 for a spectator too, so without the check of `watching` side 0's events would be
    // announced as the user's own.
    const isMine = (side: NardSide) => !now().watching && side === now().me
    switch (event.t) {
      case 'opening':
        // After a tie no side starts, so the dice are thrown on side 0.
        await throwDice(event.turn ?? 0, event.dice)
        if (event.turn === null) return showMessage('nard.opening.tie')
        return showMessage(isMine(event.turn) ? 'nard.opening.you' : 'nard.opening.them', event.turn)
      case 'roll':
        return throwDice(event.side, event.dice)
      case 'blocked':
        showMessage(isMine(event.side) ? 'nard.blocked' : 'nard.theyBlocked', event.side)
        await pause(NARD_ONLINE_TIMING.blocked)
        return set({ dice: null })
      case 'step':
        // The user's own steps are already on the board.
        if (isOwnRow(row)) return
        await pause(NARD_ONLINE_TIMING.step)
        return controls.showStep(event.side, event.step)
      case 'double':
        if (isMine(event.side)) return showMessage('nard.double.wait')
        haptic('warning')
        return showMessage('nard.double.offer', event.side)
      case 'take':
      case 'drop':
        if (!isMine(event.side)) showMessage(event.t === 'take' ? 'nard.double.took' : 'nard.double.dropped', event.side)
        return
      case 'game': {
        controls.playGameEnd(event.result.winner)
        if (state.phase === 'over') return
        // `state` is the position after the whole row, which may already belong to the next game.
        // The ended game is therefore built from what the table holds now, with the score from the
        // event.
        const { match } = now().state
        const ended = { ...now().state, phase: 'gameover' as const, last: event.result, match: { ...match, score: event.score } }
        set({ state: ended, dice: null })
        // Lasts until the pause is over or `act.next` calls the stored `resolve`, whichever comes
        // first.
        return Promise.race([pause(NARD_ONLINE_TIMING.pause), new Promise<void>((resolve) => (endResultDisplay = resolve))])
      }
      case 'next':
        // `nardNextGame` throws unless the phase is `gameover`, which the `game` event before this
        // one has set.
        return controls.resetBoard(nardNextGame(now().state))
    }
  }
  const isOwnRow = (row: NardTurnRow) => !now().watching && row.seat === now().me && row.action !== 'auto'

  async function showTurn(turn: NardTurn): Promise<void> {
    isShowing = true
    updateBusy()
    try {
      await showRow(turn)
    } finally {
      isShowing = false
      updateBusy()
    }
  }

  async function showRow(turn: NardTurn): Promise<void> {
    const { row, state, deadlineAt } = turn
    // The server has played for the user, so their unfinished move is discarded.
    if (!isOwnRow(row) && now().played.length) controls.resetBoard(now().state)
    for (const event of row.events) await showEvent(event, turn)
    // Set only after the last event, because the events are played starting from the previous
    // position.
    set({ state, deadline: deadlineAt })
    // Corrects the table if the steps shown didn't lead to the server's board. If they did, the
    // layout stays as it is.
    if (!sameNardBoard(nardLayoutBoard(now().layout), state.board)) controls.resetBoard(state)
    if (state.phase !== 'move') set({ dice: null })
    controls.addSample(
      row.seat,
      row.events.some((event) => event.t === 'step' && event.step.hit),
    )
    const { phase, turn: side } = state
    const hasRolled = row.events.some((event) => event.t === 'roll' && event.side === side)
    // Tells the user that it's their turn, but not after their own roll, when they are already
    // playing.
    if (!now().watching && side === now().me && !hasRolled && (phase === 'roll' || phase === 'move')) haptic('light')
  }

  async function sendAction(call: (version: number) => Promise<NardReply>): Promise<void> {
    if (sending || !followed) return
    sending = true
    set({ error: null })
    updateBusy()
    // Remains the text if the action fails without `call` having thrown.
    let errorText: TextKey = 'nard.stale'
    const counts = await followed.performAction(async (version) => {
      try {
        const { match, events } = await call(version)
        const { nard: state, deadline_at: deadlineAt, stats } = match
        set({ stats })
        // `mine` with the user's seat makes `isOwnRow` true, so the steps already on the board
        // aren't played twice.
        return {
          steps: [{ version: match.version, row: { version: match.version, seat: now().me, action: 'mine', events }, state, deadlineAt }],
        }
      } catch (error) {
        // Keeps the text for later and throws again, so that `performAction` learns of the
        // failure.
        errorText = errorTextOf(error)
        throw error
      }
    })
    // The user can't act again until the result has been shown.
    if (counts) await followed.applyUpdate({})
    sending = false
    // The screen has closed while the call was running, so the table is left alone.
    if (hasLeft) return
    if (!counts) {
      showError(errorText)
      // Resets the board, so that the user can make the move again.
      if (!isShowing) controls.resetBoard(now().state)
    }
    updateBusy()
  }

  const isMyTurn = (phase: string) => !now().busy && now().state.phase === phase && now().state.turn === now().me
  // Checks no turn, because a double is answered by the side whose turn it isn't: `turn` stays
  // with the doubler.
  const cubeAction = (what: 'double' | 'take' | 'drop') => () => {
    if (!now().busy) void sendAction((version) => cubeNard(id, version, what))
  }

  const act: NardActions = {
    roll() {
      if (isMyTurn('roll')) void sendAction((version) => rollNard(id, version))
    },
    // Steps and undos stay on this table; the server gets the whole move at once from `commit`.
    step(step) {
      if (isMyTurn('move')) controls.step(step)
    },
    undo() {
      if (isMyTurn('move')) controls.undo()
    },
    commit() {
      if (!isMyTurn('move')) return
      const steps = controls.takePlayedSteps()
      void sendAction((version) => playNard(id, version, steps))
    },
    double: cubeAction('double'),
    take: cubeAction('take'),
    drop: cubeAction('drop'),
    // Doesn't go through `sendAction`, so the user can also leave while the table is busy.
    resign() {
      void leaveNardMatch(id).then(
        (match) => followed?.applyMatch(match),
        () => {},
      )
    },
    // Wrapped in a function because `endResultDisplay` is replaced for each result; passed
    // directly, it would remain the empty first one.
    next: () => endResultDisplay(),
  }

  // Returns the cleanup. Following can start again afterwards on the same table, which is why
  // `hasLeft` is reset.
  function startFollowing(): () => void {
    hasLeft = false
    followed = followMatch<NardTurn, NardMatch>(
      id,
      {
        showMatch,
        showStep: showTurn,
        onUpdate({ result }) {
          // A void result means that the match was cancelled: there is no prize, and the table is
          // marked as gone.
          if (!result) return
          if (!result.void) return set({ prize: prizeOf(result) })
          alertMatchCancelled()
          set({ gone: true })
        },
        onUnavailable: () => set({ gone: true }),
      },
      { wire: { ...wire, read: readMatch }, watch, maxStepMs: MAX_TURN_MS, maxWaitingSteps: MAX_WAITING },
    )
    // Taken out here so that the cleanup stops this following, even if `followed` has been
    // replaced since.
    const { stop } = followed
    return () => {
      hasLeft = true
      stop()
      controls.clearTimers()
    }
  }

  return { table, act, startFollowing }
}
