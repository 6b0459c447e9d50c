import { useLocation } from 'react-router'
import { LeadOn } from '#/ui/kit/navigation'

/** An address of the games under which there is no screen: its match opens from the hub. */
export function ToGames() {
  const asked = new URLSearchParams(useLocation().search)
  const match = asked.has('watch') ? null : asked.get('match')
  return <LeadOn to={match ? `/game?match=${encodeURIComponent(match)}` : '/game'} />
}
