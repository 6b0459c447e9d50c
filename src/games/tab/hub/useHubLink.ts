import { type RefObject, useEffect, useRef } from 'react'
import { type NavigateFunction, useLocation } from 'react-router'
import { serverNow } from '#/core/clock/serverClock'
import { isActionLink } from '#/core/links/isReadOnlyLink'
import { toSampleId } from '#/core/net/request/sampleIds'
import { hasSession } from '#/core/session/tokens'
import { HUB } from '#/games/platform/game'
import { isKnownGame } from '#/games/platform/gameCatalogue'
import { gameIdOf } from '#/games/platform/games'
import { openMatch, openRoomCode, playMatch, showInvite, startQuiz } from '#/games/platform/hub/hubRoutes'
import { openHubSheet, useHubSheet } from '#/games/platform/hub/hubSheet'
import { sampleGames } from '#/games/platform/sampleGames'
import { loadSamplePeople } from '#/people/loadSamplePeople'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useReplace } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'

const ASKS = ['quick', 'room', 'quiz', 'match', 'invite'] as const

/** What the user has done on the hub since it opened. `followedLink`: a link or notification has opened something there. */
export type HubVisit = 'justArrived' | 'followedLink' | 'hasTapped'

/** Performs the request in the address, once. Links and notifications open the hub with a table, match or invitation. */
export function useHubLink(active: boolean): RefObject<HubVisit> {
  const { search } = useLocation()
  const navigate = useNavigate()
  const replace = useReplace()
  const visit = useRef<HubVisit>('justArrived')
  useEffect(() => {
    if (!active) return
    const noteTap = () => {
      visit.current = 'hasTapped'
    }
    document.addEventListener('click', noteTap, true)
    return () => {
      document.removeEventListener('click', noteTap, true)
      visit.current = 'justArrived'
    }
  }, [active])
  useEffect(() => {
    if (!active) return
    const query = new URLSearchParams(search)
    if (!ASKS.some((name) => query.has(name))) return
    visit.current = 'followedLink'
    if (replace(HUB)) void openHubLink(query, navigate)
  }, [active, search, navigate, replace])
  return visit
}

/** Leads to the row that should be highlighted. */
export function useHighlightedRow(active: boolean): void {
  const replace = useReplace()
  const line = useHubSheet((view) => view.line)
  useEffect(() => {
    if (!active || !line) return
    // This fails while a newer address is pending, and is then tried again.
    if (replace(`${HUB}?focus=${line}`)) useHubSheet.setState({ line: null })
  }, [active, line, replace])
}

async function openHubLink(query: URLSearchParams, openPath: NavigateFunction): Promise<void> {
  const [room, match, invite] = ['room', 'match', 'invite'].map((name) => query.get(name))
  if (isActionLink('quick', query)) return startQuiz({ cup: query.get('cup') ?? undefined })
  if (room) return openRoomCode(room, openPath)
  if (!hasSession()) return openSampleLink(query, openPath)
  if (match) return openMatch(match, openPath)
  if (invite) return showInvite(invite, query.get('g'))
}

/** Without an account, only sample people can have invited the user. */
async function openSampleLink(query: URLSearchParams, openPath: NavigateFunction): Promise<void> {
  const isStillHere = guardNavigation()
  const { samplePeople } = await loadSamplePeople()
  if (!isStillHere()) return
  const findPerson = (name: string) => samplePeople().find(({ id }) => id === toSampleId(query.get(name)))
  if (query.has('quiz')) return startQuiz({ opponent: findPerson('quiz') })
  if (query.has('match')) {
    const match = sampleGames(samplePeople(), serverNow()).active.find(({ id }) => id === query.get('match'))
    return match && playMatch(match, openPath)
  }
  const who = findPerson('invite')
  const game = gameIdOf(query.get('g') ?? '')
  if (who && isKnownGame(game)) openHubSheet({ kind: 'offer', who, game })
  else openHubSheet({ kind: 'games', reason: who ? 'invite' : 'pick', who })
}
