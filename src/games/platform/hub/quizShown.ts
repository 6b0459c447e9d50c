import { create } from 'zustand'
import { startOverlayActivity } from '#/ui/navigation/interruptions/whenFree'

interface QuizShown {
  shown: boolean
  /** There is no opponent yet. */
  searches: boolean
  /** There is an opponent and no result yet, so leaving would give the quiz up. */
  runs: boolean
}

/** Whether the quiz covers the games tab. Separate from the quiz's own store, which loads with all questions when the first quiz begins. */
export const useQuizShown = create<QuizShown>()(() => ({ shown: false, searches: false, runs: false }))

const activityOf = ({ shown, searches }: QuizShown) => (shown ? (searches ? 'read' : 'play') : null)

let end: (() => void) | null = null
// Set before the quiz renders: its code may still be loading, and a sheet that opened in the meantime would cover it.
useQuizShown.subscribe((now, before) => {
  const activity = activityOf(now)
  if (activity === activityOf(before)) return
  const endPrevious = end
  end = activity && startOverlayActivity(activity)
  // Only now, or something could open in between.
  endPrevious?.()
})
