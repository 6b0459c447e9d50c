import { useCountsStore } from '#/account/countsStore'
import { apiRequest, hasFields } from '#/core/net/request/apiClient'
import { fieldsOf } from '#/lib/readFields'
import { orElse } from '#/lib/rethrowBug'
import { isOnServer } from './isOnServer'
import { type Post, toPosts } from './post'
import { cacheOwnPost, currentPostId, usePostRecords } from './postRecords'

/** Whether the post is still being uploaded. It is sent as it was published, so changes made here would be lost. */
export const isUploading = (id: number): boolean => currentPostId(id) < 0
export const useIsUploading = (id: number): boolean => usePostRecords(() => isUploading(id))

interface PostChange {
  allowComments?: boolean
  archived?: boolean
}

/** Opens or closes the comments of an own post, or moves it to or from the archive. Returns the changed post; null if that failed. */
export async function changePost(
  post: Post,
  { allowComments = post.allowComments, archived = !!post.archived }: PostChange,
): Promise<Post | null> {
  if (isUploading(post.id)) return null
  const id = currentPostId(post.id)
  const moved = archived !== !!post.archived
  let changed: Post | undefined = { ...post, allowComments, archived: archived || undefined }
  if (isOnServer(id)) {
    const json = moved ? { state: archived ? 'archived' : 'live' } : { allow_comments: allowComments }
    const call = { method: 'PATCH', changes: ['posts'], json, isValidResponse: hasFields } as const
    const reply = await apiRequest(`/posts/${id}`, call).catch(orElse(null))
    changed = toPosts([fieldsOf(reply).data])[0]
    if (!changed) return null
  }
  cacheOwnPost(changed)
  // Posts that nobody else could see weren't counted.
  if (moved && id > 0 && !(archived ? post : changed).pending) useCountsStore.getState().bumpPosts(archived ? -1 : 1)
  return changed
}
