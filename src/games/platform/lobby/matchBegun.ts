import { haptic } from '#/core/device/haptics'
import { isRefusal } from '#/core/net/apiClient'
import { sharedRead } from '#/core/net/sharedRead'
import { askUntilAnswered, whenBack } from '#/core/net/whenBack'
import { isRealtimeConnected, onChannelReady } from '#/core/realtime/socket'
import { ownMemory } from '#/lib/keptStore'
import { SECOND } from '#/lib/time'
import { gamesState, useGamesHub } from '../hub/hubStore'
import { openTablesOfMine, startedTablesOfMine } from '../hub/rooms'
import { type GameMatch, isMatchOver } from '../match/gameMatch'
import { fetchMatch } from '../match/matchCalls'
import { onMatchReady } from '../match/matchEvents'
import { usePlayedMatch } from '../match/playedMatch'
import { fetchRoom } from '../rooms/roomCalls'
import { useMatchBegun } from './matchBegunStore'

/** Opens a match and says so. `false`: this is no place for it. */
type Opener = (match: GameMatch) => boolean

/** The latest is asked first. */
const openers: Opener[] = []

/** What this run of the app knows of the matches that have begun. */
const mine = ownMemory(() => ({
  known: new Map<number, GameMatch>(),
  /** Somebody is about to open them. */
  taken: new Set<number>(),
  /** The person has been asked. */
  asked: new Set<number>(),
  /** They have begun while the person was at another one. */
  later: new Set<number>(),
  /** Tables at which the person has waited. */
  waitedAt: new Set<number>(),
}))

const isOpen = (id: number) => gamesState().opened.includes(id)

/** A place where people wait for a match, or may be led to one: it opens what begins, until the returned function is called. */
export function openWhatBegins(opener: Opener): () => void {
  watchForMatches()
  openers.unshift(opener)
  const { match } = useMatchBegun.getState()
  if (match) take(match)
  lookAtTables()
  return () => void openers.splice(openers.indexOf(opener), 1)
}

/** It counts as taken until its screen has come, and no longer when that never does. */
const OPENING_MS = 20 * SECOND

function take(match: GameMatch): boolean {
  if (!openers.some((open) => open(match))) return false
  const { taken } = mine()
  taken.add(match.id)
  if (useMatchBegun.getState().match?.id === match.id) useMatchBegun.setState({ match: null })
  setTimeout(() => taken.delete(match.id), OPENING_MS)
  return true
}

/** `ask`: where no place opens it by itself, the person is told of it, once. */
export function matchBegun(match: GameMatch, ask = true): void {
  const { known, taken, asked, later } = mine()
  known.set(match.id, match)
  const isOver = isMatchOver(match)
  // Nobody tells of the end of a match that was never opened: who comes to it later reads it anew.
  if (!isOver) setTimeout(() => known.delete(match.id), OPENING_MS)
  if (isOpen(match.id) || taken.has(match.id) || isOver || take(match)) return
  if (!ask || asked.has(match.id)) return
  if (usePlayedMatch.getState().id !== null) return void later.add(match.id)
  asked.add(match.id)
  haptic('match')
  useMatchBegun.setState({ match })
}

/** Reads a match as often as it takes. Null: there is no such match. */
const readMatch = sharedRead(async (id: number): Promise<GameMatch | null> => {
  let match: GameMatch | null = null
  await askUntilAnswered(async () => {
    match = await fetchMatch(id).catch((error: unknown) => {
      if (isRefusal(error)) return null
      throw error
    })
  })
  return match
})

export async function idBegun(id: number, ask = true): Promise<void> {
  const { known, taken } = mine()
  if (isOpen(id) || taken.has(id)) return
  const match = known.get(id) ?? (await readMatch(id))
  if (match) matchBegun(match, ask)
}

/** Nobody is called away from a match: what has begun meanwhile is told after it, if it still runs. */
function waitForEnd(played: number | null): void {
  const { known, asked, later } = mine()
  const { match } = useMatchBegun.getState()
  if (played === null) {
    const begun = [...later]
    later.clear()
    for (const id of begun) {
      known.delete(id)
      void idBegun(id)
    }
  } else if (match) {
    asked.delete(match.id)
    later.add(match.id)
    useMatchBegun.setState({ match: null })
  }
}

const LOOK_MS = 3 * SECOND
/** With the socket up, only every so many looks. */
const RARELY = 4
let looks = 0
let timer: ReturnType<typeof setInterval> | undefined

/** Sees which of the person's tables have become matches. Only who has waited there in this run is called to one from elsewhere. */
function lookAtTables(): void {
  const { waitedAt } = mine()
  const open = openTablesOfMine()
  for (const { id } of open) waitedAt.add(id)
  for (const { id, match_id } of startedTablesOfMine()) void idBegun(match_id, waitedAt.has(id))
  if (!open.length) {
    clearInterval(timer)
    timer = undefined
  } else timer ??= setInterval(() => (!isRealtimeConnected() || looks++ % RARELY === 0) && askForTables(), LOOK_MS)
}

/** Events may be missed, and nobody tells that a table's time is up. */
function askForTables(): void {
  if (!globalThis.document?.hidden) for (const { id } of openTablesOfMine()) void fetchRoom(id)
}

let installed = false

/** From now on, a match that begins with the person in it finds them, wherever they are. */
export function watchForMatches(): void {
  if (installed) return
  installed = true
  onMatchReady((id, match) => (match ? matchBegun(match) : void idBegun(id)))
  usePlayedMatch.subscribe(({ id }) => waitForEnd(id))
  useGamesHub.subscribe(({ roomsWire }, before) => roomsWire !== before.roomsWire && lookAtTables())
  whenBack(askForTables)
  onChannelReady(askForTables)
}
