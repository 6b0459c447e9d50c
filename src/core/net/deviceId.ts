import { nativePlugin } from '#/core/device/nativeShell'
import { loadOnce } from '#/lib/loadOnce'
import { newId } from '#/lib/newId'
import { phoneText } from '#/lib/persistedStore'
import { readText, writeText } from '#/lib/storedText'

export interface DeviceIdentity {
  id: string
  /** The phone's own id, which survives a reinstallation. Otherwise the id is generated and lost with the storage. */
  stable: boolean
}

interface DevicePlugin {
  getId: () => Promise<{ identifier?: string }>
}

const KEY = phoneText('kv.device')

async function findDeviceId(): Promise<DeviceIdentity> {
  try {
    const answer = await nativePlugin<DevicePlugin>('Device')?.getId()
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
