import { useLocation } from 'react-router'
import { LeadOn } from '#/ui/kit/navigation'

/** Handles addresses of games that have no screen. A match in the address opens from the hub. */
export function ToGames() {
  const asked = new URLSearchParams(useLocation().search)
  const match = asked.has('watch') ? null : asked.get('match')
  return <LeadOn to={match ? `/game?match=${encodeURIComponent(match)}` : '/game'} />
}
