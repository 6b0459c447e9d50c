/**
 * Synthesizes a random tune of 7 to 14 notes, writes it as an 8-bit mono WAV file and measures the
 * loudness of 48 equal stretches for the waveform. All chance comes from `random`, so the same
 * sequence gives the same audio.
 */
const RATE = 11_025
/** A pentatonic-like scale in semitones, in which all notes go together. */
const SCALE = [0, 2, 4, 7, 9, 12]
const BARS = 48

/** A voice message with a hummed tune, as audio that can be played. */
export function createVoiceMessage(random: () => number): { bytes: Uint8Array; duration: number; peaks: number[] } {
  const notes = Array.from({ length: 7 + Math.floor(random() * 8) }, () => ({
    pitch: 196 * 2 ** (SCALE[Math.floor(random() * SCALE.length)]! / 12),
    seconds: random() < 0.3 ? 0.7 : 0.35,
  }))
  const samples: number[] = []
  for (const { pitch, seconds } of notes) {
    const length = Math.round(seconds * RATE)
    for (let k = 0; k < length; k++) {
      const phase = (2 * Math.PI * pitch * k) / RATE + 0.25 * Math.sin((2 * Math.PI * 5.5 * k) / RATE)
      // Each note starts from silence and fades out, so the joins don't click.
      const swell = Math.sin((Math.PI * k) / length) ** 0.6
      // The three weights add up to 0.92, so the bytes below stay within 128 ± 110.
      samples.push(swell * (0.62 * Math.sin(phase) + 0.22 * Math.sin(2 * phase) + 0.08 * Math.sin(3 * phase)))
    }
  }
  const bytes = Buffer.alloc(44 + samples.length)
  bytes.write('RIFF', 0)
  // The RIFF size leaves out the first 8 of the 44 header bytes.
  bytes.writeUInt32LE(36 + samples.length, 4)
  bytes.write('WAVEfmt ', 8)
  bytes.writeUInt32LE(16, 16)
  // WAV header: PCM, one channel, 8 bits.
  for (const [at, value] of [
    [20, 1],
    [22, 1],
    [32, 1],
    [34, 8],
  ] as const)
    bytes.writeUInt16LE(value, at)
  bytes.writeUInt32LE(RATE, 24)
  // Bytes per second equal the sample rate, at one byte per sample.
  bytes.writeUInt32LE(RATE, 28)
  bytes.write('data', 36)
  bytes.writeUInt32LE(samples.length, 40)
  for (const [k, sample] of samples.entries()) bytes[44 + k] = 128 + Math.round(sample * 120)
  const width = samples.length / BARS
  const peaks = Array.from({ length: BARS }, (_, bar) =>
    Math.round(100 * Math.max(...samples.slice(Math.floor(bar * width), Math.floor((bar + 1) * width)).map(Math.abs))),
  )
  return { bytes, duration: Math.round(samples.length / RATE), peaks }
}
