import type { Person } from '#/people/person'
import type { Post } from '../post'

/** What the sheets and screens around the reels do for them. */
export interface ReelActions {
  onAuthor: (person: Person) => void
  onComments: (post: Post) => void
  /** To the comments, with the cursor in the field. */
  onWrite: (post: Post) => void
  onShare: (post: Post) => void
  /** A report for others, the owner's menu for one's own. */
  onMore: (post: Post) => void
  onViewers: (post: Post) => void
  onLikers: (post: Post) => void
  onBoost: (post: Post) => void
  /** A piece of the caption was tapped. */
  onOpen: (kind: 'link' | 'tag' | 'mention', text: string) => void
}
