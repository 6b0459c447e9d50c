import { useEffect } from 'react'
import { type NavigateFunction, useLocation, useNavigate } from 'react-router'
import { asksTo } from '#/core/net/onlyShows'
import { serverNow } from '#/core/net/serverClock'
import { amongSamples } from '#/core/net/withoutAccount'
import { HUB } from '#/games/platform/game'
import { isKnownGame } from '#/games/platform/gameCatalogue'
import { openMatch, openRoomCode, playMatch, showInvite, startQuiz } from '#/games/platform/hub/hubRoutes'
import { openHubSheet, useHubSheet } from '#/games/platform/hub/hubSheet'
import { sampleGames } from '#/games/platform/sampleGames'
import { loadSamplePeople } from '#/people/loadSamplePeople'
import { useReplace } from '#/ui/kit/navigation'

const ASKS = ['quick', 'room', 'quiz', 'match', 'invite'] as const

/** Does what the address asks for, once: links and notices lead to the hub with a table, a match or an invitation. */
export function useHubLink(active: boolean): void {
  const { search } = useLocation()
  const navigate = useNavigate()
  const replace = useReplace()
  useEffect(() => {
    if (!active) return
    const asked = new URLSearchParams(search)
    if (!ASKS.some((name) => asked.has(name))) return
    if (replace(HUB)) void follow(asked, navigate)
  }, [active, search, navigate, replace])
}

/** Leads to the line that something has pointed at. */
export function useHubPointer(active: boolean): void {
  const replace = useReplace()
  const line = useHubSheet((view) => view.line)
  useEffect(() => {
    if (!active || !line) return
    useHubSheet.setState({ line: null })
    replace(`${HUB}?focus=${line}`)
  }, [active, line, replace])
}

async function follow(asked: URLSearchParams, go: NavigateFunction): Promise<void> {
  const [room, match, invite] = ['room', 'match', 'invite'].map((name) => asked.get(name))
  if (asksTo('quick', asked)) return startQuiz({ cup: asked.get('cup') ?? undefined })
  if (room) return openRoomCode(room, go)
  if (amongSamples()) return followAlone(asked, go)
  if (match) return openMatch(match, go)
  if (invite) return showInvite(invite)
}

/** Without an account nobody but the sample people can have asked. */
async function followAlone(asked: URLSearchParams, go: NavigateFunction): Promise<void> {
  const { DEMO_PERSONAS } = await loadSamplePeople()
  const person = (name: string) => DEMO_PERSONAS.find(({ id }) => String(id) === asked.get(name))
  if (asked.has('quiz')) return startQuiz({ rival: person('quiz') })
  if (asked.has('match')) {
    const match = sampleGames(DEMO_PERSONAS, serverNow()).matches.find(({ id }) => id === asked.get('match'))
    return match && playMatch(match, go)
  }
  const who = person('invite')
  const game = asked.get('g')
  if (who && isKnownGame(game)) openHubSheet({ kind: 'offer', who, game })
  else openHubSheet({ kind: 'games', reason: who ? 'invite' : 'pick', who })
}
