import { apiRequest } from '#/core/net/request/apiClient'
import { ApiError } from '#/core/net/request/apiErrors'
import { dedupe } from '#/core/net/request/dedupe'
import { failureOf, type Outcome } from '#/core/net/request/failure'
import { type Fields, fieldsOf, idOf, numberOf, readList, textOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { hasEndedSession } from './deleteAccount'
import { getDeviceId } from './deviceId'
import { hasSession } from './tokens'

/** A device on which the account is signed in. */
export interface DeviceSession {
  deviceId: string
  platform: string
  model: string | null
  appVersion: string | null
  lastSeenAt: number | null
  /** This device. */
  current: boolean
}

type Extras = Pick<RequestInit, 'headers' | 'keepalive'>

/** Ends this device's session on the server. The request survives the page. False: the server hasn't answered. */
export async function logout(): Promise<boolean> {
  return !hasSession() || (await endSessions('/auth/logout', 'POST', { keepalive: true })).ok
}

export const logoutAll = (): Promise<Outcome> => endSessions('/auth/logout-all', 'POST')

/** Also succeeds if the device has already signed out. */
export const removeDevice = (deviceId: string, options: Extras = {}): Promise<Outcome> =>
  endSessions(`/auth/devices/${encodeURIComponent(deviceId)}`, 'DELETE', options, 404)

async function endSessions(path: string, method: 'POST' | 'DELETE', options: Extras = {}, alsoFine?: number): Promise<Outcome> {
  try {
    await apiRequest(path, { method, changes: ['account'], ...options })
    return { ok: true }
  } catch (error) {
    if (error instanceof ApiError && (error.status === alsoFine || hasEndedSession(error))) return { ok: true }
    return { ok: false, why: failureOf(error) }
  }
}

function readDevice({ device_id, platform, model, app_version, last_seen_at, current }: Fields): DeviceSession | null {
  const deviceId = idOf(device_id)
  if (!deviceId) return null
  return {
    deviceId,
    platform: textOf(platform) ?? '',
    model: textOf(model),
    appVersion: idOf(app_version),
    lastSeenAt: numberOf(last_seen_at),
    current: current === true,
  }
}

/** Null if the list couldn't be loaded. */
export const listDevices = dedupe(async (): Promise<DeviceSession[] | null> => {
  try {
    const [response, { id }] = await Promise.all([apiRequest('/auth/devices', { reads: ['account'] }), getDeviceId()])
    const devices = readList(fieldsOf(response).data, readDevice)
    // The server may not know yet which device a request at the start comes from.
    return devices.map((device) => ({ ...device, current: device.current || device.deviceId === id }))
  } catch (error) {
    rethrowBug(error)
    return null
  }
})
