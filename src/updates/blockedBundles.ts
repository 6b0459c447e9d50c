import { serverNow } from '#/core/clock/serverClock'
import { captureError } from '#/core/crash'
import { phoneKey } from '#/core/storage/persistedStore'
import { readJson, writeJson } from '#/core/storage/storedText'
import { DAY } from '#/lib/time'

const KEY = phoneKey('kv.ota.blocked')
const OTA_BLOCK_MS = DAY

/** The blocked bundles, with the time at which each block ends. */
function readBlocks(): [id: string, until: number][] {
  const now = serverNow()
  return Object.entries(readJson(KEY) ?? {}).filter(([, until]) => typeof until === 'number' && until > now)
}

export const isBundleBlocked = (bundleId: string): boolean => readBlocks().some(([id]) => id === bundleId)

/** Blocks a faulty bundle for a day. */
export function blockBundle(bundleId: string, reason: string): void {
  writeJson(KEY, { ...Object.fromEntries(readBlocks()), [bundleId]: serverNow() + OTA_BLOCK_MS })
  captureError(new Error(`ota: ${reason} — ${bundleId}`))
}
