import type { ReactNode } from 'react'
import { onOwnerLeft } from '#/lib/keptStore'
import type { Tone } from './tones'

export interface AlertSpec {
  /** A notice with the id of the one on screen updates it in place; `clearAlert` with an id touches no other. */
  id: string
  title: ReactNode
  body?: ReactNode
  tone?: Tone
  /** The picture and name of the person it is about. */
  avatar?: string
  name?: string
  /** The picture of the person here. The two stand together then, and the notice is larger. */
  own?: string
  /** The address of what it is about, such as a badge, in place of the sign. */
  toy?: string
  /** How long it stays; 0 until somebody takes it away. */
  ms?: number
  place?: 'top' | 'bottom'
  onPress?: () => void
  action?: { label: string; onPress: () => void }
  /** Gets the line typed into the notice, trimmed and never empty. */
  reply?: (text: string) => void
  replyLabel?: string
  sendLabel?: string
}

let current: AlertSpec | null = null
const listeners = new Set<() => void>()

function put(spec: AlertSpec | null): void {
  current = spec
  for (const listener of listeners) listener()
}

/** Shows a notice in the place of any other. It may be called from anywhere, also before there is a screen. */
export const pushAlert = (spec: AlertSpec): void => put(spec)

export function clearAlert(id?: string): void {
  if (id === undefined || current?.id === id) put(null)
}

// It may name whom the last one here knows.
onOwnerLeft(() => clearAlert())

export const currentAlert = (): AlertSpec | null => current

export function subscribeAlert(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

let held = 0

/** Notices come at the top as long as what is touched lies at the bottom, like a camera's shutter. Gives what ends it. */
export function keepBottomClear(): () => void {
  held++
  return () => {
    held--
  }
}

export const isBottomClear = (): boolean => held > 0
