import { createContext } from 'react'

/** Whether a screen lies over the tabs, as something that one closes, or deeper in what it was opened from. The shell knows. */
export const LiesOver = createContext(false)
