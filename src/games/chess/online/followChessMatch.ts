import { createStore, type StoreApi } from 'zustand'
import { isMe } from '#/account/ownIdentity'
import { haptic } from '#/core/device/haptics'
import type { TextKey } from '#/core/i18n/translate'
import { sleepUntilReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { isRefusal } from '#/core/net/request/apiErrors'
import { failureOf, failureText } from '#/core/net/request/failure'
import { onBackground, onForeground } from '#/lib/foreground'
import { rethrowBug } from '#/lib/rethrowBug'
import { SECOND } from '#/lib/time'
import { type FollowedMatch, followMatch, type MatchWire } from '../../platform/match/followMatch'
import type { GameMatch } from '../../platform/match/gameMatch'
import { onMatchCrowd, onMatchReaction } from '../../platform/match/matchEvents'
import { takeStashedMatch } from '../../platform/match/stashedMatch'
import { withTimeout } from '../../platform/match/withTimeout'
import { START_FEN } from '../rules/board'
import { GameLine } from '../rules/gameLine'
import { playChessSound } from '../table/chessSound'
import { sanSoundKind } from '../table/san'
import {
  abortChessMatch,
  answerChessDraw,
  type ChessRow,
  type ChessStep,
  chessSince,
  leaveChessMatch,
  onChessMove,
  parseChessBoard,
  playChessMove,
  type RowUpdates,
  sendMoveLater,
  syncChessMatch,
  takeLateMove,
} from './chessApi'
import { type ChessMatchState, type ChessMatchView, canMove, isOpening, isViewOver, mySeatIn, toChessMatchView } from './chessMatchState'

const NOTICE_MS = 4500
/** Timeout for cancelling a match. The user can't continue to play while it runs. */
const MAX_ABORT_MS = 5000

export interface FollowedChessMatch {
  /** Null if the address contains no match. */
  id: number | null
  store: StoreApi<ChessMatchState>
  /** Starts to follow the match, and passes on the other players' reactions. Returns a function that stops this. */
  startFollowing: (onReaction: OnReaction) => () => void
  playOwnMove: (uci: string) => Promise<void>
  offerDraw: () => Promise<void>
  answerDraw: (accept: boolean) => Promise<void>
  resignMatch: () => Promise<void>
  abortMatch: () => Promise<void>
  resyncMatch: () => Promise<void>
  /** Shows the position after this ply; null for the current one. */
  showPly: (ply: number | null) => void
}

/** `seat` is null for spectators. */
type OnReaction = (seat: number | null, emoji: string) => void

/** How long a move may take before the user is told that it hasn't arrived yet. */
const SLOW_MS = 1500
/** How often a move is sent before the user can choose another. */
const MAX_ATTEMPTS = 5

const matchStateOf = (match: GameMatch): Pick<ChessMatchState, 'view' | 'moves' | 'version' | 'phase'> => {
  const view = toChessMatchView(match)
  const { moves } = parseChessBoard(match.board)
  return { view, moves, version: match.version, phase: isViewOver(view) ? 'over' : 'playing' }
}

const wire: MatchWire<ChessStep> = {
  read: syncChessMatch,
  readSince: chessSince,
  listen: (id, listener) =>
    onChessMove(({ matchId, row, deadline, ...updates }) => {
      if (matchId === id) listener({ steps: [{ version: row.version, row, deadline, updates }], deadlineAt: deadline })
    }),
}

/** Follows a running chess match. The user's own move is on the board before the server confirms it. */
export function followChessMatch(matchId: number | null, watching: boolean): FollowedChessMatch {
  const knownMatch = takeStashedMatch(matchId)
  const id = knownMatch?.id ?? matchId
  const store = createStore<ChessMatchState>(() => ({
    phase: 'booting',
    watching,
    view: null,
    moves: [],
    pending: null,
    version: 0,
    crowd: 0,
    notice: null,
    reviewPly: null,
    fresh: knownMatch?.version === 0,
    ...(knownMatch && matchStateOf(knownMatch)),
  }))
  const { getState: get, setState: set } = store
  const patchView = (change: Partial<ChessMatchView>) => set(({ view }) => (view ? { view: { ...view, ...change } } : {}))
  const mySeat = () => mySeatIn(get())
  let followed: FollowedMatch<ChessStep> | null = null

  let noticeTimer: ReturnType<typeof setTimeout> | undefined
  function showNotice(notice: TextKey): void {
    clearTimeout(noticeTimer)
    set({ notice })
    noticeTimer = setTimeout(() => set({ notice: null }), NOTICE_MS)
  }

  /** An earlier position would hide the opponent's move, and that the user's time is running. */
  const returnOnOwnTurn = () => canMove(get()) && set({ reviewPly: null })

  /** Applies the server's snapshot. An unconfirmed move stays on the board. */
  function applySnapshot(match: GameMatch): void {
    const shown = matchStateOf(match)
    const { pending, moves } = get()
    const isSame = shown.moves.length === moves.length
    set({ ...shown, pending: shown.phase === 'playing' && isSame ? pending : null })
    if (!isSame) returnOnOwnTurn()
    const late = canMove(get()) && takeLateMove(match.id, match.version)
    if (late) void playOwnMove(late)
  }

  function applyChessRow({ row, deadline, updates }: ChessStep): void {
    const { view } = get()
    if (!view) return
    const isMine = row.seat === mySeat()
    if (row.kind === 'move' && row.uci) showMove(row.uci, row.san, isMine)
    const drawOffer = drawOfferAfter(row, view.drawOffer, updates)
    // The other side may also decline by moving.
    const wasOffered = view.drawOffer !== null && view.drawOffer === mySeat()
    if (wasOffered && drawOffer === null && !isMine && !updates.verdict) showNotice('chess.draw.declined')
    if (row.kind === 'offer' && !isMine) haptic('light')
    set({ version: row.version, ...(updates.verdict && { phase: 'over' }) })
    patchView({
      clock: row.clock,
      deadline,
      drawOffer,
      ...(updates.verdict && { verdict: updates.verdict }),
      ...(updates.presence && { presence: updates.presence }),
    })
  }

  function showMove(uci: string, san: string | undefined, isMine: boolean): void {
    const { pending, moves, notice } = get()
    const isKnown = isMine && pending === uci
    // The event may arrive before the response to the move.
    set({ moves: [...moves, uci], pending: null, notice: notice === 'chess.sending' ? null : notice })
    returnOnOwnTurn()
    if (isKnown || !san) return
    playChessSound(sanSoundKind(san))
    if (!isMine && mySeat() !== null) haptic(san.includes('+') ? 'warning' : 'light')
  }

  async function playOwnMove(uci: string): Promise<void> {
    const { moves, reviewPly } = get()
    if (id === null || !followed || reviewPly !== null || !canMove(get())) return
    const san = new GameLine(START_FEN, moves).play(uci)
    if (san === null) return
    playChessSound(sanSoundKind(san))
    set({ pending: uci, notice: null })
    const slow = setTimeout(() => {
      if (get().pending !== uci) return
      clearTimeout(noticeTimer)
      set({ notice: 'chess.sending' })
    }, SLOW_MS)
    let lastError: unknown = null
    const sendMove = (version: number) =>
      playChessMove(id, uci, version).catch((error: unknown) => {
        lastError = error
        throw error
      })
    for (let tries = 1; !(await followed.performAction(sendMove)); tries++) {
      // The position is still the same, so a lost move is sent again.
      const isLost = lastError !== null && !isRefusal(lastError) && get().pending === uci
      if (!isLost || tries === MAX_ATTEMPTS) break
      await sleepUntilReconnect(tries * SECOND)
      lastError = null
    }
    clearTimeout(slow)
    if (get().notice === 'chess.sending') set({ notice: null })
    if (get().moves[moves.length] === uci || get().pending !== uci) return
    set({ pending: null })
    showNotice(lastError === null || failureOf(lastError) === 'refused' ? 'chess.stale' : failureText(lastError))
  }

  async function offerDraw(): Promise<void> {
    if (id === null || isOpening(get())) return
    haptic('select')
    try {
      const match = await answerChessDraw(id, 'offer')
      // The offer itself is shown as long as it stands.
      if (!applyEndResponse(match)) set({ notice: null })
    } catch (error) {
      if (failureOf(error) !== 'refused') return showNotice(failureText(error))
      // The game may just have ended, which explains itself.
      await followed?.resync()
      if (get().phase === 'playing') showNotice('chess.draw.spent')
    }
  }

  /** Sends a request that ends the game, or may end it. */
  async function sendEndRequest(sendRequest: (id: number) => Promise<GameMatch>): Promise<void> {
    if (id === null) return
    try {
      applyEndResponse(await sendRequest(id))
    } catch (error) {
      rethrowBug(error)
      // A resignation is sent later, so the user may leave the board at once.
      if (!isRefusal(error) && sendRequest === leaveChessMatch) return set({ phase: 'gone' })
      if (!isRefusal(error)) showNotice(failureText(error))
      void followed?.resync()
    }
  }

  /** Returns whether the response has ended the match. If not, only applies its draw offer. */
  function applyEndResponse(match: GameMatch): boolean {
    const view = toChessMatchView(match)
    if (isViewOver(view)) void followed?.applyMatch(match)
    else patchView({ drawOffer: view.drawOffer })
    return isViewOver(view)
  }

  function startFollowing(onReaction: OnReaction): () => void {
    if (id === null) {
      set({ phase: 'gone' })
      return () => {}
    }
    const isThisMatch = (other: number) => other === id
    followed = followMatch<ChessStep>(
      id,
      {
        showMatch: applySnapshot,
        showStep: applyChessRow,
        onUpdate({ presence, result }) {
          if (presence) patchView({ presence })
          if (!result) return
          patchView({ result, state: result.void ? 'void' : 'done' })
          set({ phase: 'over' })
        },
        onUnavailable: () => set({ phase: 'gone' }),
      },
      { wire, watch: watching, knownMatch, inBackground: true },
    )
    const keepMove = () => {
      const { pending: uci, phase, version } = get()
      if (uci && phase === 'playing') void sendMoveLater({ id, uci, version })
    }
    const cleanups = [
      // Android may end the app in the background. After a return, the board itself sends the move again.
      onBackground(keepMove),
      onForeground(() => takeLateMove(id, get().version)),
      onMatchCrowd((other, crowd) => isThisMatch(other) && set({ crowd })),
      onMatchReaction((other, userId, seat, emoji) => isThisMatch(other) && !isMe(userId) && onReaction(seat, emoji)),
      followed.stop,
      () => clearTimeout(noticeTimer),
      keepMove,
    ]
    return () => {
      for (const cleanUp of cleanups) cleanUp()
    }
  }

  return {
    id,
    store,
    startFollowing,
    playOwnMove,
    offerDraw,
    resyncMatch: async () => followed?.resync(),
    answerDraw: (accept) => {
      haptic(accept ? 'medium' : 'select')
      return sendEndRequest((match) => answerChessDraw(match, accept ? 'accept' : 'decline'))
    },
    resignMatch: () => {
      haptic('warning')
      return sendEndRequest(leaveChessMatch)
    },
    abortMatch: () => sendEndRequest((match) => withTimeout(abortChessMatch(match), MAX_ABORT_MS)),
    showPly: (reviewPly) => set({ reviewPly }),
  }
}

/** A move declines the other side's offer. */
function drawOfferAfter({ kind, seat }: ChessRow, standing: number | null, { drawOffer }: RowUpdates): number | null {
  if (kind === 'offer') return drawOffer ?? seat
  if (drawOffer !== undefined) return drawOffer
  return standing === seat ? standing : null
}
