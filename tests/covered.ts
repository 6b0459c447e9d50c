import type { Page } from 'playwright-core'
import { expect } from 'vitest'

/** Runs in the page. Returns the enabled controls whose middle a tap can't reach, each with what is there instead. */
function covered(): string[] {
  const pressable = 'button, a[href], input, textarea, label, [role=button], [role=switch], [role=radio], [role=tab], [role=checkbox]'
  const isVisible = (element: Element) => element.checkVisibility({ visibilityProperty: true, opacityProperty: true })
  // Nothing outside of an open dialog can be pressed.
  const dialog = [...document.querySelectorAll('[role=dialog]:not([inert] *)')].findLast(isVisible)
  const wanted = [...(dialog ?? document).querySelectorAll<HTMLElement>(pressable)].filter(
    (element) =>
      isVisible(element) &&
      !element.matches('[inert] *, [aria-hidden=true] *, :disabled, [tabindex="-1"]') &&
      getComputedStyle(element).pointerEvents !== 'none',
  )
  function bringIntoView(element: Element): void {
    element.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' })
    // This has also scrolled boxes with hidden overflow, which a finger can't do.
    for (let box = element.parentElement; box; box = box.parentElement) {
      const { overflowX, overflowY } = getComputedStyle(box)
      if (overflowX === 'hidden') box.scrollLeft = 0
      if (overflowY === 'hidden') box.scrollTop = 0
    }
  }
  return wanted.flatMap((element) => {
    bringIntoView(element)
    const { x, y, width, height } = element.getBoundingClientRect()
    const there = document.elementFromPoint(x + width / 2, y + height / 2)
    if (width < 2 || height < 2 || element.contains(there) || there?.closest('label')?.control === element) return []
    const name = (one?: Element | null) => one?.ariaLabel || one?.textContent?.slice(0, 40) || one?.outerHTML.slice(0, 80)
    return `${name(element)}: ${name(there)}`
  })
}

/** Checks that a tap reaches the middle of every enabled control, at least after scrolling. `place` names the page if it fails. */
export const allCanBePressed = (page: Page, place: string) => expect.poll(() => page.evaluate(covered), { message: place }).toEqual([])
