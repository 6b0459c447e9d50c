import { useSyncExternalStore } from 'react'

const listeners = new Set<() => void>()
let watcher: MutationObserver | undefined

/** One observer for the whole app, created on first use. */
function subscribe(listener: () => void): () => void {
  if (!watcher) {
    watcher = new MutationObserver(() => {
      for (const changed of listeners) changed()
    })
    watcher.observe(document.documentElement, { attributeFilter: ['data-theme'] })
  }
  listeners.add(listener)
  return () => listeners.delete(listener)
}

export const rootTheme = (): string | undefined => document.documentElement.dataset.theme

/** For content that isn't coloured by the style sheet, such as animation files. */
export const useRootTheme = (): string | undefined => useSyncExternalStore(subscribe, rootTheme)
