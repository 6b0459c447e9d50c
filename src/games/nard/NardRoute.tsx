import { useEffect } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { MatchLoading } from '#/games/platform/match/MatchLoading'
import { leaveTo, useCoverShell } from '#/ui/kit/navigation'
import { NardScreen } from './NardScreen'
import { readNardAddress } from './nardAddress'
import type { NardLevel } from './nardBot'
import { useNardMatch } from './useNardMatch'
import { useNardPractice } from './useNardPractice'

const LOBBY = '/nard/lobby'

/** `?match=` opens a match with somebody, `&watch=1` to look on, `?bot=` and `&to=` one against the bot. */
export function NardRoute() {
  const [query] = useSearchParams()
  const place = readNardAddress(query)
  if ('match' in place) return <NardOnlineScreen key={place.match} id={place.match} watch={place.watch} />
  return <NardPracticeScreen key={`${place.level} ${place.to}`} {...place} />
}

/** Until the match is known there is no board: what stands in for it looks like one that has begun. */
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
