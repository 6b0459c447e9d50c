import { apiRequest } from './apiClient'
import { hasSession } from './tokens'

/** One device on which the account is signed in. */
export interface DeviceSession {
  deviceId: string
  platform: string
  model: string | null
  appVersion: string | null
  lastSeenAt: number | null
  /** This device. */
  current: boolean
}

/** Ends this device's session at the server. The request outlives the page; nobody needs to wait for it, and it never fails. */
export async function logout(): Promise<void> {
  if (hasSession()) await succeeds('/auth/logout', { method: 'POST', keepalive: true })
}

export const logoutAll = (): Promise<boolean> => succeeds('/auth/logout-all', { method: 'POST' })

export const removeDevice = (deviceId: string): Promise<boolean> =>
  succeeds(`/auth/devices/${encodeURIComponent(deviceId)}`, { method: 'DELETE' })

async function succeeds(path: string, options: RequestInit): Promise<boolean> {
  try {
    await apiRequest(path, options)
    return true
  } catch {
    return false
  }
}

export async function listDevices(): Promise<DeviceSession[]> {
  try {
    const { data } = (await apiRequest('/auth/devices')) as { data: Record<string, unknown>[] }
    return data.map((device) => ({
      deviceId: String(device.device_id),
      platform: String(device.platform ?? ''),
      model: device.model ? String(device.model) : null,
      appVersion: device.app_version ? String(device.app_version) : null,
      lastSeenAt: Number(device.last_seen_at) || null,
      current: device.current === true,
    }))
  } catch {
    return []
  }
}
