import { createContext } from 'react'

/**
 * Whether a screen was opened over the tabs, so that its button closes it. Screens opened from there have a back button instead. Set by
 * `app/frame/ScreenFrame.tsx`.
 */
export const LiesOver = createContext(false)
