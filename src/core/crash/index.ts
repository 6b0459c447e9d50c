/*
 * Turns errors into records, stores them in the queue and starts sending. Caught errors, failed
 * renders, window events and the mark of a failed start all meet in `recordCrash`, which drops
 * repeats and adds the context and the breadcrumbs gathered so far. Limits and counts are module
 * variables, so they last for one run. `installCrashReporter` adds the listeners and sends what
 * earlier runs left in the queue, but capturing works before it too, with the phone's own time.
 */
import { APP_BUNDLE, APP_VERSION } from '#/core/build/appVersion'
import { onVisibilityChange } from '#/lib/foreground'
import { newId } from '#/lib/newId'
import { flushCrashQueue, readQueue, writeQueue } from './queue'
import type { Breadcrumb, BreadcrumbKind, CrashContext, CrashRecord } from './record'
import { routeShape, scrub } from './scrub'
import { fingerprint, normalizeStack } from './stack'

const MAX_BREADCRUMBS = 20
const MAX_EVENTS_PER_SESSION = 8

/**
 * Becomes false for the rest of the run when recording or installing throws. Breadcrumbs are still
 * collected then.
 */
let enabled = true
let now = Date.now
let made = 0
let context: Partial<CrashContext> = {}
let breadcrumbs: Breadcrumb[] = []
/**
 * How often each fingerprint occurred in this run, including errors that got no record because of
 * the limit.
 */
const seen = new Map<string, number>()
/**
 * The queue may also hold records of earlier runs. The counts in `seen` don't apply to those, so
 * `noteRepeats` skips them.
 */
const ownRecords = new Set<string>()

export function addBreadcrumb(kind: BreadcrumbKind, text: string): void {
  try {
    breadcrumbs = [...breadcrumbs, { at: now(), kind, text: scrub(text).slice(0, 120) }].slice(-MAX_BREADCRUMBS)
  } catch {
    // a breadcrumb must never cause an error
  }
}

/**
 * A field set to undefined or an empty string replaces the earlier value, and `crashContext` then
 * uses its fallback.
 */
export function setCrashContext(fields: Partial<CrashContext>): void {
  context = { ...context, ...fields }
}

export function noteRoute(path: string): void {
  const route = routeShape(path)
  // Shapes are compared, not paths: going from `/users/12` to `/users/34` stays at `/users/:id`
  // and adds no breadcrumb.
  if (route === context.route) return
  setCrashContext({ route })
  addBreadcrumb('route', route)
}

function crashContext(): CrashRecord['context'] {
  const page = document.documentElement
  return {
    version: context.version || APP_VERSION,
    bundle: context.bundle || APP_BUNDLE,
    channel: context.channel || 'direct',
    platform: context.platform || 'web',
    osVersion: context.osVersion || '',
    model: context.model || '',
    tier: context.tier || page.dataset.perf || '',
    locale: context.locale || page.lang || 'fa',
    route: context.route || routeShape(location.pathname),
    deviceId: context.deviceId || '',
    uptimeSec: Math.round(performance.now() / 1000),
    online: navigator.onLine !== false,
  }
}

/** Removes the message, because a stack repeats it and its lines could be mistaken for frames. */
const framesOf = (message: string, stack?: string | null) => normalizeStack(stack?.replace(message, ''))

function recordCrash(kind: string, type: string, message: string, stack?: string | null): void {
  if (!enabled) return
  try {
    const frames = framesOf(message, stack)
    const mark = fingerprint(kind, type, message, frames)
    const times = seen.get(mark) ?? 0
    seen.set(mark, times + 1)
    // The count has already gone up, so a repeat is known even though it gets no record. An error
    // that first occurs after the limit is never recorded, because its next occurrence counts as a
    // repeat.
    if (times || made >= MAX_EVENTS_PER_SESSION) return
    made++
    const record: CrashRecord = {
      id: newId(),
      at: now(),
      kind,
      type,
      message: scrub(message),
      frames,
      fingerprint: mark,
      context: crashContext(),
      breadcrumbs,
      repeats: 0,
    }
    ownRecords.add(record.id)
    // Stored before sending, because the flush reads its records from storage, and a record must
    // survive a failed request.
    writeQueue([...readQueue(), record])
    void flushCrashQueue()
  } catch {
    enabled = false
  }
}

/**
 * Brings the repeats of records that still wait in the queue up to date. An error seen three times
 * has `repeats` 2. Records that were already accepted have left the queue and don't change.
 */
function noteRepeats(): void {
  const records = readQueue()
  let changed = false
  for (const record of records) {
    const repeats = (seen.get(record.fingerprint) ?? 1) - 1
    if (!ownRecords.has(record.id) || repeats <= record.repeats) continue
    record.repeats = repeats
    changed = true
  }
  if (changed) writeQueue(records)
}

const toError = (value: unknown) => (value instanceof Error ? value : new Error(String(value)))

/** Records an error that the code has caught. */
export function captureError(value: unknown, kind = 'handled'): void {
  const error = toError(value)
  // An error without a message is recorded by its text, so `new TypeError()` gives "TypeError".
  recordCrash(kind, error.name || 'Error', error.message || String(value), error.stack)
}

/** Records a failed render. Returns the code that the crash screen shows. */
export function reportBoundaryError(value: unknown, componentStack?: string | null): string {
  const error = toError(value)
  const type = error.name || 'Error'
  const first = componentStack?.trim().split('\n')[0]?.trim()
  // Added before the record is made, so that the record contains it.
  if (first) addBreadcrumb('action', `component ${first}`)
  recordCrash('fatal', type, error.message, error.stack)
  // Computed from the same values as in `recordCrash`, so the code on the screen equals the
  // record's fingerprint. It is returned even if no record was made.
  return fingerprint('fatal', type, error.message, framesOf(error.message, error.stack))
}

/** Reports that the app didn't start. This is the one failure that the app can't record itself, so the boot page leaves a mark. */
export function drainBootMark(): void {
  const stored = localStorage.getItem('kv.crash.boot')
  if (stored === null) return
  // Removed before parsing, so that a damaged mark isn't read again at every start.
  localStorage.removeItem('kv.crash.boot')
  let reason: unknown
  try {
    reason = (JSON.parse(stored) as { reason?: unknown } | null)?.reason
  } catch {
    return
  }
  recordCrash('boot', 'BootTimeout', typeof reason === 'string' && reason ? reason : 'boot watchdog fired')
}

function onError(event: ErrorEvent | Event): void {
  // A failed asset sends a plain event without these two fields, so it is recognised by its target
  // below.
  const { error, message } = event as ErrorEvent
  if (error instanceof Error) recordCrash('error', error.name || 'Error', error.message, error.stack)
  else if (event.target instanceof Element) addBreadcrumb('net', `asset failed ${event.target.tagName.toLowerCase() || '?'}`)
  // Not an error: the browser measures the rest in the next frame.
  else if (!message?.startsWith('ResizeObserver loop')) recordCrash('error', 'Error', message || 'unknown error')
}

function onRejection({ reason }: PromiseRejectionEvent): void {
  if (reason instanceof Error) recordCrash('unhandled', reason.name || 'Error', reason.message, reason.stack)
  else {
    // Scrubbed before it is cut, because half a token isn't recognised as a secret.
    const text = typeof reason === 'string' ? reason : scrub(JSON.stringify(reason ?? null) ?? 'null').slice(0, 200)
    recordCrash('unhandled', 'Rejection', text)
  }
}

let installed = false

/** Installed before anything else runs, so that every later error is recorded. `clock` returns the time for the records. */
export function installCrashReporter(clock = Date.now): void {
  // A second call changes nothing, not even the clock.
  if (installed) return
  installed = true
  now = clock
  try {
    // Failed assets send an event that doesn't bubble, so the window receives it only in the
    // capture phase.
    addEventListener('error', onError, true)
    addEventListener('unhandledrejection', onRejection)
    addEventListener('online', () => {
      addBreadcrumb('life', 'online')
      void flushCrashQueue()
    })
    addEventListener('offline', () => addBreadcrumb('life', 'offline'))
    onVisibilityChange((isForeground) => {
      addBreadcrumb('life', isForeground ? 'foreground' : 'background')
      // Must come before the flush, so that the beacon carries the new counts.
      if (!isForeground) noteRepeats()
      void flushCrashQueue(!isForeground)
    })
    drainBootMark()
    // Sends what earlier runs left. If the boot mark has just started a request, this call returns
    // at once.
    void flushCrashQueue()
  } catch {
    enabled = false
  }
}
