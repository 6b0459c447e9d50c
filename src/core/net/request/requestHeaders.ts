import { getLocale } from '#/core/i18n/locale'
import { getAccessToken } from '#/core/session/tokens'
import { newId } from '#/lib/newId'
import { getSocketId } from './socketId'

export interface ClientInfo {
  deviceId?: string
  platform?: string
  channel?: string
  appVersion?: string
  bundle?: string
  osVersion?: string
  model?: string
}

interface HeaderOptions {
  headers?: HeadersInit
  json?: unknown
  idempotencyKey?: string
}

export let clientHeaders: [name: string, value: string][] = []

/** Sets the headers that describe this device and build in all later requests. */
export function setClientHeaders(info: ClientInfo): void {
  const headers: [string, string | undefined][] = [
    ['X-Device-Id', info.deviceId],
    ['X-Platform', info.platform],
    ['X-Channel', info.channel],
    ['X-App-Version', info.appVersion],
    ['X-Bundle', info.bundle],
    ['X-OS-Version', info.osVersion],
    ['X-Device-Model', info.model],
  ]
  clientHeaders = headers.filter((header): header is [string, string] => !!header[1])
}

export async function buildRequestHeaders(
  method: string,
  { headers: callerHeaders, json, idempotencyKey }: HeaderOptions,
): Promise<Headers> {
  const headers = new Headers(callerHeaders)
  headers.set('Accept', 'application/json')
  for (const [name, value] of clientHeaders) headers.set(name, value)
  headers.set('Accept-Language', getLocale())
  if (json !== undefined) headers.set('Content-Type', 'application/json')
  if (method !== 'GET' && !headers.has('Idempotency-Key')) headers.set('Idempotency-Key', idempotencyKey ?? newId())
  const token = await getAccessToken()
  if (token && !headers.has('Authorization')) headers.set('Authorization', `Bearer ${token}`)
  if (!headers.get('Authorization')) headers.delete('Authorization')
  const socketId = getSocketId()
  if (socketId) headers.set('X-Socket-Id', socketId)
  return headers
}
