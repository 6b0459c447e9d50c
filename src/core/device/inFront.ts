import { createContext } from 'react'

/**
 * Whether the surrounding page is the visible one. Tabs stay mounted in the background, where their open overlays must not keep the back
 * button, the focus, the scroll lock or other sheets. The hooks for these check it themselves.
 */
export const InFrontContext = createContext(true)
