import { useSearchParams } from 'react-router'
import { NardScreen } from './NardScreen'
import { readNardAddress } from './nardAddress'
import type { NardLevel } from './nardBot'
import { useNardMatch } from './useNardMatch'
import { useNardPractice } from './useNardPractice'

/** `?match=` opens a match with somebody, `?bot=` and `&to=` one against the bot. */
export function NardRoute() {
  const [query] = useSearchParams()
  const place = readNardAddress(query)
  if ('match' in place) return <NardOnlineScreen key={place.match} id={place.match} />
  return <NardPracticeScreen key={`${place.level} ${place.to}`} {...place} />
}

const NardOnlineScreen = ({ id }: { id: number }) => <NardScreen {...useNardMatch(id)} />
const NardPracticeScreen = ({ level, to }: { level: NardLevel; to: number }) => <NardScreen {...useNardPractice(level, to)} />
