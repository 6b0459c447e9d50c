import type { CSSProperties, ReactNode } from 'react'
import { StyledName } from './StyledName'
import { useMyStyle } from './styleStore'

/** The signed-in person's own name, in what they wear now. */
export const MyStyledName = (props: { className?: string; style?: CSSProperties; children: ReactNode }) => (
  <StyledName look={useMyStyle()} {...props} />
)
