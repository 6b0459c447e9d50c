import { useState } from 'react'
import type { ChatThread } from '#/messages/records'

/** The selection of several conversations in the main list. */
export function usePicking(main: readonly ChatThread[]) {
  const [on, setOn] = useState(false)
  const [picked, setPicked] = useState<number[]>([])
  // Conversations that have left the list are no longer selected.
  const ids = picked.filter((id) => main.some((thread) => thread.id === id))
  const endPicking = () => {
    setOn(false)
    setPicked([])
  }
  return {
    on,
    ids,
    endPicking,
    toggle: (id: number) => {
      setOn(true)
      setPicked((before) => (before.includes(id) ? before.filter((other) => other !== id) : [...before, id]))
    },
    all: () => setPicked(main.map(({ id }) => id)),
    none: () => setPicked([]),
    /** Runs an action on all selected conversations and ends the selection. */
    finish: (run: (ids: number[]) => void) => {
      run(ids)
      endPicking()
    },
    every: (test: (thread: ChatThread) => boolean) => ids.length > 0 && main.filter(({ id }) => ids.includes(id)).every(test),
  }
}
