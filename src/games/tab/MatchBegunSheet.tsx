import { Play } from 'lucide-react'
import { useEffect } from 'react'
import { useMyUserId } from '#/account/ownIdentity'
import { useT } from '#/core/i18n/hooks'
import { matchPath } from '#/games/platform/gamePaths'
import { gameOf } from '#/games/platform/games'
import { GameArt } from '#/games/platform/hub/GameArt'
import { useQuizShown } from '#/games/platform/hub/quizShown'
import { declineMatch, markMatchOpening } from '#/games/platform/lobby/announceMatch'
import { useWaitedMatches } from '#/games/platform/lobby/waitedMatches'
import { type GameMatch, isMatchOver, isOverForMe } from '#/games/platform/match/gameMatch'
import { alertMatchMissed } from '#/games/platform/match/matchAlerts'
import { fetchMatch } from '#/games/platform/match/matchCalls'
import { stashMatch } from '#/games/platform/match/stashedMatch'
import { closeQuiz } from '#/games/quiz/closeQuiz'
import { orElse } from '#/lib/rethrowBug'
import { SECOND } from '#/lib/time'
import { toPersonCached } from '#/people/toPersonCached'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { Button } from '#/ui/kit/buttons/Button'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useLastValue } from '#/ui/kit/useLastValue'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useWhenFree } from '#/ui/navigation/interruptions/whenFree'
import { useNavigate } from '#/ui/navigation/useNavigate'

const LOOK_MS = 3 * SECOND

/** A tap on a notice closes all sheets just before it opens its page. That is no answer: unless the match opens, the user is asked again. */
function declineUnlessLeaving(): void {
  const { href } = location
  queueMicrotask(() => {
    const { asked } = useWaitedMatches.getState()
    if (location.href === href) declineMatch()
    else if (asked) markMatchOpening(asked.id)
  })
}

/**
 * Tells the user that a match has begun while they were elsewhere, with a button to join. Appears on every screen except another match,
 * which must not be interrupted.
 */
export function MatchBegunSheet() {
  const t = useT()
  const match = useWaitedMatches(({ asked }) => asked)
  const shown = useLastValue(match)
  const isOpen = useWhenFree('gameStarted', match !== null)
  // The end of a match is reported only to users who have opened it.
  useEffect(() => {
    if (!match) return
    const checkMatchOver = async () => {
      const now = await fetchMatch(match.id).catch(orElse(null))
      if (!now || !isOverForMe(now) || useWaitedMatches.getState().asked !== match) return
      declineMatch()
      // Otherwise the user has finished it on another phone.
      if (isMatchOver(now)) alertMatchMissed(match)
    }
    const timer = setInterval(() => void checkMatchOver(), LOOK_MS)
    return () => clearInterval(timer)
  }, [match])
  return (
    <Sheet open={isOpen} onClose={declineUnlessLeaving} title={t('lobby.begun.go')} header={null}>
      {shown && <Begun match={shown} />}
    </Sheet>
  )
}

function Begun({ match }: { match: GameMatch }) {
  const t = useT()
  const navigate = useNavigate()
  const ownId = useMyUserId()
  const opponent = toPersonCached(match.players.find(({ user }) => user && user.id !== ownId)?.user)
  const game = t(gameOf(match.game)?.name ?? 'game.one')

  async function openMatch(): Promise<void> {
    const isStillHere = guardNavigation()
    // Only one quiz can be open at a time.
    if (useQuizShown.getState().shown) await closeQuiz()
    if (!isStillHere()) return
    // A quiz starts where this match says, and its questions may have begun since.
    if (match.game !== 'quiz') stashMatch(match)
    markMatchOpening(match.id)
    navigate(matchPath(match.game, match.id))
  }
  return (
    <div className="flex flex-col items-center pt-4 text-center">
      <span className="relative">
        <PersonAvatar person={opponent ?? {}} size={84} />
        <GameArt game={match.game} size="sm" className="-end-2 -bottom-2 absolute size-10 rounded-xl ring-3 ring-ground" />
      </span>
      <h2 className="h1 mt-5 text-balance">{opponent ? t('lobby.begun.title', { name: opponent.name }) : game}</h2>
      <p className="mt-1 text-balance text-ink-muted">{t('lobby.begun.body', { game })}</p>
      <Button
        variant="primary"
        size="lg"
        block
        className="mt-6"
        icon={<Play aria-hidden="true" size={18} fill="currentColor" />}
        onClick={() => void openMatch()}
      >
        {t('lobby.begun.go')}
      </Button>
      <Button variant="ghost" size="lg" block className="mt-1" onClick={declineMatch}>
        {t('lobby.begun.stay')}
      </Button>
    </div>
  )
}
