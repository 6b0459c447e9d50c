// Generates all recorded sounds of the app: `node scripts/sounds/make.mjs [part of a path]`. Requires `lame` and `oggenc` (Debian packages:
// lame and vorbis-tools). A sound's `start` and `end` are the trim and stop times with which the app plays it, in seconds; `loud` is its
// loudness in dB, which balances the sounds at their playback gains.
import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { board } from './board.mjs'
import { loudness, mix, peakOf, RATE, samplesIn, trimEnd } from './dsp.mjs'
import { football } from './football.mjs'
import { ui } from './ui.mjs'

function wave(sound) {
  const bytes = Buffer.alloc(44 + sound.length * 2)
  bytes.write('RIFF', 0)
  bytes.writeUInt32LE(36 + sound.length * 2, 4)
  bytes.write('WAVEfmt ', 8)
  bytes.writeUInt32LE(16, 16)
  bytes.writeUInt16LE(1, 20)
  bytes.writeUInt16LE(1, 22)
  bytes.writeUInt32LE(RATE, 24)
  bytes.writeUInt32LE(RATE * 2, 28)
  bytes.writeUInt16LE(2, 32)
  bytes.writeUInt16LE(16, 34)
  bytes.write('data', 36)
  bytes.writeUInt32LE(sound.length * 2, 40)
  sound.forEach((value, k) => {
    bytes.writeInt16LE(Math.round(value * 32767), 44 + k * 2)
  })
  return bytes
}

const [, , only = ''] = process.argv
const folder = mkdtempSync(join(tmpdir(), 'sounds-'))
for (const [file, { start = 0, end, loud, loop, make }] of Object.entries({ ...ui, ...board, ...football })) {
  if (!file.includes(only)) continue
  const made = make()
  const sound = loop ? made : trimEnd(end ? made.slice(0, samplesIn(end - start)) : made)
  const gain = 10 ** ((loud - loudness(sound)) / 20)
  const peak = peakOf(sound) * gain
  if (peak > 0.98) throw new Error(`${file} would be cut: its peak is ${peak.toFixed(2)}`)
  const source = join(folder, 'sound.wav')
  writeFileSync(source, wave(mix(start + sound.length / RATE, [[sound, start, gain]])))
  mkdirSync(dirname(file), { recursive: true })
  if (file.endsWith('.ogg')) execFileSync('oggenc', ['-Q', '-q', '5', '-s', '1', source, '-o', file])
  // The app plays only frequencies below 4 kHz of crowds.
  else execFileSync('lame', ['--quiet', '-m', 'm', '-V', '5', ...(file.includes('crowd') ? ['--resample', '16'] : []), source, file])
  console.log(file, `${(start + sound.length / RATE).toFixed(2)} s`, `peak ${peak.toFixed(2)}`, statSync(file).size)
}
rmSync(folder, { recursive: true })
