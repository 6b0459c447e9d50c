/** Files by the addresses under which the page shows them: read through its address, a video would be copied whole into memory. */
const files = new Map<string, Blob | Promise<Blob>>()

/** Gives a file an address, which is valid until it is released. */
export function showFile(file: Blob): string {
  const url = URL.createObjectURL(file)
  files.set(url, file)
  return url
}

/** For a file whose address isn't ours to release. */
export function forgetFile(url: string): void {
  files.delete(url)
}

export function releaseFile(url: string): void {
  forgetFile(url)
  if (url.startsWith('blob:')) URL.revokeObjectURL(url)
}

/** The file at an address. One of the phone's gallery is read once, for whoever asks. */
export function fileAt(url: string): Blob | Promise<Blob> {
  const known = files.get(url)
  if (known) return known
  const reading = fetch(url).then((reply) => reply.blob())
  files.set(url, reading)
  reading.catch(() => files.delete(url))
  return reading
}
