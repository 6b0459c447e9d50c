import { readFileSync } from 'node:fs'
import { Failure, fileReply, route } from '../route'

/** Pictures that also exist as short videos, and the length of these. Made by `scripts/clips.mjs`. */
export const CLIPS = ['bridge', 'umbrella', 'stage']
export const CLIP_MS = 6000

export const clips = [
  /** Public, because video players send no token. */
  route('GET /clips/:name', ({ params }) => {
    const name = params.name!.replace(/\.mp4$/, '')
    if (!CLIPS.includes(name)) throw new Failure(404, 'not_found')
    return fileReply(readFileSync(new URL(`../clips/${name}.mp4`, import.meta.url)), 'video/mp4')
  }),
]
