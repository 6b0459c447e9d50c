import { useEffect } from 'react'
import { type NavigateFunction, useLocation, useNavigate } from 'react-router'
import { serverNow } from '#/core/net/serverClock'
import { hasSession } from '#/core/net/tokens'
import { isKnownGame } from '#/games/platform/gameCatalogue'
import { openMatch, openRoomCode, playMatch, startQuiz } from '#/games/platform/hub/hubRoutes'
import { openHubSheet, pointAt, useHubSheet } from '#/games/platform/hub/hubSheet'
import { refreshGamesHub } from '#/games/platform/hub/refreshHub'
import { sampleGames } from '#/games/platform/sampleGames'
import { loadSamplePeople } from '#/people/loadSamplePeople'

const ASKS = ['quick', 'room', 'quiz', 'match', 'invite'] as const

/** Does what the address asks for, once: links and notices lead to the hub with a table, a match or an invitation. */
export function useHubLink(active: boolean): void {
  const { search } = useLocation()
  const navigate = useNavigate()
  useEffect(() => {
    if (!active) return
    const asked = new URLSearchParams(search)
    if (!ASKS.some((name) => asked.has(name))) return
    navigate('/game', { replace: true })
    void follow(asked, navigate)
  }, [active, search, navigate])
}

/** Leads to the line that something has pointed at. */
export function useHubPointer(active: boolean): void {
  const navigate = useNavigate()
  const line = useHubSheet((view) => view.line)
  useEffect(() => {
    if (!active || !line) return
    useHubSheet.setState({ line: null })
    navigate(`/game?focus=${line}`, { replace: true })
  }, [active, line, navigate])
}

async function follow(asked: URLSearchParams, go: NavigateFunction): Promise<void> {
  const [room, match, invite] = ['room', 'match', 'invite'].map((name) => asked.get(name))
  if (asked.has('quick')) return startQuiz({ cup: asked.get('cup') ?? undefined })
  if (room) return openRoomCode(room, go)
  if (!hasSession()) return followAlone(asked, go)
  if (match) return openMatch(match, go)
  if (invite) {
    await refreshGamesHub()
    pointAt(`invite-${invite}`)
  }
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
