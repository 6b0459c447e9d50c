import type { ReactNode } from 'react'
import { onUserLeft } from '#/core/storage/persistedStore'
import type { Tone } from '../tones'

export interface AlertSpec {
  /** A notice with the id of the visible one updates it in place. `clearAlert` with an id removes only that notice. */
  id: string
  title: ReactNode
  body?: string
  tone?: Tone
  /** The picture and name of the user whom the notice is about. */
  avatar?: string
  name?: string
  /** The picture of the signed-in user. Both pictures are then shown together, and the notice is larger. */
  own?: string
  /** The URL of a picture that replaces the icon, such as a badge. */
  toy?: string
  /** How long the notice stays, in ms. With 0, it stays until it is removed. */
  ms?: number
  place?: 'top' | 'bottom'
  onPress?: () => void
  action?: { label: string; onPress: () => void }
  /** Receives the text typed into the notice, trimmed and never empty. */
  reply?: (text: string) => void
  /** Receives a reply that the user has begun, but not sent, when the notice goes. */
  unsent?: (text: string) => void
  replyLabel?: string
  sendLabel?: string
}

let current: AlertSpec | null = null
const listeners = new Set<() => void>()

function setAlert(spec: AlertSpec | null): void {
  current = spec
  for (const listener of listeners) listener()
}

/** Shows a notice, which replaces any other one. Can be called from anywhere, even before the first screen. */
export const pushAlert = (spec: AlertSpec): void => setAlert(spec)

export function clearAlert(id?: string): void {
  if (id === undefined || current?.id === id) setAlert(null)
}

// It may contain names of people whom the previous user knows.
onUserLeft(() => clearAlert())

export const currentAlert = (): AlertSpec | null => current

export function subscribeAlert(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

let bottomLocks = 0

/**
 * Shows notices at the top while the controls at the bottom must stay free, such as a camera's shutter. Returns a function that stops this.
 */
export function keepBottomClear(): () => void {
  bottomLocks++
  return () => {
    bottomLocks--
  }
}

export const isBottomClear = (): boolean => bottomLocks > 0
