import { useEffect, useState } from 'react'
import { onVisibilityChange } from '#/lib/foreground'
import { isNative, nativePlugin } from './nativeShell'

export type PermissionKind = 'camera' | 'photos' | 'microphone' | 'location'

/**
 * - `prompt`: the user hasn't been asked yet
 * - `denied`: refused once, and the system asks again
 * - `blocked`: refused for good, and only the system settings can change it
 * - `unavailable`: there is no such device, or it is in use
 */
export type PermissionAnswer = 'granted' | 'prompt' | 'denied' | 'blocked' | 'unavailable' | 'unknown'

type Answers = Partial<Record<PermissionKind, string>>

interface PermissionPlugin {
  checkPermissions: () => Promise<Answers>
  requestPermissions: (options?: { permissions: PermissionKind[] }) => Promise<Answers>
}

const microphonePlugin = () => nativePlugin<PermissionPlugin>('MicPermission')
const cameraPlugin = () => nativePlugin<PermissionPlugin>('Camera')

const STATES: Record<string, PermissionAnswer> = {
  granted: 'granted',
  denied: 'blocked',
  prompt: 'prompt',
  'prompt-with-rationale': 'denied',
}

const toState = (answer: string | undefined): PermissionAnswer => STATES[answer ?? ''] ?? 'unknown'

/** Refusals since the last grant. Browsers report a first and a final refusal alike, so only the count tells them apart. */
const refusals = { camera: 0, microphone: 0 }
type MediaDevice = keyof typeof refusals
export function markPermissionGranted(device: MediaDevice): void {
  refusals[device] = 0
}

/** Converts an error of `getUserMedia` to a permission state. Screens that open a device themselves pass their error here. */
export function mediaErrorToPermission(error: unknown, device: MediaDevice = 'microphone'): PermissionAnswer {
  switch ((error as { name?: unknown } | null)?.name) {
    case 'NotAllowedError':
    case 'SecurityError':
      return ++refusals[device] > 1 ? 'blocked' : 'denied'
    case 'NotFoundError':
    case 'OverconstrainedError':
    case 'NotReadableError':
    case 'AbortError':
      return 'unavailable'
    default:
      return 'unknown'
  }
}

async function queryBrowser(name: MediaDevice | 'geolocation'): Promise<PermissionAnswer> {
  return toState((await navigator.permissions.query({ name: name as PermissionName })).state)
}

/** Never asks the user and never fails. */
export async function checkPermission(kind: PermissionKind): Promise<PermissionAnswer> {
  try {
    if (isNative) {
      if (kind === 'location') return 'unknown'
      const plugin = kind === 'microphone' ? microphonePlugin() : cameraPlugin()
      return toState((await plugin?.checkPermissions())?.[kind])
    }
    // A browser's file picker needs no permission.
    return kind === 'photos' ? 'granted' : await queryBrowser(kind === 'location' ? 'geolocation' : kind)
  } catch {
    return 'unknown'
  }
}

function requestLocation(): Promise<PermissionAnswer> {
  return new Promise((resolve) => {
    if (!navigator.geolocation) return resolve('unavailable')
    navigator.geolocation.getCurrentPosition(
      () => resolve('granted'),
      (error) => resolve(error.code === error.PERMISSION_DENIED ? 'denied' : 'unavailable'),
      { enableHighAccuracy: false, timeout: 10_000, maximumAge: 300_000 },
    )
  })
}

async function requestMicrophone(): Promise<PermissionAnswer> {
  const plugin = microphonePlugin()
  if (plugin) {
    try {
      const state = toState((await plugin.requestPermissions()).microphone)
      if (state === 'granted') markPermissionGranted('microphone')
      return state
    } catch {
      // the web view asks by itself
    }
  }
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
    for (const track of stream.getTracks()) track.stop()
    markPermissionGranted('microphone')
    return 'granted'
  } catch (error) {
    return mediaErrorToPermission(error)
  }
}

async function requestCamera(kind: 'camera' | 'photos'): Promise<PermissionAnswer> {
  // Browsers ask when the camera or the file picker is used.
  if (!isNative) return 'granted'
  try {
    return toState((await cameraPlugin()?.requestPermissions({ permissions: [kind] }))?.[kind])
  } catch (error) {
    const message = String((error as { message?: unknown } | null)?.message).toLowerCase()
    if (message.includes('cancel')) return 'prompt'
    return message.includes('denied') ? 'blocked' : 'unknown'
  }
}

/** May ask the user. Never fails. */
export async function requestPermission(kind: PermissionKind): Promise<PermissionAnswer> {
  if (typeof window === 'undefined') return 'unknown'
  if (kind === 'location') return requestLocation()
  return kind === 'microphone' ? requestMicrophone() : requestCamera(kind)
}

/** A permission's current state, checked again whenever the user returns to the app. */
export function usePermission(kind: PermissionKind) {
  const [state, setState] = useState<PermissionAnswer>('unknown')
  const refresh = async () => setState(await checkPermission(kind))
  const request = async () => {
    const answer = await requestPermission(kind)
    setState(answer)
    return answer
  }
  useEffect(() => {
    let current = true
    const check = async () => {
      const found = document.hidden ? null : await checkPermission(kind)
      if (current && found) setState(found)
    }
    check()
    const stop = onVisibilityChange(check)
    return () => {
      current = false
      stop()
    }
  }, [kind])
  return { state, request, refresh }
}
