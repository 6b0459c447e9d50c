import { createContext } from 'react'

/**
 * Whether a screen was opened over the tabs, so that its button closes it. Screens opened from there have a back button instead. The shell
 * sets this.
 */
export const LiesOver = createContext(false)
