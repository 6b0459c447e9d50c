import { createViewBeacon } from '#/account/viewBeacon'
import { onBackground } from '#/lib/foreground'

const profileViews = createViewBeacon<number>({ path: '/views', idOf: (id) => id })

/** Reports that the user has seen somebody's card. */
export const queueProfileView = (userId: number): void => profileViews.queueItem(userId)
export const flushProfileViews = profileViews.flush
onBackground(flushProfileViews)
