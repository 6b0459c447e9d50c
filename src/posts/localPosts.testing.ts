import { useLocalPosts } from './localPosts'
import type { Post } from './post'
import { cachedPosts } from './postRecords'

/** The user's own posts, newest first. */
export const myPosts = (): readonly Post[] => cachedPosts(useLocalPosts.getState().ids)
