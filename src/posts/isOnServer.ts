import { hasOnlySamples } from '#/core/net/withoutAccount'

/** Whether the server has the post, so that it can be told of changes. False for samples and for posts that are still being uploaded. */
export const isOnServer = (post: number): boolean => post > 0 && !hasOnlySamples()
