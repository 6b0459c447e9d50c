import { useEffect, useEffectEvent, useRef } from 'react'
import { useLocation } from 'react-router'
import { useActiveSanction } from '#/core/access/accountStore'
import { showSanction } from '#/core/access/sanctionSheet'
import { HUB } from '#/games/platform/game'
import { isAtGame } from '#/games/platform/gamePaths'
import { useQuizShown } from '#/games/platform/hub/quizShown'
import { closeQuiz } from '#/games/quiz/closeQuiz'
import { leaveTo } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'

/**
 * Closes every game for users who are banned from playing. They are told only once, even if several screens of the game have to close. Matches
 * stay open, because an opponent is waiting there.
 */
export function GameGate() {
  const { pathname, search } = useLocation()
  const navigate = useNavigate()
  const sanction = useActiveSanction('game')
  // The quiz has no address of its own.
  const isAtQuiz = useQuizShown(({ shown }) => shown)
  const isSearchingQuiz = useQuizShown(({ searches }) => searches)
  const isPlaying = isAtQuiz ? isSearchingQuiz : isAtGame(pathname) && !new URLSearchParams(search).has('match')
  const shownId = useRef<unknown>(null)

  const closeGame = useEffectEvent(async () => {
    if (!sanction) return
    if (shownId.current !== sanction.id) showSanction('game', sanction)
    shownId.current = sanction.id
    // biome-ignore lint/plugin: nothing has been awaited yet
    if (!isAtQuiz) return leaveTo(navigate, HUB)
    await closeQuiz()
  })
  const id = sanction?.id
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for the lobby below a match, which closes too
  useEffect(() => {
    if (!isPlaying) shownId.current = null
    else if (id !== undefined) void closeGame()
  }, [isPlaying, id, pathname])
  return null
}
