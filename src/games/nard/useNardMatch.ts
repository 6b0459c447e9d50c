import { useEffect, useState } from 'react'
import { joinNardMatch } from './nardOnline'
import { useNardView } from './useNardView'

/** Joins a match against another player while its screen is open. */
export function useNardMatch(id: number, watch: boolean) {
  const [{ table, act, startFollowing }] = useState(() => joinNardMatch(id, watch))
  useEffect(() => startFollowing(), [startFollowing])
  return { view: useNardView(table, false), act }
}
