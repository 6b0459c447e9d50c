import { useCountsStore } from '#/account/countsStore'
import { apiRequest, isRefusal } from '#/core/net/apiClient'
import { hasSession } from '#/core/net/tokens'
import { fieldsOf } from '#/lib/readFields'
import { forgetUserPosts } from './feed/userPosts'
import { useLocalPosts } from './localPosts'
import { type Post, toPosts } from './post'
import { usePostActions } from './postActions'

/** The person's own posts, the newest first. */
export const useMyPosts = (): readonly Post[] => useLocalPosts((own) => own.posts)

const isOnServer = (id: number) => id > 0 && hasSession()

/** Closes or opens the comments of an own post, or moves it into the archive and back. The post as it is now; null when it didn't work. */
export async function changePost(post: Post, changes: { allowComments?: boolean; archived?: boolean }): Promise<Post | null> {
  const { id, author } = post
  const { allowComments, archived } = changes
  let changed: Post | undefined = {
    ...post,
    ...(allowComments !== undefined && { allowComments }),
    ...(archived !== undefined && { archived: archived || undefined }),
  }
  if (isOnServer(id)) {
    const json = { allow_comments: allowComments, state: archived === undefined ? undefined : archived ? 'archived' : 'live' }
    const reply = await apiRequest(`/posts/${id}`, { method: 'PATCH', json }).catch(() => null)
    changed = toPosts([fieldsOf(reply).data])[0]
    if (!changed) return null
  }
  useLocalPosts.getState().replace(id, changed)
  forgetUserPosts(author.id)
  if (archived !== undefined && !!post.archived !== archived) showOwnPost(id, !archived)
  return changed
}

/** An own post goes out of every list, or comes back. */
function showOwnPost(id: number, shown: boolean): void {
  if (shown) usePostActions.setState(({ hidden }) => ({ hidden: new Set([...hidden].filter((other) => other !== id)) }))
  else usePostActions.getState().drop(id)
  if (id > 0) useCountsStore.getState().bumpPosts(shown ? 1 : -1)
}

/** Stops the upload of a post, however far it is. Gives the server's id of what had arrived already; null when nothing has. */
type StopUpload = (localId: number) => Promise<number | null>
let stopUpload: StopUpload = async () => null
/** Called by whoever uploads. */
export const provideStopUpload = (stop: StopUpload): void => {
  stopUpload = stop
}

async function isGone(id: number): Promise<boolean> {
  try {
    await apiRequest(`/posts/${id}`, { method: 'DELETE' })
    return true
  } catch (error) {
    return isRefusal(error) && error.status === 404
  }
}

/** Deletes an own post, also one that is still being uploaded. True only when nothing of it is left. */
export async function deletePost({ id, author }: Post): Promise<boolean> {
  try {
    const arrived = id > 0 ? id : await stopUpload(id)
    if (arrived !== null && isOnServer(arrived) && !(await isGone(arrived))) return false
    const { remove } = useLocalPosts.getState()
    remove(id)
    if (arrived !== null && arrived !== id) remove(arrived)
    forgetUserPosts(author.id)
    showOwnPost(id, false)
    return true
  } catch {
    return false
  }
}
