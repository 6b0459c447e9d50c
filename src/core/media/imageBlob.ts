/** Converts a picture's `data:` address to a Blob. */
export function imageBlob(picture: string): Blob {
  // Text without a comma leaves `data` empty and gives an empty Blob.
  const [head = '', data = ''] = picture.split(',')
  const type = /^data:([^;,]+)/.exec(head)?.[1] ?? 'image/jpeg'
  return new Blob([Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0))], { type })
}

/** The reverse. */
export async function imageAddress(picture: Blob): Promise<string> {
  // `btoa` accepts only characters up to 255, so each byte becomes one character.
  const letters = Array.from(new Uint8Array(await picture.arrayBuffer()), (byte) => String.fromCharCode(byte))
  return `data:${picture.type};base64,${btoa(letters.join(''))}`
}
