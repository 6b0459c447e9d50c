import { createContext } from 'react'

/**
 * Whether the page around is the one that shows. A tab's page stays mounted behind the others, and what lies open on it rests meanwhile: unseen,
 * it would hold the back button, the focus, the scrolling and the floor. The hooks that claim one of these ask for it themselves.
 */
export const InFront = createContext(true)
