import type { ReactNode } from 'react'
import { useHasOpened } from './useHasOpened'

/** For the part of a screen below the visible area. It renders after the first paint, so that the screen opens sooner. */
export const Below = ({ children }: { children: ReactNode }) => useHasOpened() && children
