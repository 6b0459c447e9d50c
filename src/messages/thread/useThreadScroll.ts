import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useLocation } from 'react-router'
import { prefersReducedMotion, scrollBehavior } from '#/core/device/mediaQueries'
import { fieldsOf, textOf } from '#/lib/readFields'
import { oldestServerId } from '#/messages/store/receive/merge'
import { loadOlder } from '#/messages/store/receive/readMessages'
import { threadById } from '#/messages/store/threads'
import { reactionsAnimate } from '#/ui/kit/pictures/lottieFiles'
import { preventListScroll } from './pressBubble'

const STICKS_PX = 120
const GROWTH_MS = 240
/** Only height changes within these limits are animated. Smaller ones are steps of another animation, larger ones aren't a new message. */
const MIN_GROWTH = 12
const MAX_GROWTH = 420
/** Pause after a page that failed to load. */
const PAUSE_MS = 2000
const EASE = 'cubic-bezier(0.22, 1, 0.36, 1)'

/** The scroll position at the end of the list. During an animation, `scrollHeight` would be too large. */
const endOf = (list: HTMLElement) => {
  const column = list.firstElementChild as HTMLElement
  return column.offsetTop + column.offsetHeight + Number.parseFloat(getComputedStyle(list).paddingBottom) - list.clientHeight
}
const distanceToEnd = (list: HTMLElement) => endOf(list) - list.scrollTop
const rowOf = (list: HTMLElement, id: string) => list.querySelector<HTMLElement>(`[data-mid="${CSS.escape(id)}"]`)
/** The message, or the placeholder that contains it. */
const placeOf = (list: HTMLElement, id: string) => rowOf(list, id) ?? list.querySelector<HTMLElement>(`[data-holds~="${CSS.escape(id)}"]`)

/** A message, and where it was on the screen. */
interface Anchor {
  row: string
  top: number
}

/** The first message in sight. */
function findTopRow(list: HTMLElement): Anchor | null {
  const top = list.getBoundingClientRect().top
  const row = [...list.querySelectorAll<HTMLElement>('[data-mid]')].find((element) => element.getBoundingClientRect().bottom > top)
  return row ? { row: row.dataset.mid!, top: row.getBoundingClientRect().top } : null
}

/** Where the user left conversations in the middle, by their place in the history. */
const savedAnchors = new Map<string, Anchor>()

/** Waits until a distant message has rendered, which happens when it comes near. */
async function waitForRow(list: HTMLElement, id: string): Promise<HTMLElement | null> {
  for (let frames = 0; frames < 120; frames++) {
    const row = rowOf(list, id)
    if (row) return row
    await new Promise(requestAnimationFrame)
  }
  return null
}

/** Highlights a message for a moment. */
function highlightRow(row: HTMLElement): void {
  const bubble = row.querySelector('[data-bubble]') ?? row
  const swells = prefersReducedMotion()
    ? [{ filter: 'brightness(1.5)' }, {}]
    : [{ scale: 0.96, filter: 'brightness(1.5)' }, { scale: 1.03, filter: 'brightness(1.3)', offset: 0.4 }, {}]
  bubble.animate(swells, { duration: 700, easing: EASE })
}

interface ThreadScrollOptions {
  id: number
  count: number
  /** The newest messages have been loaded. */
  ready: boolean
}

/** Keeps the newest message in sight, or else the one that the user is reading, whatever is added above and below. */
export function useThreadScroll({ id, count, ready }: ThreadScrollOptions) {
  const scroller = useRef<HTMLDivElement>(null)
  const column = useRef<HTMLDivElement>(null)
  const sticks = useRef(true)
  const loading = useRef<Promise<boolean>>(null)
  const waitUntil = useRef(0)
  /** Follows `sticks`, for what is rendered. */
  const [isAtEnd, setAtEnd] = useState(true)
  const [isLoading, setLoading] = useState(false)
  const { key, state } = useLocation()
  // While the screen fades out, the address is already another one.
  const [place] = useState(`${key} ${id}`)
  const [returnsTo] = useState(() => savedAnchors.get(place))

  async function loadOlderPage(): Promise<boolean> {
    setLoading(true)
    const hasLoaded = await loadOlder(id)
    if (!hasLoaded) waitUntil.current = performance.now() + PAUSE_MS
    loading.current = null
    setLoading(false)
    return hasLoaded
  }
  /** Loads the messages before the first one. Returns false if none came. */
  async function loadMore(): Promise<boolean> {
    if (!scroller.current || !ready || performance.now() < waitUntil.current) return false
    if (!loading.current) loading.current = loadOlderPage()
    return loading.current
  }
  const bringOlder = useEffectEvent(loadMore)

  // Loads older messages until the screen is full.
  // biome-ignore lint/correctness/useExhaustiveDependencies: checks again after each page
  useEffect(() => {
    const list = scroller.current!
    if (ready && list.scrollHeight < list.clientHeight + 200) void bringOlder()
  }, [count, ready])

  useLayoutEffect(() => {
    const [list, content] = [scroller.current!, column.current!]
    const openedAt = performance.now()
    let [frame, scrolledAt] = [0, 0]
    let [height, room] = [content.offsetHeight, list.clientHeight]
    /** The scroll position and the first message in sight, as last seen. */
    let seen = { scrollTop: 0, first: null as Anchor | null }
    let growth: Animation[] = []

    const scrollToEnd = () => {
      list.scrollTop = endOf(list)
      noteMove()
      frame ||= requestAnimationFrame(() => {
        frame = 0
        // The user may have moved the list since then.
        noteMove()
        if (sticks.current) list.scrollTop = endOf(list)
      })
    }
    /** Animates only the visible part. A long conversation as one layer would be too expensive. */
    const animateGrowth = (by: number) => {
      const [first] = growth
      const moving = first?.playState === 'running' ? ((first.effect as KeyframeEffect).target as HTMLElement) : null
      const left = moving ? new DOMMatrix(getComputedStyle(moving).transform).f : 0
      for (const animation of growth) animation.cancel()
      const top = list.getBoundingClientRect().top
      const pieces = [...content.children].reverse()
      const hidden = pieces.findIndex((piece) => piece.getBoundingClientRect().bottom < top)
      growth = pieces
        .slice(0, hidden < 0 ? undefined : hidden)
        .map((piece) =>
          piece.animate([{ transform: `translateY(${by + left}px)` }, { transform: 'none' }], { duration: GROWTH_MS, easing: EASE }),
        )
    }
    /** How far the first message in sight has moved on the screen since then. Null if it isn't rendered any more. */
    const shiftOfFirst = () => {
      const row = seen.first && rowOf(list, seen.first.row)
      return row && row.getBoundingClientRect().top - seen.first!.top
    }
    /**
     * Notes whether the user has left the end. New rows move the end away, too, but only the user moves the list up. If rows above turn out
     * smaller than estimated, the browser does so as well, but then the messages stay where they are.
     */
    const noteMove = () => {
      const isMovingUp = list.scrollTop < seen.scrollTop && (shiftOfFirst() ?? 1) > 0
      const isNearEnd = distanceToEnd(list) < STICKS_PX
      if (isNearEnd || isMovingUp) sticks.current = isNearEnd
      const isGrowing = growth[0]?.playState === 'running'
      seen = { scrollTop: list.scrollTop, first: isGrowing ? null : findTopRow(list) }
      return isNearEnd
    }
    /** Older messages, and rows that render late, move what lies below them. The browser corrects this only in some cases. */
    const keepPlace = () => {
      if (!sticks.current && list.scrollTop === seen.scrollTop) list.scrollTop += shiftOfFirst() ?? 0
    }
    const observer = new ResizeObserver(() => {
      keepPlace()
      noteMove()
      const [grown, shrunk] = [content.offsetHeight - height, room - list.clientHeight]
      height = content.offsetHeight
      room = list.clientHeight
      // When the keyboard or a taller field takes room, the visible messages move up with it.
      if (!sticks.current) {
        if (shrunk) list.scrollTop += shrunk
        return
      }
      scrollToEnd()
      const isNews = Math.abs(grown) >= MIN_GROWTH && Math.abs(grown) <= MAX_GROWTH && performance.now() - openedAt > 500
      // Rows that come into sight while scrolling also change the height when they render. That isn't animated.
      if (isNews && !shrunk && performance.now() - scrolledAt > 200 && reactionsAnimate()) animateGrowth(grown)
    })
    const onScroll = () => {
      if (distanceToEnd(list) > 1) scrolledAt = performance.now()
      setAtEnd(noteMove())
      if (list.scrollTop < list.clientHeight * 1.5) void bringOlder()
    }
    /** Row heights are estimated until they have rendered, so the position is corrected after that. */
    const restorePosition = async (saved: Anchor) => {
      sticks.current = false
      setAtEnd(false)
      const scrollBy = (element: HTMLElement | null) => {
        if (element) list.scrollTop += element.getBoundingClientRect().top - saved.top
      }
      scrollBy(placeOf(list, saved.row))
      scrollBy(await waitForRow(list, saved.row))
      // If messages were deleted meanwhile, the list may be too short to scroll, and no event would set this.
      setAtEnd(noteMove())
    }
    if (returnsTo && placeOf(list, returnsTo.row)) void restorePosition(returnsTo)
    else scrollToEnd()
    observer.observe(content)
    observer.observe(list)
    list.addEventListener('scroll', onScroll, { passive: true })
    list.addEventListener('touchmove', preventListScroll, { passive: false })
    return () => {
      const top = sticks.current ? null : findTopRow(list)
      if (top) savedAnchors.set(place, top)
      else savedAnchors.delete(place)
      cancelAnimationFrame(frame)
      observer.disconnect()
      list.removeEventListener('scroll', onScroll)
      list.removeEventListener('touchmove', preventListScroll)
    }
  }, [place, returnsTo])

  /** Makes the list follow the next message, wherever the user is reading. */
  const stickToEnd = () => {
    sticks.current = true
  }
  const scrollToEnd = () => {
    stickToEnd()
    const list = scroller.current
    list?.scrollTo({ top: endOf(list), behavior: scrollBehavior() })
  }
  /** Scrolls to a message. False: it isn't loaded. */
  const jumpTo = (messageId: string, behavior: ScrollBehavior = scrollBehavior()): boolean => {
    const list = scroller.current
    const near = list && rowOf(list, messageId)
    const goal = list && placeOf(list, messageId)
    if (!goal) return false
    sticks.current = false
    const scrollToCenter = (element: Element, way: ScrollBehavior) => {
      const [box, room] = [element.getBoundingClientRect(), list.getBoundingClientRect()]
      list.scrollBy({ top: box.top + box.height / 2 - room.top - room.height / 2, behavior: way })
    }
    // Jumps to distant messages instead of scrolling past everything in between.
    const way = near ? behavior : 'instant'
    scrollToCenter(goal, way)
    const handleArrival = () => {
      clearTimeout(timer)
      list.removeEventListener('scrollend', handleArrival)
      void waitForRow(list, messageId).then((row) => {
        if (!row) return
        scrollToCenter(row, 'instant')
        // A list that is too short to scroll causes no scroll event that would set this.
        sticks.current = distanceToEnd(list) < STICKS_PX
        highlightRow(row)
      })
    }
    const timer = setTimeout(handleArrival, way === 'instant' ? 50 : 900)
    if (way !== 'instant') list.addEventListener('scrollend', handleArrival)
    return true
  }
  /** The same for a message that may be older than the loaded ones. */
  const findMessage = async (messageId: string): Promise<void> => {
    while (scroller.current && !jumpTo(messageId)) {
      const isOlder = Number(messageId) < oldestServerId(threadById(id)?.messages ?? [])
      if (!isOlder || !(await loadMore())) return
      await new Promise(requestAnimationFrame)
    }
  }

  /** The message that the screen was opened for, such as a search result. */
  const at = textOf(fieldsOf(state).at)
  const shownAt = useRef(returnsTo ? at : null)
  const jumpToLinked = useEffectEvent(() => {
    if (at && at !== shownAt.current && jumpTo(at, 'instant')) shownAt.current = at
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the message may still be loading
  useEffect(() => jumpToLinked(), [at, count])

  return { scroller, column, isAtEnd, isLoading, stickToEnd, scrollToEnd, findMessage }
}
