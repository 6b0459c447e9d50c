import type { CSSProperties, ReactNode } from 'react'
import { StyledName } from '#/ui/identity/StyledName'
import { useMyStyle } from './styleStore'

/** The user's own name in their current style. */
export const MyStyledName = (props: { className?: string; style?: CSSProperties; children: ReactNode }) => (
  <StyledName look={useMyStyle()} {...props} />
)
