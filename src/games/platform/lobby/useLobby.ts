import { useEffect, useEffectEvent, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { useStore } from 'zustand'
import { useHasSession } from '#/core/net/tokens'
import { enterMatch } from '../hub/hubRoutes'
import { createLobby, type GameLobby, type LobbySetup } from './lobby'
import { readLobbyAddress } from './lobbyAddress'

/** The lobby of a game, from the address that has led here. `enters`: whatever is found opens by itself. */
export function useLobby(setup: LobbySetup, enters = true): GameLobby {
  const { pathname, search, key } = useLocation()
  const navigate = useNavigate()
  const signedIn = useHasSession()
  const make = () => ({ pathname, search, lobby: createLobby(setup, readLobbyAddress(search), key, navigate) })
  const [made, setMade] = useState(make)
  // Another question to the same place is another lobby. On its way out the screen already sees the next one's address.
  if (made.pathname === pathname && made.search !== search) setMade(make)
  const { lobby } = made
  const isOpen = signedIn || setup.house !== undefined
  useEffect(() => (isOpen ? lobby.open() : undefined), [isOpen, lobby])

  const found = useStore(lobby.store, (state) => state.found)
  const enter = useEffectEvent(() => found && void enterMatch(found, (path) => navigate(path, { replace: true })))
  useEffect(() => {
    if (found && enters) enter()
  }, [found, enters])
  return lobby
}
