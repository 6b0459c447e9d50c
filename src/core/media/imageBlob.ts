/** Converts a picture's `data:` address to a Blob. */
export function imageBlob(picture: string): Blob {
  const [head = '', data = ''] = picture.split(',')
  const type = /^data:([^;,]+)/.exec(head)?.[1] ?? 'image/jpeg'
  return new Blob([Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0))], { type })
}
