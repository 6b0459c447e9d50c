import { useCountsStore } from '#/account/countsStore'
import { apiRequest, hasFields } from '#/core/net/apiClient'
import { isRefusal } from '#/core/net/apiErrors'
import { fieldsOf } from '#/lib/readFields'
import { dropCaption } from './compose/captionDraft'
import { useHiddenPosts } from './hiddenPosts'
import { isOnServer } from './isOnServer'
import { useLocalPosts } from './localPosts'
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
    const reply = await apiRequest(`/posts/${id}`, { method: 'PATCH', changes: ['posts'], json, isValidResponse: hasFields }).catch(
      () => null,
    )
    changed = toPosts([fieldsOf(reply).data])[0]
    if (!changed) return null
  }
  cacheOwnPost(changed)
  // Posts that nobody else could see weren't counted.
  if (moved && id > 0 && !(archived ? post : changed).pending) useCountsStore.getState().bumpPosts(archived ? -1 : 1)
  return changed
}

/** Deletes a post on the server. False: it is still there. */
type TakeBack = (id: number) => Promise<boolean>
/** Stops the upload of a post at any point, and deletes what has already arrived. False: something of it may be left. */
type StopUpload = (localId: number, takeBack: TakeBack) => Promise<boolean>
let stopUpload: StopUpload = async () => true
/** Called by the module that uploads posts. */
export const provideStopUpload = (stop: StopUpload): void => {
  stopUpload = stop
}

async function isGone(id: number): Promise<boolean> {
  try {
    await apiRequest(`/posts/${id}`, { method: 'DELETE', changes: ['posts'] })
    return true
  } catch (error) {
    return isRefusal(error) && error.status === 404
  }
}

/** Deletes an own post, even if it is still being uploaded. Returns true only if nothing of it is left. */
export async function deletePost({ id, pending, archived }: Post): Promise<boolean> {
  try {
    const known = currentPostId(id)
    const isGoneNow = known > 0 ? await isGone(known) : await stopUpload(id, isGone)
    if (!isGoneNow) return false
    dropCaption(id)
    for (const listedId of new Set([id, currentPostId(id)])) {
      useLocalPosts.getState().remove(listedId)
      useHiddenPosts.getState().drop(listedId)
    }
    // Posts that nobody else could see weren't counted.
    if (known > 0 && !pending && !archived) useCountsStore.getState().bumpPosts(-1)
    return true
  } catch {
    return false
  }
}
