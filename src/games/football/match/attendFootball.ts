import { isChannelSubscribed, onChannelReady } from '#/core/realtime/socket'
import { noteOpened } from '../../platform/hub/rooms'
import { onMatchPresence, onMatchSettled } from '../../platform/match/matchEvents'
import { keepPresent } from '../../platform/match/presence'
import { matchChannel, unwatchMatchChannel, watchMatchChannel } from '../../platform/match/transport'
import { footballSince, onFootballTurn, setFootballAway } from './footballCalls'
import type { FootballSync } from './footballSync'
import { isFinished, mySideIn } from './footballView'

const POLL_MS = 2500
const SLOW_POLL_MS = 5000
const WATCH_MS = 1000

/** Asks for what has happened, where no event tells it. */
async function poll({ id, store, enqueueTurn, settle, resyncMatch }: FootballSync): Promise<void> {
  const { version } = store.getState().view
  const changes = await footballSince(id, version).catch(() => null)
  store.setState({ unheard: !changes })
  if (!changes) return
  const { events, deadline_at: deadlineAt, endsAt, result } = changes
  for (const turn of events) void enqueueTurn(turn, { deadlineAt, endsAt })
  if (result) void settle(result)
  else if (!events.length && changes.version !== version) void resyncMatch()
}

/** Sits at a match or looks on, until what it gives is called: hears what is told, asks where nothing is, and says who is there. */
export function attendFootball(sync: FootballSync): () => void {
  const { id, store, enqueueTurn, settle, resyncMatch, patch } = sync
  const channel = matchChannel(id)
  const isThis = (other: number) => other === id
  const plays = () => mySideIn(store.getState()) !== null
  const tellWhere = (away: boolean) => plays() && void setFootballAway(id, away)
  const onVisibility = () => {
    tellWhere(document.hidden)
    if (!document.hidden) void resyncMatch()
  }

  let timer: ReturnType<typeof setTimeout> | undefined
  let hasLeft = false
  const pollLater = () => {
    timer = setTimeout(
      async () => {
        const state = store.getState()
        const isDeaf = state.phase === 'playing' && !isFinished(state) && !isChannelSubscribed(channel)
        if (isDeaf && !state.busy && !document.hidden) await poll(sync)
        else if (!isDeaf && state.unheard) store.setState({ unheard: false })
        if (!hasLeft) pollLater()
      },
      store.getState().unheard ? SLOW_POLL_MS : POLL_MS,
    )
  }
  const watcher = setInterval(sync.watch, WATCH_MS)

  /** Who looks on says so too, so it waits until it is known who sits here. */
  let stopPresence: (() => void) | undefined
  const keepTold = () => {
    const state = store.getState()
    const runs = state.phase === 'playing' && !isFinished(state)
    if (runs && !stopPresence) {
      tellWhere(document.hidden)
      stopPresence = keepPresent(id, !plays())
    } else if (!runs && stopPresence) {
      stopPresence()
      stopPresence = undefined
    }
  }

  sync.start()
  noteOpened(id)
  const endings = [
    onFootballTurn((matchId, turn, news) => isThis(matchId) && void enqueueTurn(turn, news)),
    onMatchPresence((matchId, presence) => isThis(matchId) && patch({ presence })),
    onMatchSettled((matchId, result) => isThis(matchId) && void settle(result)),
    onChannelReady(() => {
      void resyncMatch()
      if (!document.hidden) tellWhere(false)
    }, channel),
    store.subscribe(keepTold),
    () => document.removeEventListener('visibilitychange', onVisibility),
    () => clearInterval(watcher),
    () => clearTimeout(timer),
    () => stopPresence?.(),
    () => unwatchMatchChannel(id),
    sync.stop,
  ]
  document.addEventListener('visibilitychange', onVisibility)
  watchMatchChannel(id)
  if (store.getState().phase === 'booting') void resyncMatch()
  keepTold()
  pollLater()
  return () => {
    hasLeft = true
    for (const end of endings) end()
  }
}
