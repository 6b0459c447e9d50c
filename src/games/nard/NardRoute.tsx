import { useEffect } from 'react'
import { useSearchParams } from 'react-router'
import { MatchLoading } from '#/games/platform/match/MatchLoading'
import { leaveTo, useCoverShell } from '#/ui/navigation/navigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import type { NardLevel } from './bot/nardBot'
import { useNardPractice } from './bot/useNardPractice'
import { parseNardAddress } from './nardAddress'
import { useNardMatch } from './online/useNardMatch'
import { NardScreen } from './table/NardScreen'

const LOBBY = '/nard/lobby'

/** `?match=` opens a match against another player, and `&watch=1` watches it. `?bot=` and `&to=` open a match against the bot. */
export function NardRoute() {
  const [query] = useSearchParams()
  const place = parseNardAddress(query)
  if ('match' in place) return <NardOnlineScreen key={place.match} id={place.match} watch={place.watch} />
  return <NardPracticeScreen key={`${place.level} ${place.to}`} {...place} />
}

/** Shows a loading screen in the style of a running match until the match is known. */
function NardOnlineScreen({ id, watch }: { id: number; watch: boolean }) {
  const navigate = useNavigate()
  const match = useNardMatch(id, watch)
  const { ready, gone } = match.view
  useCoverShell()
  useEffect(() => {
    if (gone) navigate(LOBBY, { replace: true })
  }, [gone, navigate])
  if (ready) return <NardScreen {...match} id={id} />
  return (
    <div className="nard-place">
      <MatchLoading onLeave={() => leaveTo(navigate, LOBBY)} />
    </div>
  )
}
const NardPracticeScreen = ({ level, to }: { level: NardLevel; to: number }) => <NardScreen {...useNardPractice(level, to)} />
