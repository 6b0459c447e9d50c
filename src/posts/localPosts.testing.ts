import { useLocalPosts } from './localPosts'
import type { Post } from './post'
import { postsNow } from './postRecords'

/** The user's own posts, newest first. */
export const myPosts = (): readonly Post[] => postsNow(useLocalPosts.getState().ids)
