import { nativePlugin } from '#/core/device/nativeShell'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'
import { loadOnce } from '#/lib/loadOnce'
import { newId } from '#/lib/newId'
import { pause, SECOND } from '#/lib/time'

export interface DeviceIdentity {
  id: string
  /** The phone's own id, which survives a reinstallation. Otherwise the id is generated and lost with the storage. */
  stable: boolean
}

interface DevicePlugin {
  getId: () => Promise<{ identifier?: string }>
}

const KEY = phoneKey('kv.device')

/**
 * The phone may never answer. The limit is long, because with another id the server takes the phone for another one. There are two pauses,
 * because the first one may end while the app is frozen in the background. An answer that has arrived meanwhile still counts.
 */
async function runOut(): Promise<null> {
  await pause(8 * SECOND)
  await pause(2 * SECOND)
  return null
}

async function findDeviceId(): Promise<DeviceIdentity> {
  try {
    const answer = await Promise.race([nativePlugin<DevicePlugin>('Device')?.getId(), runOut()])
    if (answer?.identifier) return { id: answer.identifier.toLowerCase(), stable: true }
  } catch {
    // use the app's own id
  }
  const id = readText(KEY) || newId()
  writeText(KEY, id)
  return { id, stable: false }
}

/** Never fails, and returns the same id during a run. It survives signing out. */
export const getDeviceId = loadOnce(findDeviceId)
