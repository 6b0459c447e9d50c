import { type RefObject, useEffect } from 'react'
import { previousScreen, trackEvent } from '#/lib/analytics'
import { isSingleVideoPost } from '../framing'
import type { Post } from '../post'

const MIN_LOOK_MS = 1000
/** From this fraction on, a video counts as watched to the end. */
const WHOLE = 0.9

/** Reports how long a post was looked at, and once whether its video was watched to the end. */
export function useWatchReport(post: Post, live: boolean, video: RefObject<HTMLVideoElement | null>): void {
  const { id, kind } = post
  const reel = isSingleVideoPost(post) ? 1 : 0
  // biome-ignore lint/correctness/useExhaustiveDependencies: starts over for each post
  useEffect(() => {
    if (!live) return
    const begun = performance.now()
    const source = previousScreen()
    const element = video.current
    let done = 0
    const reportIfWatched = () => {
      if (done || !element || !(element.duration > 0) || element.currentTime / element.duration < WHOLE) return
      done = 1
      trackEvent('reel_done', { kind, source })
    }
    element?.addEventListener('timeupdate', reportIfWatched, { passive: true })
    return () => {
      element?.removeEventListener('timeupdate', reportIfWatched)
      const ms = Math.round(performance.now() - begun)
      if (ms >= MIN_LOOK_MS) trackEvent('reel_view', { kind, reel, ms, done, source })
    }
  }, [live, id, kind, reel, video])
}
