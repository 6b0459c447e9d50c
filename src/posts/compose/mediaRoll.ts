import { nativePlugin } from '#/core/device/nativeShell'
import { phoneFileUrl } from '#/core/device/phoneFile'
import type { TextKey } from '#/core/i18n/translate'
import { clamp } from '#/lib/clamp'

export type RollKind = 'all' | 'photo' | 'video'

/** A photo or video in the phone's gallery. */
export interface RollItem {
  id: string
  kind: 'photo' | 'video'
  uri: string
  mime?: string
  thumb: string
  /** In seconds. */
  duration?: number
}

export interface RollAlbum {
  id: string
  name: string
  cover: string
  count: number
}

export interface RollAccess {
  access: 'none' | 'partial' | 'full'
  /** The system won't ask again. Only its settings can change this. */
  blocked: boolean
}

interface RollPage {
  items: RollItem[]
  more: boolean
  next: number
  access?: RollAccess['access']
}

interface MediaRollPlugin {
  access: () => Promise<RollAccess>
  request: () => Promise<RollAccess>
  list: (options: object) => Promise<Partial<RollPage> & { granted?: boolean }>
  albums: (options: { kind: RollKind }) => Promise<{ albums?: RollAlbum[]; total?: number }>
}

export const ROLL_TABS = [
  { value: 'all', label: 'compose.roll.all' },
  { value: 'photo', label: 'compose.roll.photos' },
  { value: 'video', label: 'compose.roll.videos' },
] as const satisfies { value: RollKind; label: TextKey }[]

const ALBUM_LABELS: Record<string, TextKey> = {
  '': 'compose.album.root',
  camera: 'compose.album.camera',
  screenshots: 'compose.album.screenshots',
  download: 'compose.album.download',
  downloads: 'compose.album.download',
  'whatsapp images': 'compose.album.whatsapp',
  telegram: 'compose.album.telegram',
  'telegram images': 'compose.album.telegram',
  instagram: 'compose.album.instagram',
  kivora: 'compose.album.kivora',
  pictures: 'compose.album.pictures',
  screenrecord: 'compose.album.screenrec',
  screenrecords: 'compose.album.screenrec',
  'screen recordings': 'compose.album.screenrec',
  movies: 'compose.album.movies',
}

/** The app's name for an album. Null: the album keeps its own name. */
export const albumLabel = ({ name }: RollAlbum): TextKey | null => {
  const key = name.trim().toLowerCase()
  return Object.hasOwn(ALBUM_LABELS, key) ? ALBUM_LABELS[key]! : null
}

export const mediaRoll = (): MediaRollPlugin | null => nativePlugin<MediaRollPlugin>('MediaRoll')

const androidMajorVersion = (): number | null => Number(/Android (\d+)/.exec(navigator.userAgent)?.[1]) || null

/** Null outside the native shell. */
export async function mediaRollAccess(): Promise<RollAccess | null> {
  const plugin = mediaRoll()
  if (!plugin) return null
  try {
    const { access, blocked } = await plugin.access()
    return { access, blocked: !!blocked }
  } catch {
    const version = androidMajorVersion()
    return { access: 'none', blocked: version !== null && version <= 12 }
  }
}

/** Shows the system's dialog. */
export async function requestMediaRollAccess(): Promise<RollAccess | null> {
  const plugin = mediaRoll()
  if (!plugin) return null
  try {
    const { access, blocked } = await plugin.request()
    return { access, blocked: !!blocked }
  } catch {
    const probe = await plugin.list({ limit: 1, offset: 0, kind: 'all' }).catch(() => null)
    return probe && { access: probe.granted ? 'full' : 'none', blocked: false }
  }
}

export async function listMediaRollAlbums(kind: RollKind): Promise<{ albums: RollAlbum[]; total: number }> {
  const found = await mediaRoll()
    ?.albums({ kind })
    .catch(() => null)
  return { albums: found?.albums ?? [], total: found?.total ?? 0 }
}

/** Size of a thumbnail that is a third of the screen wide. */
export const mediaRollThumbSize = (): number => Math.round(clamp((innerWidth / 3) * (devicePixelRatio || 1), 256, 512))

/** Null: there is no gallery, or no access to it. */
export async function listMediaRollPage(offset: number, limit: number, kind: RollKind, album?: string): Promise<RollPage | null> {
  try {
    const reply = await mediaRoll()?.list({ limit, offset, kind, album, thumb: mediaRollThumbSize() })
    if (!reply || reply.granted === false) return null
    const all = reply.items ?? []
    return {
      items: kind === 'all' ? all : all.filter((item) => item.kind === kind),
      more: !!reply.more,
      next: typeof reply.next === 'number' ? reply.next : offset + all.length,
      access: reply.access,
    }
  } catch {
    return null
  }
}

/** A URL through which the page can read the phone's file. */
export const rollItemUrl = ({ uri }: RollItem): string => phoneFileUrl(uri)

export async function rollItemToFile(item: RollItem): Promise<File> {
  const blob = await (await fetch(rollItemUrl(item))).blob()
  const type = item.mime || blob.type
  return new File([blob], `roll-${item.id}.${type.split('/')[1] || (item.kind === 'video' ? 'mp4' : 'jpg')}`, { type })
}

/** The state of the gallery sheet. It is kept while the composer is open. */
const initialRollState = () => ({
  kind: 'all' as RollKind,
  album: null as RollAlbum | null,
  /** Undefined: not loaded yet. Null: no access. */
  items: undefined as RollItem[] | null | undefined,
  more: false,
  next: 0,
  scrollTop: 0,
})
export const rollState = initialRollState()
export const resetRollState = (): void => void Object.assign(rollState, initialRollState())
