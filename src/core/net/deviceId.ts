import { nativePlugin } from '#/core/device/nativeShell'
import { phoneText } from '#/lib/keptStore'
import { newId } from '#/lib/newId'
import { readText, writeText } from '#/lib/storedText'

export interface DeviceIdentity {
  id: string
  /** The phone's own id, by which the server may know it again. Otherwise the app made one that dies with its storage. */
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
    // the app's own id serves
  }
  const id = readText(KEY) || newId()
  writeText(KEY, id)
  return { id, stable: false }
}

let found: Promise<DeviceIdentity> | undefined

/** Never fails, and gives the same answer for the whole run. It survives sign-out. */
export function getDeviceId(): Promise<DeviceIdentity> {
  found ??= findDeviceId()
  return found
}
