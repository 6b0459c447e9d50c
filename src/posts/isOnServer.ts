import { isSampleId } from '#/core/net/request/sampleIds'

/** Whether the server has the post. False for samples and for posts that are still being uploaded. */
export const isOnServer = (post: number): boolean => post > 0 && !isSampleId(post)
