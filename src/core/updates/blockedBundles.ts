import { captureError } from '#/lib/crash'
import { readJson, writeJson } from './storedJson'

const KEY = 'kv.ota.blocked'
const OTA_BLOCK_MS = 24 * 60 * 60_000

/** Until when each blocked bundle stays so, by its id. */
function readBlocks(): [id: string, until: number][] {
  const now = Date.now()
  return Object.entries(readJson(KEY) ?? {}).filter(([, until]) => typeof until === 'number' && until > now)
}

export const isBundleBlocked = (bundleId: string): boolean => readBlocks().some(([id]) => id === bundleId)

/** Keeps a bundle that does harm away for a day. */
export function blockBundle(bundleId: string, reason: string): void {
  writeJson(KEY, { ...Object.fromEntries(readBlocks()), [bundleId]: Date.now() + OTA_BLOCK_MS })
  captureError(new Error(`ota: ${reason} — ${bundleId}`))
}
