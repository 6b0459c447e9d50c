import { useEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { haptic } from '#/core/device/haptics'
import { joinNardQueue, leaveNardQueue } from './nardCalls'

const ASK_EVERY_MS = 2000
const MOST_ASKS = 90

/** Looks for an opponent, and goes to the table with them. */
export function useNardSearch() {
  const navigate = useNavigate()
  const [searching, setSearching] = useState(false)
  const [failed, setFailed] = useState(false)
  /** Another number ends the search that runs. */
  const search = useRef(0)
  useEffect(
    () => () => {
      search.current++
    },
    [],
  )

  async function start(to: number): Promise<void> {
    const mine = ++search.current
    haptic('medium')
    setFailed(false)
    setSearching(true)
    for (let asked = 0; asked < MOST_ASKS; asked++) {
      let match: number | null
      try {
        match = await joinNardQueue(to)
      } catch {
        if (mine === search.current) {
          setFailed(true)
          setSearching(false)
        }
        return
      }
      if (mine !== search.current) return
      if (match) {
        haptic('success')
        navigate(`/nard?match=${match}`, { replace: true })
        return
      }
      await new Promise((resolve) => setTimeout(resolve, ASK_EVERY_MS))
      if (mine !== search.current) return
    }
    setSearching(false)
  }

  function cancel(): void {
    search.current++
    setSearching(false)
    void leaveNardQueue()
  }

  return { searching, failed, start, cancel }
}
