import { create } from 'zustand'
import { forgetWithOwner } from '#/lib/keptStore'
import { numberNow } from './ownPosts'
import type { Post } from './post'

/** The own post whose promotion the person looks at, on whatever screen. */
export const usePromoteSheet = create<{ post: Post | null }>()(() => ({ post: null }))
forgetWithOwner(usePromoteSheet)

export const openPromoteSheet = (post: Post): void => usePromoteSheet.setState({ post: { ...post, id: numberNow(post.id) } })
export const closePromoteSheet = (): void => usePromoteSheet.setState({ post: null })
