/** Files by their object URLs. Reading a video through its URL would copy it into memory as a whole. */
const files = new Map<string, Blob | Promise<Blob>>()

/** Creates an object URL for a file, which is valid until it is released. */
export function createFileUrl(file: Blob): string {
  const url = URL.createObjectURL(file)
  files.set(url, file)
  return url
}

/** For a file whose URL the caller doesn't own. */
export function forgetFile(url: string): void {
  files.delete(url)
}

export function revokeFileUrl(url: string): void {
  forgetFile(url)
  if (url.startsWith('blob:')) URL.revokeObjectURL(url)
}

/** The file behind a URL. A file of the phone's gallery is read once for all callers. */
export function fileOfUrl(url: string): Blob | Promise<Blob> {
  const known = files.get(url)
  if (known) return known
  const reading = fetch(url).then((reply) => reply.blob())
  files.set(url, reading)
  reading.catch(() => files.delete(url))
  return reading
}
