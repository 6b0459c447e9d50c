import { useEffect } from 'react'
import { Navigate, useLocation } from 'react-router'
import { toComeAt } from '../toCome'
import { pointAt, tellSoon } from './hubSheet'

/** An address of the games under which there is no screen. A match and a table are shown in the hub, and of the rest it is said why. */
export function ToGames() {
  const { pathname, search } = useLocation()
  const asked = new URLSearchParams(search)
  const match = asked.has('watch') ? null : asked.get('match')
  const room = asked.get('room')
  const missing = match || room ? null : toComeAt(pathname)
  useEffect(() => {
    if (missing) tellSoon(missing)
    else if (room && !match) pointAt(`table-${room}`)
  }, [missing, room, match])
  return <Navigate replace to={match ? `/game?match=${encodeURIComponent(match)}` : '/game'} />
}
