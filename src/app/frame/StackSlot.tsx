import { useLayoutEffect, useRef } from 'react'
import { cn } from '#/ui/kit/cn'
import './bottomStack.css'

/** The stack is rendered into this element, which moves to the top page. */
export const stackHost = document.createElement('div')
stackHost.className = 'stack'

const slots: HTMLElement[] = []
const moveToTopSlot = () => slots.at(-1)?.append(stackHost)

/**
 * The stack's place on a page. Because it is part of the page, overlays cover it. The page needs the class `ends-above-stack`, which keeps
 * its bottom edge clear.
 */
export function StackSlot({ overTabs = false }: { overTabs?: boolean }) {
  const slot = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const element = slot.current!
    slots.push(element)
    moveToTopSlot()
    return () => {
      slots.splice(slots.indexOf(element), 1)
      moveToTopSlot()
    }
  }, [])
  return <div ref={slot} className={cn('stack-slot hide-on-keyboard', overTabs && 'is-over-tabs')} />
}
