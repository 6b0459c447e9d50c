import { createStore, type StoreApi } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { ApiError } from '#/core/net/apiClient'
import { isChannelSubscribed, onChannelReady, onRealtimeConnection } from '#/core/realtime/socket'
import { captureError } from '#/lib/crash'
import { isMe } from '#/people/ownIdentity'
import { syncWallet } from '#/rewards/walletStore'
import type { TextKey } from '#/ui/i18n/translate'
import { noteOpened } from '../../platform/hub/rooms'
import type { GameMatch, MatchResult } from '../../platform/match/gameMatch'
import { onMatchCrowd, onMatchPresence, onMatchReaction, onMatchSettled } from '../../platform/match/matchEvents'
import { keepPresent } from '../../platform/match/presence'
import { matchChannel, unwatchMatchChannel, watchMatchChannel } from '../../platform/match/transport'
import { START_FEN } from '../rules/board'
import { GameLine } from '../rules/gameLine'
import { playChessSound } from '../table/chessSound'
import { sanSoundKind } from '../table/san'
import {
  abortChessMatch,
  answerChessDraw,
  type ChessRow,
  chessSince,
  leaveChessMatch,
  onChessMove,
  playChessMove,
  type RowNews,
  setChessAway,
  syncChessMatch,
  takePendingMatch,
} from './chessApi'
import {
  type ChessMatchState,
  type ChessMatchView,
  canMove,
  isMatchOver,
  isOpening,
  isViewOver,
  mySeatIn,
  toChessMatchView,
} from './chessMatchState'

const POLL_MS = 2500
const NOTICE_MS = 2000

export interface FollowedChessMatch {
  /** Null: the address names none. */
  id: number | null
  store: StoreApi<ChessMatchState>
  /** Follows the match until what it gives is called. Somebody else's faces and phrases are handed on. */
  start: (onReaction: OnReaction) => () => void
  playOwnMove: (uci: string) => Promise<void>
  offerDraw: () => Promise<void>
  answerDraw: (accept: boolean) => Promise<void>
  resignMatch: () => Promise<void>
  abortMatch: () => Promise<void>
  resyncMatch: () => Promise<void>
  /** Null leads back to the present. */
  review: (ply: number | null) => void
}

/** Who only looks on has no seat. */
type OnReaction = (seat: number | null, emoji: string) => void

const shownAs = (match: GameMatch): Pick<ChessMatchState, 'view' | 'moves' | 'version' | 'phase'> => {
  const view = toChessMatchView(match)
  const { moves } = match.board as { moves: string[] }
  return { view, moves, version: match.version, phase: isViewOver(view) ? 'over' : 'playing' }
}

/**
 * A chess match as it runs: the rows that the server tells, each once and in its order, the person's own move ahead of its answer,
 * and the whole match where a row is missing.
 */
export function followChessMatch(matchId: number | null, watching: boolean): FollowedChessMatch {
  const held = takePendingMatch(matchId)
  const id = held?.id ?? matchId
  const store = createStore<ChessMatchState>(() => ({
    ...{ phase: 'booting', watching, view: null, moves: [], pending: null, version: 0 },
    ...{ crowd: 0, notice: null, reviewPly: null, fresh: held?.version === 0 },
    ...(held && shownAs(held)),
  }))
  const { getState: get, setState: set } = store
  const patch = (change: Partial<ChessMatchView>) => set(({ view }) => (view ? { view: { ...view, ...change } } : {}))
  const mySeat = () => mySeatIn(get())
  let running = false

  let noticeTimer: ReturnType<typeof setTimeout> | undefined
  function tell(notice: TextKey): void {
    clearTimeout(noticeTimer)
    set({ notice })
    noticeTimer = setTimeout(() => set({ notice: null }), NOTICE_MS)
  }

  /** The match as the server has it. A move that is still on its way stays on the board. */
  function applySnapshot(match: GameMatch): void {
    const shown = shownAs(match)
    const { pending, moves } = get()
    set({ ...shown, pending: shown.phase === 'playing' && shown.moves.length === moves.length ? pending : null })
  }

  let syncing: Promise<void> | null = null
  function resyncMatch(): Promise<void> {
    if (id === null) return Promise.resolve()
    syncing ??= syncChessMatch(id)
      .then((match) => {
        if (running && match.version >= get().version) applySnapshot(match)
      })
      .catch(() => {
        if (running && get().phase === 'booting') set({ phase: 'gone' })
      })
      .finally(() => {
        syncing = null
      })
    return syncing
  }

  /** What waits for its turn: rows are shown one by one, also while the match is read whole in between. */
  let queue: Promise<void> = Promise.resolve()
  function inTurn(run: () => unknown): Promise<void> {
    queue = queue.then(async () => {
      if (running) await run()
    })
    queue = queue.catch(captureError)
    return queue
  }

  const applyChessRow = (row: ChessRow, deadline: number | null, news: RowNews = {}) =>
    inTurn(() => {
      const { version, view } = get()
      if (row.version <= version || !view) return
      if (row.version > version + 1) return resyncMatch()
      const isMine = row.seat === mySeat()
      if (row.kind === 'move' && row.uci) showMove(row.uci, row.san, isMine)
      if (row.kind === 'decline' && !isMine && view.drawOffer !== null && view.drawOffer === mySeat()) tell('chess.draw.declined')
      if (row.kind === 'offer' && !isMine) haptic('light')
      set({ version: row.version, ...(news.verdict && { phase: 'over' }) })
      patch({
        clock: row.clock,
        deadline,
        drawOffer: offerAfter(row, view.drawOffer, news),
        ...(news.verdict && { verdict: news.verdict }),
        ...(news.presence && { presence: news.presence }),
      })
    })

  function showMove(uci: string, san: string | undefined, isMine: boolean): void {
    const { pending, moves } = get()
    const isKnown = isMine && pending === uci
    set({ moves: [...moves, uci], pending: null })
    if (isKnown || !san) return
    playChessSound(sanSoundKind(san))
    if (!isMine && mySeat() !== null) haptic(san.includes('+') ? 'warning' : 'light')
  }

  async function playOwnMove(uci: string): Promise<void> {
    const { moves, reviewPly, version } = get()
    if (id === null || reviewPly !== null || !canMove(get())) return
    const san = new GameLine(START_FEN, moves).play(uci)
    if (san === null) return
    playChessSound(sanSoundKind(san))
    set({ pending: uci })
    try {
      const { row, match } = await playChessMove(id, uci, version)
      const { verdict, drawOffer } = toChessMatchView(match)
      if (row) await applyChessRow(row, match.deadline_at, { drawOffer, verdict })
      else await resyncMatch()
      if (match.result && running) settle(match.result)
    } catch {
      // The answer may be lost and the move made: the match itself tells.
      await resyncMatch()
      if (!running || get().moves[moves.length] === uci) return
      if (get().pending === uci) set({ pending: null })
      tell('chess.stale')
    }
  }

  function settle(result: MatchResult): void {
    if (get().view?.result) return
    patch({ result, state: result.void ? 'void' : 'done' })
    set({ phase: 'over' })
  }

  /** An end without a last move, such as a resignation, is told without its reason. */
  async function hearSettled(result: MatchResult | null): Promise<void> {
    while (running && !result?.void && !isMatchOver(get())) {
      await resyncMatch()
      if (!isMatchOver(get())) await new Promise((resolve) => setTimeout(resolve, POLL_MS))
    }
    if (running && result) settle(result)
  }

  async function offerDraw(): Promise<void> {
    if (id === null || isOpening(get())) return
    haptic('select')
    try {
      const match = await answerChessDraw(id, 'offer')
      const { drawOffer, verdict } = toChessMatchView(match)
      if (verdict) return applySnapshot(match)
      patch({ drawOffer })
      tell('chess.draw.offered')
    } catch (error) {
      tell(error instanceof ApiError && error.status < 500 ? 'chess.draw.spent' : 'chess.offline')
    }
  }

  /** What ends the game, or may. */
  async function settleWith(ask: (id: number) => Promise<GameMatch>): Promise<void> {
    if (id === null) return
    try {
      const match = await ask(id)
      const { drawOffer, verdict } = toChessMatchView(match)
      if (verdict) applySnapshot(match)
      else patch({ drawOffer })
    } catch {
      await resyncMatch()
    }
  }

  async function poll(matchId: number): Promise<void> {
    if (document.hidden || syncing || isChannelSubscribed(matchChannel(matchId))) return
    const news = await chessSince(matchId, get().version).catch(() => null)
    if (!news || !running) return
    const { match, rows, version } = news
    const view = match && toChessMatchView(match)
    if (match && view && isViewOver(view)) return inTurn(() => applySnapshot(match))
    if (!rows.length) return version === get().version ? undefined : resyncMatch()
    for (const row of rows) void applyChessRow(row, view?.deadline ?? null, view ? { drawOffer: view.drawOffer } : {})
  }

  /** While the game goes on the person is heard at the table, and asks for news where none is told. */
  function attend(matchId: number): () => void {
    let timer: ReturnType<typeof setInterval>
    const endings = [
      keepPresent(matchId, mySeat() === null),
      onRealtimeConnection(() => {
        clearInterval(timer)
        timer = setInterval(() => void poll(matchId), POLL_MS)
      }),
    ]
    return () => {
      clearInterval(timer)
      for (const end of endings) end()
    }
  }

  function start(onReaction: OnReaction): () => void {
    if (id === null) {
      set({ phase: 'gone' })
      return () => {}
    }
    running = true
    noteOpened(id)
    if (get().phase === 'booting') void inTurn(resyncMatch)

    const isThis = (other: number) => other === id
    const tellWhere = (away: boolean) => mySeat() !== null && void setChessAway(id, away)
    const onVisibility = () => {
      tellWhere(document.hidden)
      if (!document.hidden) void resyncMatch()
    }
    let leave: (() => void) | null = null
    const followPhase = (now = get(), before = now) => {
      if (now.view?.result && before.view && !before.view.result && mySeat() !== null) void syncWallet()
      const plays = get().phase === 'playing' && !isMatchOver(get())
      if (plays && !leave) leave = attend(id)
      else if (!plays) {
        leave?.()
        leave = null
      }
    }
    followPhase()
    const endings = [
      store.subscribe(followPhase),
      onChessMove(({ matchId: other, row, deadline, ...news }) => isThis(other) && void applyChessRow(row, deadline, news)),
      onMatchPresence((other, presence) => isThis(other) && patch({ presence })),
      onMatchSettled((other, result) => isThis(other) && void inTurn(() => hearSettled(result))),
      onMatchCrowd((other, crowd) => isThis(other) && set({ crowd })),
      onMatchReaction((other, userId, seat, emoji) => isThis(other) && !isMe(userId) && onReaction(seat, emoji)),
      onChannelReady(() => {
        void resyncMatch().then(() => !document.hidden && running && tellWhere(false))
      }, matchChannel(id)),
      () => document.removeEventListener('visibilitychange', onVisibility),
      () => unwatchMatchChannel(id),
      () => leave?.(),
    ]
    document.addEventListener('visibilitychange', onVisibility)
    watchMatchChannel(id)
    return () => {
      running = false
      clearTimeout(noticeTimer)
      for (const end of endings) end()
    }
  }

  return {
    ...{ id, store, start, playOwnMove, offerDraw, resyncMatch },
    answerDraw: (accept) => {
      haptic(accept ? 'medium' : 'select')
      return settleWith((match) => answerChessDraw(match, accept ? 'accept' : 'decline'))
    },
    resignMatch: () => {
      haptic('warning')
      return settleWith(leaveChessMatch)
    },
    abortMatch: () => settleWith(abortChessMatch),
    review: (reviewPly) => set({ reviewPly }),
  }
}

/** A move answers the other side's offer. */
function offerAfter({ kind, seat }: ChessRow, standing: number | null, { drawOffer }: RowNews): number | null {
  if (drawOffer !== undefined) return drawOffer
  if (kind === 'offer') return seat
  return standing === seat ? standing : null
}
