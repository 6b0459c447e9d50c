import { useLayoutEffect, useRef } from 'react'
import { cn } from '#/ui/kit/cn'
import './bottomStack.css'

/** What goes on behind the screens is drawn into it, and it moves to the page that lies on top. */
export const stackHost = document.createElement('div')
stackHost.className = 'stack'

const slots: HTMLElement[] = []
const settle = () => slots.at(-1)?.append(stackHost)

/**
 * The place for it on a page. As a part of the page it is covered by whatever opens there; the page itself has the class
 * `ends-above-stack`, and keeps that much more clear at its lower edge.
 */
export function StackSlot({ overTabs = false }: { overTabs?: boolean }) {
  const slot = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const element = slot.current!
    slots.push(element)
    settle()
    return () => {
      slots.splice(slots.indexOf(element), 1)
      settle()
    }
  }, [])
  return <div ref={slot} className={cn('stack-slot hide-on-keyboard', overTabs && 'is-over-tabs')} />
}
