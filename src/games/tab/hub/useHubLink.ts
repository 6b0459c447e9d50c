import { type RefObject, useEffect, useRef } from 'react'
import { type NavigateFunction, useLocation } from 'react-router'
import { asksTo } from '#/core/net/onlyShows'
import { toSampleId } from '#/core/net/sampleIds'
import { serverNow } from '#/core/net/serverClock'
import { hasSession } from '#/core/net/tokens'
import { HUB } from '#/games/platform/game'
import { isKnownGame } from '#/games/platform/gameCatalogue'
import { gameIdOf } from '#/games/platform/games'
import { openMatch, openRoomCode, playMatch, showInvite, startQuiz } from '#/games/platform/hub/hubRoutes'
import { openHubSheet, useHubSheet } from '#/games/platform/hub/hubSheet'
import { sampleGames } from '#/games/platform/sampleGames'
import { useNavigate } from '#/lib/useNavigate'
import { loadSamplePeople } from '#/people/loadSamplePeople'
import { useReplace } from '#/ui/kit/navigation'
import { trackNavigation } from '#/ui/kit/trackNavigation'

const ASKS = ['quick', 'room', 'quiz', 'match', 'invite'] as const

/**
 * Why the user is on the hub. `look`: to look around. `led`: a link or notification has opened something. `busy`: they have tapped
 * something since.
 */
export type HubErrand = 'look' | 'led' | 'busy'

/**
 * Performs the request in the address, once. Links and notifications open the hub with a table, match or invitation. Returns why the user
 * is here.
 */
export function useHubLink(active: boolean): RefObject<HubErrand> {
  const { search } = useLocation()
  const navigate = useNavigate()
  const replace = useReplace()
  const errand = useRef<HubErrand>('look')
  useEffect(() => {
    if (!active) return
    const begin = () => {
      errand.current = 'busy'
    }
    document.addEventListener('click', begin, true)
    return () => {
      document.removeEventListener('click', begin, true)
      errand.current = 'look'
    }
  }, [active])
  useEffect(() => {
    if (!active) return
    const asked = new URLSearchParams(search)
    if (!ASKS.some((name) => asked.has(name))) return
    errand.current = 'led'
    if (replace(HUB)) void follow(asked, navigate)
  }, [active, search, navigate, replace])
  return errand
}

/** Leads to the row that should be highlighted. */
export function useHubPointer(active: boolean): void {
  const replace = useReplace()
  const line = useHubSheet((view) => view.line)
  useEffect(() => {
    if (!active || !line) return
    // This fails while a newer address is pending, and is then tried again.
    if (replace(`${HUB}?focus=${line}`)) useHubSheet.setState({ line: null })
  }, [active, line, replace])
}

async function follow(asked: URLSearchParams, go: NavigateFunction): Promise<void> {
  const [room, match, invite] = ['room', 'match', 'invite'].map((name) => asked.get(name))
  if (asksTo('quick', asked)) return startQuiz({ cup: asked.get('cup') ?? undefined })
  if (room) return openRoomCode(room, go)
  if (!hasSession()) return followAlone(asked, go)
  if (match) return openMatch(match, go)
  if (invite) return showInvite(invite, asked.get('g'))
}

/** Without an account, only sample people can have invited the user. */
async function followAlone(asked: URLSearchParams, go: NavigateFunction): Promise<void> {
  const isHere = trackNavigation()
  const { samplePeople } = await loadSamplePeople()
  if (!isHere()) return
  const person = (name: string) => samplePeople().find(({ id }) => id === toSampleId(asked.get(name)))
  if (asked.has('quiz')) return startQuiz({ rival: person('quiz') })
  if (asked.has('match')) {
    const match = sampleGames(samplePeople(), serverNow()).matches.find(({ id }) => id === asked.get('match'))
    return match && playMatch(match, go)
  }
  const who = person('invite')
  const game = gameIdOf(asked.get('g') ?? '')
  if (who && isKnownGame(game)) openHubSheet({ kind: 'offer', who, game })
  else openHubSheet({ kind: 'games', reason: who ? 'invite' : 'pick', who })
}
