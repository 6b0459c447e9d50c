import { fnv1a } from '#/lib/fnv1a'
import { scrub } from './scrub'

const MAX_FRAMES = 12
const FINGERPRINT_FRAMES = 3

/** Converts a line of a stack to "name (file)", which is the same in every build and browser. Null if the line has no location. */
export function normalizeFrame(line: string): string | null {
  const text = line.trim()
  if (!text || /^(?:Error|TypeError)/.test(text)) return null
  const match = /^at\s+(.+?)\s+\((.+)\)$/.exec(text) ?? /^at\s+()(.+)$/.exec(text) ?? /^([^@]*)@(.+)$/.exec(text)
  if (!match) return null
  const name = (match[1] || '?').replace(/^(?:async|new|Object\.|Module\.)\s*/, '').trim() || '?'
  const file = match[2]!
    .replace(/[?#].*$/, '')
    .replace(/:\d+:\d+$/, '')
    .replace(/:\d+$/, '')
    .split('/')
    .pop()!
    .replace(/-[A-Za-z0-9]{6,}(?=\.[A-Za-z0-9]+$)/, '')
  return file ? `${name} (${file})` : null
}

export function normalizeStack(stack: string | null | undefined): string[] {
  const frames: string[] = []
  for (const line of (stack ?? '').split('\n')) {
    const frame = normalizeFrame(line)
    if (frame) frames.push(frame)
    if (frames.length === MAX_FRAMES) break
  }
  return frames
}

/** Equal errors have the same fingerprint across builds: 8 hexadecimal digits. */
export function fingerprint(kind: string, type: string, message: string, frames: string[]): string {
  const cleanMessage = scrub(message).replace(/\s+/g, ' ').trim()
  const text = [kind === 'boot' ? 'boot' : 'run', type, cleanMessage, ...frames.slice(0, FINGERPRINT_FRAMES)].join('|')
  return fnv1a(text).toString(16).padStart(8, '0')
}
