import { type RefObject, useEffect } from 'react'
import { useNavigate } from 'react-router'
import { loadChallenges } from '#/competitions/competitionApi'
import { haptic } from '#/core/device/haptics'
import { inTurn } from '#/core/floor/turns'
import { useFlavor } from '#/core/net/flavour'
import { useHasSession } from '#/core/net/tokens'
import { whenBack } from '#/core/net/whenBack'
import { isRealtimeConnected, onChannelReady, onRealtimeConnection } from '#/core/realtime/socket'
import { enterMatch } from '#/games/platform/hub/hubRoutes'
import { openHubSheet } from '#/games/platform/hub/hubSheet'
import { gamesState } from '#/games/platform/hub/hubStore'
import { useQuizShown } from '#/games/platform/hub/quizShown'
import { refreshCatalogue, refreshGameHistory, refreshGamesHub, refreshNearbyPlayers, refreshRooms } from '#/games/platform/hub/refreshHub'
import { openWhatBegins } from '#/games/platform/lobby/matchBegun'
import type { GameMatch } from '#/games/platform/match/gameMatch'
import { levelOf, useProgressStore } from '#/rewards/level/progressStore'
import { preloadGameSounds } from '#/ui/sound/preloadGameSounds'
import type { HubErrand } from './useHubLink'

const EVERY_MS = 10_000

/** Keeps the hub fresh while it shows. */
export function useHubLive(active: boolean, errand: RefObject<HubErrand>): void {
  const signedIn = useHasSession()
  const { around } = useFlavor()

  useEffect(() => {
    if (!active) return
    preloadGameSounds()
    void refreshGamesHub()
    if (!signedIn) return
    if (!gamesState().catalogueRows) void refreshCatalogue()
    const read = () => {
      if (around) void refreshNearbyPlayers()
      void refreshGameHistory()
      void loadChallenges()
    }
    read()
    return whenBack(read)
  }, [active, signedIn, around])

  useEffect(() => {
    if (!active || !signedIn) return
    const tick = () => {
      if (!document.hidden) void (isRealtimeConnected() ? refreshRooms() : refreshGamesHub())
    }
    let timer: ReturnType<typeof setInterval>
    const endings = [
      onChannelReady(() => void refreshGamesHub()),
      onRealtimeConnection(() => {
        clearInterval(timer)
        timer = setInterval(tick, EVERY_MS)
      }),
      () => clearInterval(timer),
    ]
    return () => {
      for (const end of endings) end()
    }
  }, [active, signedIn])

  useBegunMatches(active && signedIn, errand)
  useLevelGreeting(active)
}

/**
 * Opens the matches that begin while the person looks on: an opponent was found, or a table of theirs is full. Whoever just comes back to the
 * games goes on with the one that they have left, and whoever is led to something else is asked.
 */
function useBegunMatches(active: boolean, errand: RefObject<HubErrand>): void {
  const navigate = useNavigate()
  useEffect(() => {
    if (!active) return
    function enter(match: GameMatch): boolean {
      // A quiz lies over the hub: nobody is called away from it.
      if (useQuizShown.getState().shown) return false
      haptic('match')
      void enterMatch(match, navigate)
      return true
    }
    return openWhatBegins(
      (match) => errand.current !== 'led' && enter(match),
      (match) => errand.current === 'look' && enter(match),
    )
  }, [active, navigate, errand])
}

/** A level that was reached since the person was last told of one. */
function useLevelGreeting(active: boolean): void {
  const { level } = levelOf(useProgressStore(({ xp }) => xp))
  const { seenLevel, markLevelSeen } = useProgressStore()
  useEffect(() => {
    if (!active || level === seenLevel) return
    if (!seenLevel || level < seenLevel) return markLevelSeen(level)
    return inTurn('level', () => openHubSheet({ kind: 'level', up: level }))
  }, [active, level, seenLevel, markLevelSeen])
}
