import { useLocalPosts } from './localPosts'
import type { Post } from './post'
import { postsNow } from './postRecords'

/** The person's own posts as they are now, the newest first. */
export const myPosts = (): readonly Post[] => postsNow(useLocalPosts.getState().ids)
