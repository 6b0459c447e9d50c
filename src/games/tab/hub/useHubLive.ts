import { type RefObject, useEffect } from 'react'
import { loadChallenges } from '#/competitions/competitionApi'
import { useFlavor } from '#/core/access/flavor'
import { haptic } from '#/core/device/haptics'
import { useLoad } from '#/core/net/reading/useLoad'
import { isRealtimeConnected, onRealtimeConnection } from '#/core/realtime/socket'
import { preloadGameSounds } from '#/core/sound/preloadGameSounds'
import { enterMatch } from '#/games/platform/hub/hubRoutes'
import { openHubSheet } from '#/games/platform/hub/hubSheet'
import { gamesState } from '#/games/platform/hub/hubStore'
import { useQuizShown } from '#/games/platform/hub/quizShown'
import { refreshCatalogue, refreshGameHistory, refreshGamesHub, refreshNearbyPlayers, refreshRooms } from '#/games/platform/hub/refreshHub'
import { registerMatchOpener } from '#/games/platform/lobby/announceMatch'
import type { GameMatch } from '#/games/platform/match/gameMatch'
import { levelOf, useProgressStore } from '#/rewards/level/progressStore'
import { whenFree } from '#/ui/navigation/interruptions/whenFree'
import { useNavigate } from '#/ui/navigation/useNavigate'
import type { HubVisit } from './useHubLink'

const EVERY_MS = 10_000

/** Keeps the hub up to date while it is visible. */
export function useHubLive(active: boolean, visit: RefObject<HubVisit>): void {
  const { around } = useFlavor()

  useEffect(() => {
    if (active) preloadGameSounds()
  }, [active])
  useLoad(active && refreshGamesHub, [])
  useLoad(active && (() => !!gamesState().catalogueRows || refreshCatalogue()), [])
  useLoad(active && around && refreshNearbyPlayers, [], { refreshes: true })
  // The quiz is played on the hub, so its matches are known only once it has closed.
  const isQuizShown = useQuizShown(({ shown }) => shown)
  useLoad(active && !isQuizShown && refreshGameHistory, [], { refreshes: true })
  useLoad(active && loadChallenges, [], { refreshes: true })

  useEffect(() => {
    if (!active) return
    const refreshHub = () => {
      if (!document.hidden) void (isRealtimeConnected() ? refreshRooms() : refreshGamesHub())
    }
    let timer: ReturnType<typeof setInterval>
    const cleanups = [
      onRealtimeConnection(() => {
        clearInterval(timer)
        timer = setInterval(refreshHub, EVERY_MS)
      }),
      () => clearInterval(timer),
    ]
    return () => {
      for (const cleanUp of cleanups) cleanUp()
    }
  }, [active])

  useBegunMatches(active, visit)
  useLevelGreeting(active)
}

/**
 * Opens matches that begin while the user is on the hub: an opponent was found, or their table is full. A user who just returns to the
 * games continues the match that they left. A user who has followed a link to something else is asked first.
 */
function useBegunMatches(active: boolean, visit: RefObject<HubVisit>): void {
  const navigate = useNavigate()
  useEffect(() => {
    if (!active) return
    function openBegunMatch(match: GameMatch): boolean {
      // The quiz covers the hub and must not be interrupted.
      if (useQuizShown.getState().shown) return false
      haptic('match')
      void enterMatch(match, navigate)
      return true
    }
    return registerMatchOpener({
      open: (match, isRunning) => (isRunning ? visit.current === 'justArrived' : visit.current !== 'followedLink') && openBegunMatch(match),
    })
  }, [active, navigate, visit])
}

/** Announces a level that the user has reached since the last announcement. */
function useLevelGreeting(active: boolean): void {
  const { level } = levelOf(useProgressStore(({ xp }) => xp))
  const { seenLevel, markLevelSeen } = useProgressStore()
  useEffect(() => {
    if (!active || level === seenLevel) return
    if (!seenLevel || level < seenLevel) return markLevelSeen(level)
    return whenFree('level', () => openHubSheet({ kind: 'level', up: level }))
  }, [active, level, seenLevel, markLevelSeen])
}
