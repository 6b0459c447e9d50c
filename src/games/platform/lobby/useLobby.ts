import { useEffect, useEffectEvent, useState } from 'react'
import { useLocation } from 'react-router'
import { useStore } from 'zustand'
import { haptic } from '#/core/device/haptics'
import { useHasSession } from '#/core/session/tokens'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { enterMatch } from '../hub/hubRoutes'
import { createLobby, type GameLobby, type LobbySetup } from './lobby'
import { parseLobbyAddress } from './lobbyAddress'

/** The lobby of a game, set up from the current address. `enters`: a match opens by itself once it is found. */
export function useLobby(setup: LobbySetup, enters = true): GameLobby {
  const { pathname, search, key } = useLocation()
  const navigate = useNavigate()
  const signedIn = useHasSession()
  const createEntry = () => ({ pathname, search, lobby: createLobby(setup, parseLobbyAddress(search), key, navigate) })
  const [made, setMade] = useState(createEntry)
  // Another query on the same path means another lobby. The path has to match, because a screen that is closing already sees the next
  // address.
  if (made.pathname === pathname && made.search !== search) setMade(createEntry)
  const { lobby } = made
  const isOpen = signedIn || setup.bot !== undefined
  useEffect(() => (isOpen ? lobby.open() : undefined), [isOpen, lobby])

  const found = useStore(lobby.store, (state) => state.found)
  const enterFoundMatch = useEffectEvent(() => {
    if (!found) return
    haptic('match')
    void enterMatch(found, (path) => navigate(path, { replace: true }))
  })
  useEffect(() => {
    if (found && enters) enterFoundMatch()
  }, [found, enters])
  return lobby
}
