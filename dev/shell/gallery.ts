import { SCENES } from '#/core/rules/pictures'
import type { Reply } from './installShell.ts'

/** Pictures that also exist as short videos. */
const CLIPS = ['bridge', 'umbrella', 'stage']
const CLIP_S = 6

interface Item {
  id: string
  kind: 'photo' | 'video'
  uri: string
  mime: string
  thumb: string
  duration?: number
}

/** The phone's gallery: the town's pictures and videos, the latest first. */
const ITEMS = SCENES.flatMap(({ src }): Item[] => {
  const name = /(\w[\w-]*)\.webp$/.exec(src)?.[1] ?? ''
  const photo: Item = { id: name, kind: 'photo', uri: src, mime: 'image/webp', thumb: src }
  const clip = { kind: 'video', uri: `/v1/clips/${name}.mp4`, mime: 'video/mp4', duration: CLIP_S } as const
  return CLIPS.includes(name) ? [{ ...photo, ...clip, id: `${name}-clip` }, photo] : [photo]
})

const ALBUMS = [
  { id: 'camera', name: 'Camera', holds: (_: Item, k: number) => k % 3 > 0 },
  { id: 'screenshots', name: 'Screenshots', holds: (_: Item, k: number) => k % 3 === 0 && k % 2 === 0 },
  { id: 'trip', name: 'سفر شمال', holds: (_: Item, k: number) => k % 9 === 3 },
]

const itemsOf = (kind = 'all', album?: string) => {
  const { holds = () => true } = ALBUMS.find(({ id }) => id === album) ?? {}
  return ITEMS.filter(holds).filter((item) => kind === 'all' || item.kind === kind)
}

/** Responses of the `MediaRoll` plugin, by page and album. */
export const gallery: Record<string, Reply> = {
  list: {
    delay: 150,
    answer: ({ offset = 0, limit = 36, kind, album }: { offset?: number; limit?: number; kind?: string; album?: string }) => {
      const all = itemsOf(kind, album)
      const next = offset + limit
      return { granted: true, access: 'full', items: all.slice(offset, next), more: next < all.length, next }
    },
  },
  albums: {
    answer: ({ kind }: { kind?: string }) => {
      const albums = ALBUMS.map(({ id, name }) => ({ id, name, held: itemsOf(kind, id) })).filter(({ held }) => held.length)
      return {
        albums: albums.map(({ id, name, held }) => ({ id, name, cover: held[0]!.thumb, count: held.length })),
        total: itemsOf(kind).length,
      }
    },
  },
}
