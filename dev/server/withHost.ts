import { randomUUID } from 'node:crypto'

/** A path as `keepBytes` returns it. Older worlds stored it with a host. */
const FILE = /"(?:https?:\/\/[^/"]+)?((?:\/stand-in\/[\w-]+)?\/v1\/files\/\d+)"/g

/** The stand-in's own origin. An address without a port is that of a host with HTTPS. */
export const originOf = (host = ''): string => `${host.includes(':') ? 'http' : 'https'}://${host}`

/**
 * Adds the host to all addresses of stored files in a JSON response. Each phone gets the host that it used itself, because that differs
 * within the network and may change after a restart. Like storage services, each response signs the addresses anew.
 */
export function withHost(json: string, host?: string): string {
  const signature = randomUUID()
  return json.replace(FILE, (_, path) => `"${originOf(host)}${path}?signature=${signature}"`)
}
