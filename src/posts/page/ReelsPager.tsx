import { useDeferredValue, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { holdGestureExclusion } from '#/core/device/gestureExclusion'
import { useBodyScrollLock } from '#/core/device/scrollLock'
import { cn } from '#/ui/kit/cn'
import { useImpression } from '#/ui/kit/scrolling/useImpression'
import type { Post } from '../post'
import { flushPostViews, queuePostView } from '../postViewBeacon'
import { CloseReels } from './CloseReels'
import { chooseClipSound, isClipSoundOn, muteClips } from './clipSound'
import { ReelPage } from './ReelPage'
import type { ReelActions } from './reelActions'
import { useFreshPost } from './useFreshPost'
import './reels.css'

/** A post is reloaded after the user has stayed on it for this long, in ms. */
const FRESH_AFTER_MS = 1000
const HINT_AFTER_MS = 2500
const HINT = 'kv.reels.hint'
/** One page, with a margin for rounding. */
const FURTHEST = 1.02

interface ReelsPagerProps extends ReelActions {
  posts: readonly Post[]
  /** Index of the page to show first. */
  start: number
  /** Shows the post as a small picture at the top, while the comments are open. */
  small: boolean
  onClose: () => void
  onPage: (post: Post) => void
}

function scrollToPage(strip: HTMLElement, index: number): void {
  const top = index * strip.clientHeight
  if (strip.clientHeight && Math.abs(strip.scrollTop - top) > 1) strip.scrollTo({ top, behavior: 'instant' })
}

/** Posts one above the other, each as high as the screen. A swipe moves by one. Only the visible page and its neighbours are rendered. */
export function ReelsPager({ posts, start, small, onClose, onPage, ...actions }: ReelsPagerProps) {
  const strip = useRef<HTMLDivElement>(null)
  const [shown, setShown] = useState({ index: start, id: posts[start]?.id, jumps: 0 })
  const current = shown.index
  // Other posts may be removed from the list meanwhile. The visible one stays, and if it was removed itself, the next one takes its place.
  if (posts[current]?.id !== shown.id) {
    const found = posts.findIndex(({ id }) => id === shown.id)
    const index = found < 0 ? Math.min(current, posts.length - 1) : found
    setShown({ index, id: posts[index]?.id, jumps: shown.jumps + 1 })
  }
  // The neighbours render after the page itself, with low priority, so that they don't disturb a swipe.
  const around = useDeferredValue(current, Number.NaN)
  const isDrawn = (k: number) => k === current || (Math.abs(k - around) <= 1 && Math.abs(k - current) <= 1)
  const [sound, setSound] = useState(isClipSoundOn)
  const [hinting, setHinting] = useState(false)
  const place = useRef(start)
  /** The page that was visible when the last touch started. Null while the user scrolls with a wheel or keys. */
  const touched = useRef<number | null>(null)
  const post = posts[current]

  useBodyScrollLock(true, false)
  useEffect(() => holdGestureExclusion(true), [])

  useLayoutEffect(() => {
    const element = strip.current!
    const scrollToCurrentPage = () => scrollToPage(element, place.current)
    scrollToCurrentPage()
    // The same post stays in view when the phone is turned or the keyboard opens.
    const observer = new ResizeObserver(scrollToCurrentPage)
    observer.observe(element)
    return () => observer.disconnect()
  }, [])

  // biome-ignore lint/correctness/useExhaustiveDependencies: only jumps need this, because a swipe has already scrolled
  useLayoutEffect(() => {
    place.current = current
    touched.current = null
    strip.current!.scrollTo({ top: current * strip.current!.clientHeight, behavior: 'instant' })
  }, [shown.jumps])

  const updateCurrentPage = useEffectEvent(() => {
    const element = strip.current
    if (!element?.clientHeight) return
    const moved = touched.current === null ? 0 : element.scrollTop / element.clientHeight - touched.current
    if (Math.abs(moved) > FURTHEST) {
      // A hard fling runs past the next page. It only stops if the strip can't scroll for a moment.
      element.style.overflow = 'hidden'
      element.scrollTo({ top: (touched.current! + Math.sign(moved)) * element.clientHeight, behavior: 'instant' })
      requestAnimationFrame(() => {
        element.style.overflow = ''
      })
    }
    const index = Math.round(element.scrollTop / element.clientHeight)
    if (index === place.current || !posts[index]) return
    place.current = index
    setShown({ ...shown, index, id: posts[index].id })
    onPage(posts[index])
  })
  useEffect(() => {
    const element = strip.current!
    let frame = 0
    const handleScroll = () => {
      if (frame) return
      frame = requestAnimationFrame(() => {
        frame = 0
        updateCurrentPage()
      })
    }
    const handleTouchStart = () => {
      touched.current = place.current
    }
    // On a busy phone, a hard fling may stop between two pages, or go on afterwards. So the touch still counts.
    const handleScrollEnd = () => {
      updateCurrentPage()
      scrollToPage(element, place.current)
    }
    const forgetTouch = () => {
      touched.current = null
    }
    element.addEventListener('touchstart', handleTouchStart, { passive: true })
    element.addEventListener('wheel', forgetTouch, { passive: true })
    // Keys also scroll the strip while nothing in it has the focus.
    addEventListener('keydown', forgetTouch)
    element.addEventListener('scroll', handleScroll, { passive: true })
    element.addEventListener('scrollend', handleScrollEnd)
    return () => {
      cancelAnimationFrame(frame)
      element.removeEventListener('touchstart', handleTouchStart)
      element.removeEventListener('wheel', forgetTouch)
      removeEventListener('keydown', forgetTouch)
      element.removeEventListener('scroll', handleScroll)
      element.removeEventListener('scrollend', handleScrollEnd)
    }
  }, [])

  const id = post?.id
  useImpression(strip, id ?? null, () => post && queuePostView(post.id, post.views))
  // The user may go on to the missions, which count the views.
  useEffect(() => flushPostViews, [])
  useFreshPost(id, FRESH_AFTER_MS)

  const isList = posts.length > 1
  useEffect(() => {
    const element = strip.current!
    if (!isList || small || hintShown()) return
    const timer = setTimeout(() => {
      setHinting(true)
      rememberHint()
    }, HINT_AFTER_MS)
    const cancelHint = () => clearTimeout(timer)
    element.addEventListener('touchstart', cancelHint, { passive: true, once: true })
    element.addEventListener('scroll', cancelHint, { passive: true, once: true })
    return () => {
      cancelHint()
      element.removeEventListener('touchstart', cancelHint)
      element.removeEventListener('scroll', cancelHint)
    }
  }, [isList, small])

  function switchSound(on: boolean): void {
    chooseClipSound(on)
    setSound(on)
  }
  function turnSoundOff(): void {
    muteClips()
    setSound(false)
  }

  return (
    <div data-theme="dark" className="reels absolute inset-0 overflow-hidden">
      {post && <h1 className="sr-only">{post.author.name}</h1>}
      <div
        ref={strip}
        data-small={small || undefined}
        className={cn('reels-strip', hinting && !small && 'is-hinting')}
        onAnimationEnd={(event) => event.target === event.currentTarget && setHinting(false)}
      >
        {posts.map((reel, k) => (
          <div key={reel.id} className="reels-page">
            {isDrawn(k) && (
              <ReelPage
                {...actions}
                post={reel}
                live={k === current}
                bare={small}
                sound={sound}
                onSound={switchSound}
                onMuted={turnSoundOff}
              />
            )}
          </div>
        ))}
      </div>
      {!small && <CloseReels onClose={onClose} />}
    </div>
  )
}

/** On a phone that can't remember the hint, it isn't shown at all. */
function hintShown(): boolean {
  try {
    return localStorage.getItem(HINT) === '1'
  } catch {
    return true
  }
}
function rememberHint(): void {
  try {
    localStorage.setItem(HINT, '1')
  } catch {
    // the hint is shown again next time
  }
}
