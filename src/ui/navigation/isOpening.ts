import { createContext } from 'react'

/** Whether the next screen is loading. The previous one stays visible until then. */
export const IsOpeningContext = createContext(false)
