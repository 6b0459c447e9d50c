import { amongSamples } from '#/core/net/withoutAccount'

/** Whether the server knows a post, so that it can be told what becomes of it: not what is still on its way there, nor a sample. */
export const isOnServer = (post: number): boolean => post > 0 && !amongSamples()
