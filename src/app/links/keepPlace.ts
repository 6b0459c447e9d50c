import { serverNow } from '#/core/clock/serverClock'
import { isNative } from '#/core/device/nativeShell'
import { writeText } from '#/core/storage/storedText'
import { onVisibilityChange } from '#/lib/foreground'
import { MINUTE } from '#/lib/time'
import { recallPostList } from '#/posts/feed/openPost'
import { PLACE_KEY } from './lastPlace'

/** Later, a reopened clip could play aloud at night. */
const MAX_AGE = 10 * MINUTE
/** The tabs, posts and profiles. Other pages may hold a match, a form or a payment, or sign the user in. */
const CAN_REOPEN = /^\/(explore|game|me|messages|post\/\d+|u\/\d+)$/
const CONVERSATION = /^\/messages\/\d+$/

/**
 * A conversation reopens as the list. Otherwise, its new messages would count as read, even if the user has tapped a notification that is
 * about to open another page.
 */
function placeToKeep(): string | null {
  const { pathname } = location
  if (CONVERSATION.test(pathname)) return '/messages'
  // After a swipe, the address is still that of the first post. Posts that haven't been sent have negative ids.
  // The router calls the page with which the app has started `default`.
  const list = recallPostList(history.state?.key ?? 'default')
  const reached = list?.ids[list.index] ?? 0
  if (reached > 0) return `/post/${reached}`
  return CAN_REOPEN.test(pathname) ? pathname : null
}

/** Stores the current page while the app is in the background, because Android may end it there. Returns a function that stops this. */
export function keepPlace(): () => void {
  if (!isNative) return () => {}
  const stop = onVisibilityChange((isForeground) => {
    const place = isForeground ? null : placeToKeep()
    writeText(PLACE_KEY, place && `${serverNow() + MAX_AGE} ${place}`)
  })
  // A page that reloads also becomes hidden.
  addEventListener('pagehide', stop)
  return stop
}
