import { haptic } from '#/core/device/haptics'
import { ApiError, isRefusal } from '#/core/net/apiClient'
import { isChannelSubscribed, onChannelReady } from '#/core/realtime/socket'
import { keepPresent } from '#/games/platform/match/presence'
import { matchChannel, unwatchMatchChannel, watchMatchChannel } from '#/games/platform/match/transport'
import { captureError } from '#/lib/crash'
import type { NardSide } from './nardBoard'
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
  setNardAway,
} from './nardCalls'
import { nardLayoutBoard, sameNardBoard } from './nardLayout'
import { nardNextGame, newNardMatch } from './nardMatch'
import { type NardActions, nardHands } from './nardTable'

export const NARD_ONLINE_TIMING = { tumble: 900, step: 430, blocked: 1400, pause: 3500 }

const ERROR_MS = 2500
const POLL_MS = 2500
/** Who is further behind sees the board as it is, and not how it came to that. */
const MOST_WAITING = 4

const codeOf = (error: unknown): string | null => (error instanceof ApiError ? error.code : 'offline')

/** A match that the server keeps: it throws the dice and judges the moves, and every turn is shown here once and in its order. */
export function joinNardMatch(id: number) {
  const hands = nardHands(newNardMatch(3))
  const { table, pause, say } = hands
  const { getState: now, setState: set } = table
  let version = -1
  let waiting: NardTurn[] = []
  let showing = false
  let sending = false
  let left = false
  /** Ends the look at a game's result. */
  let goOn = () => {}

  const tellBusy = () => set({ busy: showing || sending || !now().ready })
  tellBusy()

  function fail(code: string | null): void {
    set({ error: code })
    void pause(ERROR_MS).then(() => now().error === code && set({ error: null }))
  }

  /** Shows the match as it stands, without what has led there. */
  function adopt(match: NardMatch): void {
    const opponent = match.players.find(({ seat }) => seat !== match.seat)?.user ?? null
    version = match.version
    waiting = waiting.filter(({ row }) => row.version > version)
    hands.lay(match.nard, { ready: true, me: match.seat, opponent, stats: match.stats, deadline: match.deadlineAt })
  }

  const throwDice = (side: NardSide, dice: readonly number[]) => hands.throwDice(side, dice, NARD_ONLINE_TIMING.tumble)

  async function showEvent(event: NardTurnEvent, { row, state }: NardTurn): Promise<void> {
    const { me } = now()
    switch (event.t) {
      case 'opening':
        await throwDice(event.turn ?? 0, event.dice)
        return say(event.turn === null ? 'nard.opening.tie' : event.turn === me ? 'nard.opening.you' : 'nard.opening.them')
      case 'roll':
        return throwDice(event.side, event.dice)
      case 'blocked':
        say(event.side === me ? 'nard.blocked' : 'nard.theyBlocked')
        await pause(NARD_ONLINE_TIMING.blocked)
        return set({ dice: null })
      case 'step':
        // The player's own steps lie on the board since they were made.
        if (isOwn(row)) return
        await pause(NARD_ONLINE_TIMING.step)
        return hands.show(event.side, event.step)
      case 'double':
        if (event.side !== me) haptic('warning')
        return say(event.side === me ? 'nard.double.wait' : 'nard.double.offer')
      case 'take':
      case 'drop':
        if (event.side !== me) say(event.t === 'take' ? 'nard.double.took' : 'nard.double.dropped')
        return
      case 'game': {
        hands.ring(event.result.winner)
        if (state.phase === 'over') return
        const { match } = now().state
        const ended = { ...now().state, phase: 'gameover' as const, last: event.result, match: { ...match, score: event.score } }
        set({ state: ended, dice: null })
        return Promise.race([pause(NARD_ONLINE_TIMING.pause), new Promise<void>((resolve) => (goOn = resolve))])
      }
      case 'next':
        return hands.lay(nardNextGame(now().state))
    }
  }
  const isOwn = (row: NardTurnRow) => row.seat === now().me && row.action !== 'auto'

  async function showTurn(turn: NardTurn): Promise<void> {
    const { row, state, deadlineAt } = turn
    // The server has played for the player, whatever they had begun.
    if (!isOwn(row) && now().played.length) hands.lay(now().state)
    for (const event of row.events) await showEvent(event, turn)
    version = row.version
    set({ state, deadline: deadlineAt })
    if (!sameNardBoard(nardLayoutBoard(now().layout), state.board)) hands.lay(state)
    if (state.phase !== 'move') set({ dice: null })
    hands.note(
      row.seat,
      row.events.some((event) => event.t === 'step' && event.step.hit),
    )
  }

  /** A turn that doesn't fit what lies there: its state counts. */
  function setRight({ row, state, deadlineAt }: NardTurn, error: unknown): void {
    captureError(error)
    version = row.version
    hands.lay(state, { deadline: deadlineAt })
  }

  /** Shows what waits, one turn after the other. What is missing between two is read from the server. */
  async function showWaiting(): Promise<void> {
    if (showing || version < 0) return
    showing = true
    tellBusy()
    while (waiting.length) {
      waiting.sort((a, b) => a.row.version - b.row.version)
      const next = waiting[0]!
      const ahead = next.row.version - version
      const caughtUp = (ahead > 1 || waiting.length > MOST_WAITING) && (await reread())
      if (!caughtUp && ahead > 1) break
      if (!caughtUp && ahead === 1) await showTurn(next).catch((error) => setRight(next, error))
      waiting = waiting.filter(({ row }) => row.version > version)
    }
    showing = false
    tellBusy()
  }

  function take(turn: NardTurn): void {
    waiting.push(turn)
    void showWaiting()
  }

  /** Reads the match anew, and shows it when it is further on than what is seen. False when that can't be had. */
  async function reread(): Promise<boolean> {
    const match = await fetchNardMatch(id).catch(() => null)
    if (!match || left || match.version <= version) return false
    adopt(match)
    return true
  }

  async function begin(): Promise<void> {
    try {
      const match = await fetchNardMatch(id, 0)
      if (left || version >= 0) return
      adopt(match)
      set({ error: null })
      const [first] = match.rows
      if (match.version === 1 && first?.action === 'open') {
        // It has only just begun, so the first throw is seen.
        version = 0
        set({ state: { ...match.nard, phase: 'opening', dice: [] }, dice: null })
        take({ row: first, state: match.nard, deadlineAt: match.deadlineAt })
      }
      tellBusy()
      void showWaiting()
    } catch (error) {
      if (left || version >= 0) return
      set({ error: codeOf(error) })
      // A match that isn't there won't be there later.
      if (isRefusal(error)) end()
    }
  }

  /** What may have been missed: without the socket nobody tells of it. */
  async function catchUp(): Promise<void> {
    if (showing || sending || document.hidden) return
    if (version < 0) return begin()
    const match = await fetchNardMatch(id, version).catch(() => null)
    if (!match || left || showing || sending || match.version <= version) return
    const [row, ...more] = match.rows
    if (row && !more.length && row.version === version + 1) take({ row, state: match.nard, deadlineAt: match.deadlineAt })
    else adopt(match)
  }

  async function send(call: () => Promise<NardReply>): Promise<void> {
    if (sending) return
    sending = true
    tellBusy()
    try {
      const { match, events } = await call()
      if (left) return
      set({ stats: match.stats })
      const row = { version: match.version, seat: now().me, action: 'mine', events }
      waiting.push({ row, state: match.nard, deadlineAt: match.deadlineAt })
    } catch (error) {
      if (left) return
      fail(codeOf(error))
      // Its answer may be lost and its work done. If not, the move is the player's again.
      if (!(await reread()) && !showing) hands.lay(now().state)
    } finally {
      sending = false
      tellBusy()
    }
    void showWaiting()
  }

  const isMyTurn = (phase: string) => !now().busy && now().state.phase === phase && now().state.turn === now().me
  const cube = (what: 'double' | 'take' | 'drop') => () => {
    if (!now().busy) void send(() => cubeNard(id, version, what))
  }

  const act: NardActions = {
    roll() {
      if (isMyTurn('roll')) void send(() => rollNard(id, version))
    },
    step(step) {
      if (isMyTurn('move')) hands.step(step)
    },
    undo() {
      if (isMyTurn('move')) hands.undo()
    },
    commit() {
      if (!isMyTurn('move')) return
      const steps = hands.handOver()
      void send(() => playNard(id, version, steps))
    },
    double: cube('double'),
    take: cube('take'),
    drop: cube('drop'),
    resign() {
      void leaveNardMatch(id).then(
        (match) => left || adopt(match),
        () => {},
      )
    },
    next: () => goOn(),
  }

  const onVisibility = () => {
    void setNardAway(id, document.hidden)
    void catchUp()
  }
  let ended = false
  const endings: (() => void)[] = []
  function end(): void {
    if (ended) return
    ended = true
    for (const stop of endings) stop()
  }

  function open(): () => void {
    watchMatchChannel(id)
    document.addEventListener('visibilitychange', onVisibility)
    const poll = setInterval(() => {
      if (version < 0 || waiting.length || !isChannelSubscribed(matchChannel(id))) void catchUp()
    }, POLL_MS)
    endings.push(
      onNardTurn((matchId, turn) => matchId === id && take(turn)),
      onChannelReady(() => void catchUp(), matchChannel(id)),
      keepPresent(id),
      () => clearInterval(poll),
      () => document.removeEventListener('visibilitychange', onVisibility),
      () => unwatchMatchChannel(id),
    )
    void begin()
    return () => {
      left = true
      hands.leave()
      end()
    }
  }

  return { table, act, open }
}
