/** As `keepBytes` gives it. Older worlds have the host in it under which the file came. */
const FILE = /"(?:https?:\/\/[^/"]+)?((?:\/stand-in\/[\w-]+)?\/v1\/files\/\d+)"/g

/**
 * JSON as it goes out, with whole addresses of what is kept here, as a real server's are. Every phone gets them under the host that it has
 * asked: on the computer itself that is another one than in the network, and after a restart the port may be.
 */
export const withHost = (json: string, host = ''): string => json.replace(FILE, (_, path) => `"http://${host}${path}"`)
