import { createContext } from 'react'

/** Whether a screen has a close button, because it covers a tab, or a back button. Set by `app/frame/ScreenFrame.tsx`. */
export const HasCloseButton = createContext(false)
