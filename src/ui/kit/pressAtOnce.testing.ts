import { vi } from 'vitest'
import type { Locator } from 'vitest/browser'

/**
 * Presses a button in the moment in which it is found. For one that is there for some seconds only, such as "Try again" on a page that asks
 * again by itself, and for what lasts a moment only afterwards: on a busy machine the browser's own click may take longer than that.
 */
export const pressAtOnce = (button: Locator) => vi.waitFor(() => (button.element() as HTMLElement).click())
