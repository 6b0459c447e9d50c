import { AttentionBadge } from './AttentionBadge'
import { useAttention } from './attention'

/** On the tab that leads to what must be done. */
export const AttentionDot = () => <AttentionBadge a={useAttention()} variant="dot" className="-bottom-0.5 -start-0.5 absolute" />
