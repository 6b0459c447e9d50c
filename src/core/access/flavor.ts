import { useSessionStore } from '#/core/session/sessionStore'
import { isPathWithin } from '#/lib/isPathWithin'
import { type AccessPrefs, effectiveAccess, useAccessStore } from './accessStore'

/** The features that are enabled for a user. */
export interface Flavor {
  /** The map of people nearby. */
  around: boolean
  /** The social feed. */
  social: boolean
  chat: AccessPrefs['chat']
}

export const toFlavor = ({ around, social, chat }: AccessPrefs): Flavor => ({ around: around === 'on', social: social === 'on', chat })

export const getFlavor = (): Flavor => toFlavor(effectiveAccess(useAccessStore.getState(), useSessionStore.getState().userId))

/** Returns the same object until the preferences change. */
export function useFlavor(): Flavor {
  const userId = useSessionStore((session) => session.userId)
  const prefs = useAccessStore((access) => effectiveAccess(access, userId))
  return toFlavor(prefs)
}

export const flavorHome = ({ around }: Pick<Flavor, 'around'>): string => (around ? '/' : '/game')

const SOCIAL = ['/explore', '/post', '/me/posts', '/sounds', '/sound']

/** Whether this flavour has the screen; the root sends a refused path home. */
export function routeAllowed(path: string, { around, social }: Pick<Flavor, 'around' | 'social'>): boolean {
  // The radar is complete, but isn't open to anybody yet.
  if (isPathWithin(path, '/radar')) return false
  if (!around && (path === '/' || isPathWithin(path, '/boost'))) return false
  return social || !SOCIAL.some((place) => isPathWithin(path, place))
}
