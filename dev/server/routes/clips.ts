import { readFileSync } from 'node:fs'
import { Failure, file, route } from '../route'

/** The pictures of which there is a short video too, and how long it is. `scripts/clips.mjs` makes them. */
export const CLIPS = ['bridge', 'umbrella', 'stage']
export const CLIP_MS = 6000

export const clips = [
  /** Open to everyone, as a player carries no token. */
  route('GET /clips/:name', ({ params }) => {
    const name = params.name!.replace(/\.mp4$/, '')
    if (!CLIPS.includes(name)) throw new Failure(404, 'not_found')
    return file(readFileSync(new URL(`../clips/${name}.mp4`, import.meta.url)), 'video/mp4')
  }),
]
