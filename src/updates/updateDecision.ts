/*
 * Turns the server's response into one decision: blocked, a web bundle, a native update or
 * nothing. The response is first reshaped into a manifest, whose two halves are checked
 * separately, so an invalid bundle doesn't discard a valid native release. The decision then
 * compares what is left with the running build and bundle.
 */
import type { Bootstrap } from '#/core/access/bootstrapStore'
import { fieldsOf } from '#/lib/readFields'
import { isBundleBlocked } from './blockedBundles'
import { type RunningApp, useRunningApp } from './runningApp'

interface NativeRelease {
  /** The lowest supported and the newest native build. */
  minSupported: number
  latest: number
  name: string
  note?: string
}

export interface BundleRelease {
  id: string
  url: string
  sha256: string
  /** In bytes. */
  size: number
  /** The lowest native build that can run it. */
  minNative: number
}

interface UpdateManifest {
  native?: NativeRelease
  bundle?: BundleRelease
}

export type UpdateDecision =
  | { kind: 'blocked'; latestName: string }
  | { kind: 'bundle'; bundle: BundleRelease }
  | { kind: 'store'; latest: number; latestName: string; note?: string }
  | { kind: 'none' }

/**
 * The upper limit also applies to notes, but a note that is too long is just left out, while a bad
 * name discards the whole release.
 */
const isText = (value: unknown): value is string => typeof value === 'string' && value.length >= 1 && value.length <= 512
const isCount = (value: unknown): value is number => Number.isInteger(value) && (value as number) >= 0

function parseNative(value: unknown): NativeRelease | undefined {
  const { minSupported, latest, name, note } = fieldsOf(value)
  // A minimum above the newest build would block users with no update to move to, so the release
  // is dropped.
  if (!isCount(minSupported) || !isCount(latest) || !isText(name) || minSupported > latest) return undefined
  return { minSupported, latest, name, ...(isText(note) && { note }) }
}

function parseBundle(value: unknown): BundleRelease | undefined {
  const { id, url, sha256, size, minNative } = fieldsOf(value)
  if (!isText(id) || !isText(url) || !isText(sha256) || !isCount(size) || !isCount(minNative)) return undefined
  return url.startsWith('https://') && /^[0-9a-f]{64}$/i.test(sha256) ? { id, url, sha256, size, minNative } : undefined
}

/** Drops invalid offers. */
export function parseUpdateManifest(value: unknown): UpdateManifest {
  const { native, bundle } = fieldsOf(value)
  return { native: parseNative(native), bundle: parseBundle(bundle) }
}

/**
 * The order sets the priority. Build 4201000 with a minimum of 4250000 is blocked even if a bundle
 * is offered; with a minimum of 4000000 the bundle wins over a newer native build.
 */
export function decideUpdate({ native, bundle }: UpdateManifest, build: number, bundleId: string): UpdateDecision {
  if (native && build < native.minSupported) return { kind: 'blocked', latestName: native.name }
  if (bundle && bundle.id !== bundleId && build >= bundle.minNative) return { kind: 'bundle', bundle }
  if (native && native.latest > build) return { kind: 'store', latest: native.latest, latestName: native.name, note: native.note }
  return { kind: 'none' }
}

/** Decides from the server's response whether the running app needs an update. */
export function updateFromBootstrap({ version, bundle }: Bootstrap, running: RunningApp = useRunningApp.getState()): UpdateDecision {
  // A bundle's id begins with the native version that it is for.
  const fits = bundle && String(bundle.id).split('+')[0] === running.version && !isBundleBlocked(String(bundle.id))
  // A missing minimum becomes 0, which blocks no build. Without a build number or a version name
  // there is no native release at all.
  const manifest = parseUpdateManifest({
    bundle: fits && { ...bundle, minNative: bundle.min_native },
    native: version?.build && version.latest && { minSupported: version.min_build ?? 0, latest: version.build, name: version.latest },
  })
  return decideUpdate(manifest, running.build, running.bundle)
}
