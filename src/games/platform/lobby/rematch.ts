import { createStore } from 'zustand'
import { isRealtimeConnected } from '#/core/realtime/socket'
import { SECOND } from '#/lib/time'
import { isMe } from '#/people/ownIdentity'
import type { Person } from '#/people/person'
import { toPersonCached } from '#/people/toPersonCached'
import { seatsFor } from '../gameCatalogue'
import type { AnyGameId } from '../games'
import { useGamesHub } from '../hub/hubStore'
import { refreshRooms } from '../hub/refreshHub'
import { type RoomWire, startedTablesOfMine, tablesToJoin } from '../hub/rooms'
import type { GameMatch, MatchPlayer } from '../match/gameMatch'
import { sendGameInvite } from '../rooms/inviteCalls'
import { createRoom, fetchRoom, joinRoom, leaveRoom } from '../rooms/roomCalls'
import { matchBegun, openWhatBegins } from './matchBegun'
import { useMatchBegun } from './matchBegunStore'

/** How long somebody is waited for. */
export const REMATCH_MS = 30 * SECOND
/** Who hasn't come by then has left the end of the match: an invitation finds them elsewhere. */
const INVITE_MS = 8 * SECOND
const LOOK_MS = 3 * SECOND
/** Where the socket tells of tables, only every so many looks: one of its events may be missed. */
const RARELY = 4

/** With whom the person has played, without the house. */
export const playedWith = (players: readonly MatchPlayer[]): Person[] =>
  players.flatMap(({ user, bot }) => (user && bot !== true && !isMe(user.id) ? (toPersonCached(user) ?? []) : []))

interface RematchState {
  /** `asked`: one of the others waits for the person. `waiting`: the person waits. `over`: nobody came. */
  step: 'idle' | 'asked' | 'waiting' | 'over'
  /** Who has asked. */
  by: Person | null
  /** An invitation has gone out. */
  invited: boolean
  failed: boolean
}

export interface RematchSetup {
  game: AnyGameId
  others: readonly Person[]
  /** Tells the server what the last match was like: it opens a table as its host has saved that. */
  save?: () => Promise<unknown>
  enter: (match: GameMatch) => unknown
  /** Nobody has come to the table until now. True: the person goes on waiting there. */
  alone?: (tableId: number) => boolean
}

/**
 * The way from the end of a match to the next one with the same people. Who asks first opens a table, which the others see at their own
 * end. Where two have opened one, the younger is given up.
 */
export function createRematch({ game, others, save, enter, alone }: RematchSetup) {
  const store = createStore<RematchState>(() => ({ step: 'idle', by: null, invited: false, failed: false }))
  const { getState: get, setState: set } = store
  let own: number | null = null
  let joining = false
  let closed = false
  let timers: ReturnType<typeof setTimeout>[] = []

  const hostOf = ({ host_id }: RoomWire) => others.find(({ id }) => id === host_id)
  /** Where one of them waits. */
  const theirs = () => tablesToJoin(game).find(hostOf)

  function look(): void {
    const { step } = get()
    const table = theirs()
    if (step === 'waiting') {
      if (table && own !== null && table.id < own) void sitDown(table)
    } else if (table) set({ step: 'asked', by: hostOf(table)! })
    else if (step === 'asked') set({ step: 'idle', by: null })
  }

  async function sitDown({ id }: RoomWire): Promise<boolean> {
    if (joining) return false
    joining = true
    const mine = own
    own = null
    const outcome = await joinRoom(id)
    joining = false
    if (outcome.ok && mine !== null) void leaveRoom(mine)
    // Where the match has begun there is nothing to wait for.
    const now = outcome.ok ? (outcome.match ? null : id) : mine
    if ((closed || get().step !== 'waiting') && now !== null) void leaveRoom(now)
    else own = now
    if (outcome.ok && outcome.match) matchBegun(outcome.match)
    return outcome.ok
  }

  /** The match may have begun there, or elsewhere. */
  async function leaveIfOpen(id: number): Promise<void> {
    if ((await fetchRoom(id))?.state === 'open') await leaveRoom(id)
  }

  async function openTable(): Promise<void> {
    await save?.()
    const room = await createRoom(game)
    if (!room) return stopWaiting({ step: 'idle', failed: true })
    if (get().step !== 'waiting' || closed) return void leaveRoom(room.id)
    own = room.id
    look()
  }

  function stopWaiting(change: Partial<RematchState>): void {
    for (const timer of timers) clearTimeout(timer)
    timers = []
    set(change)
  }
  function giveUp(): void {
    if (own !== null && alone?.(own)) {
      own = null
      stopWaiting({})
      return
    }
    leave('over')
  }
  /** The person waits no longer. Their table is gone before the next screen looks for one. */
  function leave(step: RematchState['step'] = 'idle'): void {
    const table = own
    own = null
    stopWaiting({ step })
    if (table !== null) void leaveRoom(table)
  }
  async function invite(): Promise<void> {
    const [only, ...more] = others
    if (!only || more.length) return
    const outcome = await sendGameInvite(only.id, game)
    if (outcome.ok) set({ invited: true })
    // Such as after a game that came of an invitation: nothing can call them back, and nobody waits in vain.
    else if ((outcome.why === 'cooldown' || outcome.why === 'blocked') && get().step === 'waiting') giveUp()
  }

  async function again(): Promise<void> {
    if (get().step === 'waiting') return
    const table = theirs()
    set({ step: 'waiting', failed: false })
    timers = [setTimeout(() => void invite(), INVITE_MS), setTimeout(giveUp, REMATCH_MS)]
    if (!(table && (await sitDown(table)))) await openTable()
    // A table for more than two fills best where everybody sees it.
    if (seatsFor(game) > 2 && own !== null) timers.push(setTimeout(giveUp, LOOK_MS))
  }

  /** From now on it sees who wants another game, until the returned function ends that. */
  function open(): () => void {
    closed = false
    // Two people may have several matches at a time. One that runs already is no rematch, and would take the place of the result.
    const running = [useMatchBegun.getState().match?.id, ...startedTablesOfMine().map(({ match_id }) => match_id)]
    const endings = [
      openWhatBegins((match) => {
        const isWithThem = match.players.some(({ user }) => others.some(({ id }) => id === user?.id))
        if (match.game !== game || running.includes(match.id) || !(isWithThem || get().step === 'waiting')) return false
        if (own !== null) void leaveIfOpen(own)
        own = null
        stopWaiting({})
        enter(match)
        return true
      }),
      useGamesHub.subscribe((now, before) => now.roomsWire !== before.roomsWire && look()),
    ]
    void refreshRooms()
    let looks = 0
    const timer = setInterval(() => {
      if (!isRealtimeConnected() || get().step === 'waiting' || ++looks % RARELY === 0) void refreshRooms()
    }, LOOK_MS)
    look()
    return () => {
      closed = true
      clearInterval(timer)
      leave()
      for (const end of endings) end()
    }
  }

  return { store, open, again: () => void again(), leave: () => leave() }
}
