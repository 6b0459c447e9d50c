import { AttentionBadge } from './AttentionBadge'
import { useAttention } from './attention'

/** For the tab that leads to what needs the user's attention. */
export const AttentionDot = () => <AttentionBadge a={useAttention()} variant="dot" className="-bottom-0.5 -start-0.5 absolute" />
