import { type ReactNode, useEffect, useRef } from 'react'
import { scrollerOf } from '#/ui/kit/scrolling/scrollerOf'
import { useCommentsStore } from './commentsStore'

const topOf = (element: Element) => element.getBoundingClientRect().top

/**
 * Keeps the comments that the user is reading in place while newly loaded ones are added above them. The browser does this by itself, unless
 * one of the uppermost visible comments is rendered anew because it moves to the next group of a long list.
 */
export function SteadyList({ post, children }: { post: number; children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const list = box.current!
    const scroller = scrollerOf(list)
    if (!scroller) return
    let anchor: { rows: Element[]; top: number } | null = null
    const stop = useCommentsStore.subscribe(({ threads }, before) => {
      if (threads[post]?.status !== 'ready' || before.threads[post]?.status !== 'loading') return
      const edge = topOf(scroller)
      const visible = [...list.querySelectorAll('[data-comment]')].filter((row) => row.getBoundingClientRect().bottom > edge)
      // At the top of the list, new comments come into view.
      anchor = visible[0] && scroller.scrollTop > 0 ? { rows: visible.slice(0, 2), top: topOf(visible[0]) - edge } : null
    })
    // Runs before the next frame is painted.
    const sizes = new ResizeObserver(() => {
      if (anchor?.rows.some((row) => !row.isConnected)) {
        const first = list.querySelector(`[data-comment="${anchor.rows[0]!.getAttribute('data-comment')}"]`)
        if (first) scroller.scrollTop += topOf(first) - topOf(scroller) - anchor.top
      }
      anchor = null
    })
    sizes.observe(list)
    return () => {
      stop()
      sizes.disconnect()
    }
  }, [post])
  return <div ref={box}>{children}</div>
}
