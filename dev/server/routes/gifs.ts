import { readFileSync } from 'node:fs'
import { normalizeText } from '#/core/text/normalize'
import { Failure, fileReply, pageOf, route } from '../route'
import type { World } from '../world'

/** Subjects with their search words. The first word of each language is the topic. */
const SIGNS = {
  joy: ['خنده', 'بامزه', 'laugh', 'funny'],
  love: ['عشق', 'قلب', 'love', 'heart'],
  party: ['جشن', 'تولد', 'party', 'birthday'],
  fire: ['آتش', 'عالی', 'fire', 'wow'],
  like: ['آفرین', 'باشه', 'yes', 'ok'],
  pray: ['ممنون', 'لطفا', 'thanks', 'please'],
  mind: ['تعجب', 'وای', 'surprise', 'what'],
  sad: ['غمگین', 'گریه', 'sad', 'cry'],
} as const
const NAMES = Object.keys(SIGNS) as (keyof typeof SIGNS)[]

/** Movement, background and size. */
const MOODS = [
  { move: 'translate: 0 -9%', colours: ['#ffd9e3', '#c9b8ff'], w: 240, h: 240 },
  { move: 'rotate: 14deg', colours: ['#2b1d5e', '#7a3df0'], w: 240, h: 180 },
  { move: 'scale: 1.22', colours: ['#ffe7b0', '#ff9db2'], w: 240, h: 300 },
  { move: 'translate: 12% 0; rotate: 10deg', colours: ['#c8f4ea', '#7fb0ff'], w: 240, h: 200 },
]

interface Gif {
  id: number
  url: string
  preview: string
  still: string
  w: number
  h: number
}

const all = MOODS.flatMap((mood, m) => NAMES.map((name, n) => ({ id: m * NAMES.length + n + 1, name, ...mood })))
const cardOf = ({ root }: World, { id, w, h }: (typeof all)[number]): Gif => {
  const picture = `${root}/v1/gifs/${id}`
  return { id, url: `${picture}/moving`, preview: `${picture}/moving`, still: `${picture}/still`, w, h }
}

export function gifById(world: World, id: number): Gif | undefined {
  const found = all.find((gif) => gif.id === id)
  return found && cardOf(world, found)
}

const findWords = (q: string) => {
  const wanted = normalizeText(q)
  return NAMES.flatMap((name) =>
    SIGNS[name].filter((word) => wanted && normalizeText(word).startsWith(wanted)).map((word) => ({ name, word })),
  )
}

export const gifs = [
  route('GET /gifs?tab&limit&cursor', (call) => {
    const { data, meta } = pageOf(call.query.get('tab') === 'popular' ? [...all].reverse() : all, call, 24)
    return { data: data.map((gif) => cardOf(call.world, gif)), meta }
  }),
  route('GET /gifs/search?q&limit&cursor', (call) => {
    const names = new Set(findWords(call.query.get('q') ?? '').map(({ name }) => name))
    const { data, meta } = pageOf(
      all.filter(({ name }) => names.has(name)),
      call,
      24,
    )
    return { data: data.map((gif) => cardOf(call.world, gif)), meta }
  }),
  route('GET /gifs/suggest?q', ({ query }) => ({ data: findWords(query.get('q') ?? '').map(({ word }) => word) })),
  route('GET /gifs/topics', () => ({ data: NAMES.map((name) => ({ term: SIGNS[name][2], fa: SIGNS[name][0], en: SIGNS[name][2] })) })),
  /** Drawn here as an animated SVG. */
  route('GET /gifs/:id/:form', ({ params }) => {
    const gif = all.find(({ id }) => id === Number(params.id))
    if (!gif) throw new Failure(404, 'not_found')
    const { name, move, colours, w, h } = gif
    const sign = readFileSync(new URL(`../../../public/reactions/${name}.webp`, import.meta.url), 'base64')
    const side = Math.min(w, h) * 0.62
    const style =
      params.form === 'moving'
        ? `<style>image{transform-box:fill-box;transform-origin:center;animation:a .55s ease-in-out infinite alternate}@keyframes a{to{${move}}}</style>`
        : ''
    const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${w}" height="${h}" viewBox="0 0 ${w} ${h}">${style}<defs><linearGradient id="g" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${colours[0]}"/><stop offset="1" stop-color="${colours[1]}"/></linearGradient></defs><rect width="${w}" height="${h}" fill="url(#g)"/><image href="data:image/webp;base64,${sign}" x="${(w - side) / 2}" y="${(h - side) / 2}" width="${side}" height="${side}"/></svg>`
    return fileReply(Buffer.from(drawing), 'image/svg+xml')
  }),
]
