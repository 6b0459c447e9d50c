import { vi } from 'vitest'
import type { Locator } from 'vitest/browser'

/**
 * Presses a button as soon as it is found. For buttons that exist only for some seconds, such as "Try again" on a page that retries by
 * itself, and for results that are visible only briefly. On a busy machine, the browser's own click may take longer than that.
 */
export const pressAtOnce = (button: Locator) => vi.waitFor(() => (button.element() as HTMLElement).click())

/** Presses a button such as "Try again", unless the page has already retried by itself and the button is gone. */
export const pressIfThere = (button: Locator) => (button.query() as HTMLElement | null)?.click()
