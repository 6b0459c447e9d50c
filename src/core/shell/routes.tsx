import type { ComponentType, ReactNode } from 'react'
import { matchRoutes } from 'react-router'
import { onDemand } from './onDemand'

const MagicLinkScreen = onDemand(async () => (await import('#/account/MagicLinkScreen')).MagicLinkScreen)

/**
 * Every place of the app that has an address. A feature's screen is one line here; a path that no line matches leads to the start.
 */
interface Screen {
  path: string
  draw: (params: Record<string, string | undefined>) => ReactNode
  /** Mounts the screen afresh when this changes: the id it shows. */
  keyOf?: (params: Record<string, string | undefined>) => string
  /** Stands in place of the tabs instead of over them. */
  alone?: boolean
}

const screens: Screen[] = [{ path: '/auth/link/:token', alone: true, draw: ({ token = '' }) => <MagicLinkScreen token={token} /> }]

/** The pages of the tabs. They stay mounted; a tab without one shows a quiet panel. */
export const tabPages: Record<string, ComponentType<{ active: boolean }> | undefined> = {
  '/': undefined,
  '/messages': undefined,
  '/game': undefined,
  '/explore': undefined,
  '/me': undefined,
}

export interface OpenScreen {
  content: ReactNode
  key: string
  alone: boolean
}

export const isTabPath = (path: string): boolean => path in tabPages

/** The full screen that a path opens; the first line that fits decides. */
export function screenAt(path: string): OpenScreen | null {
  for (const { path: pattern, draw, keyOf, alone = false } of screens) {
    const match = matchRoutes([{ path: pattern }], path)?.[0]
    if (match) return { content: draw(match.params), key: pattern + (keyOf?.(match.params) ?? ''), alone }
  }
  return null
}
