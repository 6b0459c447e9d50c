import type { Input } from 'mediabunny'

/** Collects a file in blobs, which the browser may keep on disk, because a phone's video can have hundreds of megabytes. */
function collectFile() {
  let file = new Blob()
  const stream = new WritableStream<{ data: Uint8Array<ArrayBuffer>; position: number }>({
    write: ({ data, position }) => {
      file = new Blob([file.slice(0, position), data, file.slice(position + data.length)])
    },
  })
  return { stream, toBlob: (type: string) => new Blob([file], { type }) }
}

/**
 * Copies the audio and video tracks unchanged into a new file, without metadata such as the location. Rejects if a track can't be copied.
 * `silent`: leaves out the audio track.
 */
export async function remuxVideo(input: Input, { silent, signal }: { silent?: boolean; signal?: AbortSignal }): Promise<Blob> {
  const { Conversion, MATROSKA, MkvOutputFormat, Mp4OutputFormat, Output, StreamTarget, WEBM, WebMOutputFormat } = await import(
    'mediabunny'
  )
  const given = await input.getFormat()
  const format =
    given === WEBM ? new WebMOutputFormat() : given === MATROSKA ? new MkvOutputFormat() : new Mp4OutputFormat({ fastStart: 'reserve' })
  const { stream, toBlob } = collectFile()
  const output = new Output({ format, target: new StreamTarget(stream, { chunked: true }) })
  const copying = await Conversion.init({
    input,
    output,
    tracks: 'primary',
    tags: {},
    audio: { discard: silent },
    copy: { mode: 'forced', shiftTolerance: Number.POSITIVE_INFINITY },
    showWarnings: false,
  })
  if (!copying.isValid || copying.discardedTracks.some(({ reason }) => reason === 'cannot_copy' || reason === 'unknown_source_codec')) {
    throw new Error('not to be copied')
  }
  const cancel = () => void copying.cancel()
  signal?.addEventListener('abort', cancel)
  try {
    signal?.throwIfAborted()
    await copying.execute()
  } finally {
    signal?.removeEventListener('abort', cancel)
  }
  return toBlob(format.mimeType)
}
