import type { Page } from 'playwright'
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
    const name = (target?: Element | null) => target?.ariaLabel || target?.textContent?.slice(0, 40) || target?.outerHTML.slice(0, 80)
    return `${name(element)}: ${name(there)}`
  })
}

/**
 * Checks that a tap reaches the middle of every enabled control, at least after scrolling. The first result that lasts counts, because a
 * later state, such as the end of a question, would hide a fault. `place` names the page if it fails.
 */
export async function allCanBePressed(page: Page, place: string): Promise<void> {
  let found: string[] | undefined
  const lasts = async () => {
    const before = found
    found = await page.evaluate(covered)
    return String(before) === String(found) && before !== undefined
  }
  await expect.poll(lasts, { interval: 500, message: place }).toBe(true)
  expect(found, place).toEqual([])
}
