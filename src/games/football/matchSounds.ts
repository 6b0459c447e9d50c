import { crowdSwell, playChant, stopChant, type TerraceStyle } from '#/core/sound/crowd'
import { playSfx } from '#/core/sound/sfx'
import { contactKind, FIELD, type Point } from './rules/pitch'
import { FRAME_SIZE, type ShotContact } from './rules/simulateShot'
import { BALL } from './rules/world'
import type { Schedule } from './useSchedule'

export type ContactKind = 'ball' | 'disc' | ReturnType<typeof contactKind>

/** Plays the sound of a collision, and returns what was hit. */
export function contactSound(i: number, j: number, speed: number, at: Point): ContactKind {
  if (j >= 0) {
    const kind = i === BALL || j === BALL ? 'ball' : 'disc'
    playSfx(`${kind}-hit`, { i: speed })
    return kind
  }
  const kind = i === BALL ? contactKind(at) : 'board'
  if (kind === 'post') playSfx('post')
  else {
    playSfx('board-hit', { i: speed })
    if (kind === 'wide') playSfx('near-miss')
  }
  return kind
}

/** How many frames before a goal the crowd gets louder. */
const SWELL_FRAMES = 90

/** The frame in which the ball reaches a goal line, or hits something beside a goal. */
function goalFrame(frames: Float64Array, contacts: readonly ShotContact[]): number {
  const beside = contacts.find(({ i, j, at }) => i === BALL && j < 0 && contactKind(at) !== 'board')?.f ?? Number.POSITIVE_INFINITY
  for (let f = 0; f * FRAME_SIZE < frames.length && f < beside; f++) {
    const x = frames[f * FRAME_SIZE + 2 * BALL]!
    if (x <= FIELD.x0 || x >= FIELD.x1) return f
  }
  return beside
}

/** Cues for the playback of a shot. If the ball gets near a goal, the crowd gets louder before. */
export function timedCue(frames: Float64Array, contacts: readonly ShotContact[]): { f: number; fn: (frameMs: number) => void }[] {
  const goal = goalFrame(frames, contacts)
  if (goal === 0 || !Number.isFinite(goal)) return []
  const f = Math.max(0, goal - SWELL_FRAMES)
  return [{ f, fn: (frameMs) => crowdSwell(((goal - f) * frameMs) / 1000) }]
}

/** The sounds of a goal: net, crowd, whistle, and possibly a chant. */
export function goalSequence(schedule: Schedule, cue: 'goal' | 'goal-against', terrace: TerraceStyle, chantSeconds: number): void {
  stopChant(0.35)
  playSfx('net')
  schedule(() => playSfx(cue, { terrace }), 180)
  schedule(() => playSfx('whistle'), 700)
  if (chantSeconds > 0) schedule(() => playChant(chantSeconds), 4200)
}

/** The final whistle and the crowd's reaction. Spectators only hear the whistle. */
export function endSequence(schedule: Schedule, outcome?: 'win' | 'lose' | 'draw' | null): void {
  playSfx('whistle-end')
  if (outcome === 'win') schedule(() => playSfx('applause'), 900)
  if (outcome === 'lose') schedule(() => playSfx('sigh'), 900)
}
