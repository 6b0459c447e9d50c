import { useLocation } from 'react-router'
import { Redirect } from '#/ui/navigation/navigation'

/** Handles addresses of games that have no screen. A match in the address opens from the hub. */
export function GamesRedirect() {
  const query = new URLSearchParams(useLocation().search)
  const match = query.has('watch') ? null : query.get('match')
  return <Redirect to={match ? `/game?match=${encodeURIComponent(match)}` : '/game'} />
}
