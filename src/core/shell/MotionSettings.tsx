import { MotionConfig } from 'motion/react'
import type { ReactNode } from 'react'

/** Whoever asked the system for less motion gets less. */
export const MotionSettings = ({ children }: { children: ReactNode }) => <MotionConfig reducedMotion="user">{children}</MotionConfig>
