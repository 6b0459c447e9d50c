import { useEffect, useState } from 'react'
import { useNardView } from '../table/useNardView'
import { joinNardMatch } from './nardOnline'

/** Joins a match against another player while its screen is open. */
export function useNardMatch(id: number, watch: boolean) {
  const [{ table, act, startFollowing }] = useState(() => joinNardMatch(id, watch))
  useEffect(() => startFollowing(), [startFollowing])
  return { view: useNardView(table, false), act }
}
