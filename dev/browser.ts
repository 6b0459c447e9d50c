import { vi } from 'vitest'
import { QuietSocket } from './phones'

/** Provides what a running app needs of a browser in Node, apart from its storage. Returns the window, for its events. */
export function giveBrowser(): EventTarget {
  const page = new EventTarget()
  vi.stubGlobal('WebSocket', QuietSocket)
  vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false, documentElement: { lang: 'en', dataset: {} } }))
  vi.stubGlobal('getComputedStyle', () => ({ getPropertyValue: () => '' }))
  vi.stubGlobal('location', { pathname: '/' })
  for (const name of ['addEventListener', 'removeEventListener', 'dispatchEvent'] as const) vi.stubGlobal(name, page[name].bind(page))
  return page
}
