import type { Person } from '#/people/person'
import type { Post } from '../post'

/** Callbacks from the reels to the surrounding sheets and screens. */
export interface ReelActions {
  onAuthor: (person: Person) => void
  onComments: (post: Post) => void
  /** Opens the comments with the cursor in the field. */
  onWrite: (post: Post) => void
  onShare: (post: Post) => void
  /** Opens the report for other people's posts, and the owner's menu for the user's own. */
  onMore: (post: Post) => void
  onViewers: (post: Post) => void
  onLikers: (post: Post) => void
  onBoost: (post: Post) => void
  /** Called when a link, tag or mention in the caption is tapped. */
  onOpen: (kind: 'link' | 'tag' | 'mention', text: string) => void
}
