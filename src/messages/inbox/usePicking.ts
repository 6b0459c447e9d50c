import { useState } from 'react'
import type { ChatThread } from '#/messages/records'

/** Choosing several conversations of the main list. */
export function usePicking(main: readonly ChatThread[]) {
  const [on, setOn] = useState(false)
  const [picked, setPicked] = useState<number[]>([])
  // One that has left the list meanwhile is not chosen any more.
  const ids = picked.filter((id) => main.some((thread) => thread.id === id))
  const leave = () => {
    setOn(false)
    setPicked([])
  }
  return {
    on,
    ids,
    leave,
    toggle: (id: number) => {
      setOn(true)
      setPicked((before) => (before.includes(id) ? before.filter((other) => other !== id) : [...before, id]))
    },
    all: () => setPicked(main.map(({ id }) => id)),
    none: () => setPicked([]),
    /** Does something to all of them, and ends the choosing. */
    finish: (run: (ids: number[]) => void) => {
      run(ids)
      leave()
    },
    every: (test: (thread: ChatThread) => boolean) => ids.length > 0 && main.filter(({ id }) => ids.includes(id)).every(test),
  }
}
