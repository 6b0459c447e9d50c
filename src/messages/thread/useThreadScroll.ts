import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useLocation, useNavigationType } from 'react-router'
import { prefersReducedMotion, scrollBehavior } from '#/core/device/mediaQueries'
import { sleepUntilReconnect } from '#/core/net/connection/onReturnOrReconnect'
import { backoff } from '#/lib/backoff'
import { fieldsOf, textOf } from '#/lib/readFields'
import { pause } from '#/lib/time'
import { oldestServerId } from '#/messages/store/receive/merge'
import { hasOlder, loadOlder } from '#/messages/store/receive/readMessages'
import { threadById } from '#/messages/store/threads'
import { reactionsAnimate } from '#/ui/kit/pictures/lottieFiles'
import { useVisit } from '#/ui/navigation/visits'
import { preventListScroll } from './pressBubble'

const STICKS_PX = 120
const TOUCHES = ['touchstart', 'touchend', 'touchcancel'] as const
const GROWTH_MS = 240
/** Only height changes within these limits are animated. Smaller ones are steps of another animation, larger ones aren't a new message. */
const MIN_GROWTH = 12
const MAX_GROWTH = 420
/** By then, new rows have their places. */
const SETTLED_MS = 100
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

/** Rows are kept in place by their bottom, because a row's upper edge also depends on the message above. */
const bottomOf = (element: Element) => element.getBoundingClientRect().bottom

/** The first message in sight, or a placeholder if there are only those. */
function findFirst(list: HTMLElement): HTMLElement | undefined {
  const { top, bottom } = list.getBoundingClientRect()
  const isInSight = (part: HTMLElement) => bottomOf(part) > top && part.getBoundingClientRect().top < bottom
  const parts = [...list.querySelectorAll<HTMLElement>('[data-mid], [data-holds]')].filter(isInSight)
  return parts.find(({ dataset }) => dataset.mid) ?? parts[0]
}

/** Where the user left conversations in the middle, by their place in the history: a message, and where it was on the screen. */
const savedPlaces = new Map<string, { id: string; bottom: number }>()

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
  /** What keeps its place while the user reads, and its distance from the top of the column. Null after a jump. */
  const anchor = useRef<{ part: HTMLElement; offset: number }>(null)
  const isFilling = useRef(false)
  /** Follows `sticks`, for what is rendered. */
  const [isAtEnd, setAtEnd] = useState(true)
  const [isLoading, setLoading] = useState(false)
  const { key, state } = useLocation()
  // While the screen fades out, the address is already another one.
  const [place] = useState(`${key} ${id}`)
  const [returnsTo] = useState(() => savedPlaces.get(place))

  /** Loads older messages until the first one is far away. After a failure, it tries again. */
  const fillStart = useEffectEvent(async () => {
    if (!ready || isFilling.current) return
    isFilling.current = true
    const pauses = backoff()
    const isNear = (list: HTMLElement) => (sticks.current ? endOf(list) : list.scrollTop) < list.clientHeight * 1.5
    while (scroller.current && isNear(scroller.current) && hasOlder(id)) {
      setLoading(true)
      await ((await loadOlder(id)) ? pause(SETTLED_MS) : sleepUntilReconnect(pauses.next()))
    }
    setLoading(false)
    isFilling.current = false
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the list may be too short to scroll
  useEffect(() => void fillStart(), [ready])

  useLayoutEffect(() => {
    const [list, content] = [scroller.current!, column.current!]
    const openedAt = performance.now()
    let [frame, scrolledAt, scrollTop] = [0, 0, 0]
    let [height, room] = [content.offsetHeight, list.clientHeight]
    let growth: Animation[] = []
    let isHeld = false

    const offsetOf = (part: HTMLElement) => bottomOf(part) - content.getBoundingClientRect().top
    /**
     * Must run whenever the user may have scrolled or rows may have changed. Older messages, and rows that render late, move what lies below
     * them, so this moves the list by the same distance. Returns whether the end is near.
     */
    const followList = () => {
      // When the keyboard or a taller field takes room, the visible messages move up with it, and back when it returns the room.
      const shrunk = room - list.clientHeight
      room = list.clientHeight
      if (shrunk && !sticks.current && distanceToEnd(list) > 1) list.scrollTop += shrunk
      // A list that has become shorter has also moved up, but then it is at its very end.
      const isMovingUp = list.scrollTop < scrollTop && distanceToEnd(list) > 1
      const moved = anchor.current?.part.isConnected ? offsetOf(anchor.current.part) - anchor.current.offset : 0
      if (moved && (isMovingUp || !sticks.current)) list.scrollTop += moved
      const isNearEnd = distanceToEnd(list) < STICKS_PX
      // While a finger holds the list, even a short way up means leaving the end.
      const isAtEnd = isHeld ? distanceToEnd(list) <= 1 : isNearEnd
      if (isAtEnd || isMovingUp) sticks.current = isAtEnd
      scrollTop = list.scrollTop
      const part = growth[0]?.playState === 'running' ? undefined : findFirst(list)
      anchor.current = part ? { part, offset: offsetOf(part) } : null
      return isNearEnd
    }
    const scrollToEnd = () => {
      list.scrollTop = endOf(list)
      followList()
      frame ||= requestAnimationFrame(() => {
        frame = 0
        // The user may have moved the list since then.
        followList()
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
    const observer = new ResizeObserver(() => {
      const [grown, hasRoomChanged] = [content.offsetHeight - height, room !== list.clientHeight]
      height = content.offsetHeight
      const isNearEnd = followList()
      if (!sticks.current) return setAtEnd(isNearEnd)
      scrollToEnd()
      const isNews = Math.abs(grown) >= MIN_GROWTH && Math.abs(grown) <= MAX_GROWTH && performance.now() - openedAt > 500
      // Rows that come into sight while scrolling also change the height when they render. That isn't animated.
      if (isNews && !hasRoomChanged && performance.now() - scrolledAt > 200 && reactionsAnimate()) animateGrowth(grown)
    })
    const onScroll = () => {
      if (distanceToEnd(list) > 1) scrolledAt = performance.now()
      setAtEnd(followList())
      void fillStart()
    }
    const onTouch = ({ touches }: TouchEvent) => {
      isHeld = touches.length > 0
      followList()
    }
    /** Row heights are estimated until they have rendered, so the position is corrected after that. */
    const restorePosition = async (saved: { id: string; bottom: number }) => {
      sticks.current = false
      setAtEnd(false)
      list.scrollTop += bottomOf(placeOf(list, saved.id)!) - saved.bottom
      const row = await waitForRow(list, saved.id)
      anchor.current = null
      if (row) list.scrollTop += bottomOf(row) - saved.bottom
      // If messages were deleted meanwhile, the list may be too short to scroll, and no event would set this.
      setAtEnd(followList())
    }
    if (returnsTo && placeOf(list, returnsTo.id)) void restorePosition(returnsTo)
    else scrollToEnd()
    observer.observe(content)
    observer.observe(list)
    list.addEventListener('scroll', onScroll, { passive: true })
    list.addEventListener('touchmove', preventListScroll, { passive: false })
    for (const type of TOUCHES) list.addEventListener(type, onTouch, { passive: true })
    return () => {
      const part = sticks.current ? undefined : findFirst(list)
      if (part) savedPlaces.set(place, { id: part.dataset.mid ?? part.dataset.holds!.split(' ')[0]!, bottom: bottomOf(part) })
      else savedPlaces.delete(place)
      cancelAnimationFrame(frame)
      observer.disconnect()
      list.removeEventListener('scroll', onScroll)
      list.removeEventListener('touchmove', preventListScroll)
      for (const type of TOUCHES) list.removeEventListener(type, onTouch)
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
      anchor.current = null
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
      setLoading(isOlder)
      const hasLoaded = isOlder && (await loadOlder(id))
      setLoading(false)
      if (!hasLoaded) return
      await new Promise(requestAnimationFrame)
    }
  }

  /** The message that the screen was opened for, such as a search result. */
  const at = textOf(fieldsOf(state).at)
  // A user who comes back has already seen it.
  const isReturn = useNavigationType() === 'POP'
  const shownAt = useRef(isReturn ? at : null)
  const jumpToLinked = useEffectEvent(() => {
    if (at && at !== shownAt.current && jumpTo(at, 'instant')) shownAt.current = at
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the message may still be loading
  useEffect(() => jumpToLinked(), [at, count])

  const visit = useVisit()
  const shownVisit = useRef(visit)
  const showNewest = useEffectEvent(() => {
    // A notification has led to the conversation that was already open.
    if (visit !== shownVisit.current && !at) scrollToEnd()
    shownVisit.current = visit
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs at each visit
  useEffect(() => showNewest(), [visit])

  return { scroller, column, isAtEnd, isLoading, stickToEnd, scrollToEnd, findMessage }
}
