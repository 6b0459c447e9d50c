import { elapsedSince, serverNow } from '#/core/clock/serverClock'
import { apiRequest } from '#/core/net/request/apiClient'
import { readJson, writeJson } from '#/core/storage/storedText'
import { fieldsOf, idOf, numberOf, optionalList, readList, textOf } from '#/lib/readFields'
import { MINUTE } from '#/lib/time'

export interface Gif {
  id: number
  url: string
  /** A smaller version, also animated. */
  preview: string | null
  still: string | null
  w: number
  h: number
}

export interface GifTopic {
  term: string
  fa: string
  en: string
}

export interface GifPage {
  gifs: readonly Gif[]
  /** Cursor of the next page; null at the end. */
  cursor: string | null
}

const PAGE = 24
const FRESH_MS = 5 * MINUTE
const MAX_ANSWERS = 60
const RECENT = 'kv.gifs.recent'
const MAX_RECENT = 24

function toGif(value: unknown): Gif | null {
  const { id, url, preview, still, w, h } = fieldsOf(value)
  const number = numberOf(id)
  if (number === null) return null
  return { id: number, url: textOf(url) ?? '', preview: textOf(preview), still: textOf(still), w: numberOf(w) ?? 0, h: numberOf(h) ?? 0 }
}

const toGifs = (list: unknown): Gif[] =>
  optionalList<object>(list, 'object')
    .map(toGif)
    .filter((gif) => gif !== null)

/** Recent responses, which needn't be requested again. */
const answers = new Map<string, { at: number; reply: unknown }>()

async function fetchCached(path: string, signal?: AbortSignal): Promise<Record<string, unknown>> {
  const known = answers.get(path)
  if (known && elapsedSince(known.at) < FRESH_MS) return fieldsOf(known.reply)
  answers.delete(path)
  const reply = await apiRequest(path, { reads: [], signal })
  // Throws if no list came, so that nothing is stored.
  readList(fieldsOf(reply).data, 'object')
  if (answers.size >= MAX_ANSWERS) answers.delete(answers.keys().next().value!)
  answers.set(path, { at: serverNow(), reply })
  return fieldsOf(reply)
}

async function fetchGifPage(path: string, query: Record<string, string>, cursor?: string | null, signal?: AbortSignal): Promise<GifPage> {
  const search = new URLSearchParams({ ...query, limit: String(PAGE), ...(cursor && { cursor }) })
  const { data, meta } = await fetchCached(`${path}?${search}`, signal)
  return { gifs: toGifs(data), cursor: idOf(fieldsOf(meta).cursor) }
}

/** All functions here throw if their request fails. The caller decides what to show. */
export async function searchGifs(text: string, cursor?: string | null, signal?: AbortSignal): Promise<GifPage> {
  const q = text.trim()
  return q ? fetchGifPage('/gifs/search', { q }, cursor, signal) : { gifs: [], cursor: null }
}

export const listGifs = (tab: 'trend' | 'popular', cursor?: string | null, signal?: AbortSignal): Promise<GifPage> =>
  fetchGifPage('/gifs', { tab }, cursor, signal)

export async function suggestGifs(text: string, signal?: AbortSignal): Promise<string[]> {
  const q = text.trim()
  return q ? readList<string>((await fetchCached(`/gifs/suggest?${new URLSearchParams({ q })}`, signal)).data, 'string') : []
}

export async function gifTopics(signal?: AbortSignal): Promise<GifTopic[]> {
  const { data } = await fetchCached('/gifs/topics', signal)
  return readList<GifTopic>(data, 'object').filter(({ term, fa, en }) => textOf(term) && textOf(fa) && textOf(en))
}

/** The gifs that the user has picked recently, the latest first. */
export const recentGifs = (): Gif[] => toGifs(readJson(RECENT))

export function rememberGif(gif: Gif): void {
  const others = recentGifs().filter(({ id }) => id !== gif.id)
  writeJson(RECENT, [gif, ...others].slice(0, MAX_RECENT))
}

/** Splits the list into two columns of nearly the same height and keeps its order. */
export function splitGifColumns(gifs: readonly Gif[]): [Gif[], Gif[]] {
  const columns: [Gif[], Gif[]] = [[], []]
  const heights = [0, 0]
  for (const gif of gifs) {
    const k = heights[0]! <= heights[1]! ? 0 : 1
    columns[k]!.push(gif)
    heights[k]! += gif.w > 0 && gif.h > 0 ? gif.h / gif.w : 1
  }
  return columns
}
