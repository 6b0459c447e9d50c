import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { openAppSettings } from '#/core/device/appSettings'
import { onForeground } from '#/lib/foreground'
import {
  listMediaRollAlbums,
  listMediaRollPage,
  mediaRollAccess,
  type RollAccess,
  type RollAlbum,
  type RollKind,
  requestMediaRollAccess,
  rollState,
} from './mediaRoll'

const PAGE = 90

/** The phone's gallery, page by page. It remembers its position while the composer is open. */
export function useMediaRoll() {
  const [roll, setRoll] = useState(() => ({ ...rollState }))
  const [access, setAccess] = useState<RollAccess | null>(null)
  const [albums, setAlbums] = useState<{ albums: RollAlbum[]; total: number }>({ albums: [], total: 0 })
  const [loading, setLoading] = useState(false)
  /** Number of the latest request. Responses to earlier ones are ignored. */
  const latestRequest = useRef(0)

  function updateRoll(changes: Partial<typeof rollState>): void {
    Object.assign(rollState, changes)
    setRoll({ ...rollState })
  }

  /** Returns false if the page couldn't be loaded. */
  async function loadPage(fresh: boolean): Promise<boolean> {
    const question = ++latestRequest.current
    const { kind, album, next, items } = rollState
    setLoading(true)
    const page = await listMediaRollPage(fresh ? 0 : next, PAGE, kind, album?.id)
    if (question !== latestRequest.current) return true
    setLoading(false)
    if (!page) {
      if (fresh) {
        updateRoll({ items: null, more: false })
        setAccess(await mediaRollAccess())
      }
      return false
    }
    if (page.access && page.access !== access?.access) setAccess({ access: page.access, blocked: false })
    updateRoll({ items: fresh ? page.items : [...(items ?? []), ...page.items], more: page.more, next: page.next })
    return true
  }

  /** Starts over with another album or kind. */
  function openAlbum(changes: { kind?: RollKind; album?: RollAlbum | null } = {}): void {
    updateRoll({ ...changes, items: undefined, more: false, next: 0, scrollTop: 0 })
    void loadPage(true)
  }

  /** Adds what is new in the gallery since its first page was loaded. */
  async function loadNewItems(): Promise<void> {
    const question = latestRequest.current
    const { kind, album } = rollState
    const page = await listMediaRollPage(0, PAGE, kind, album?.id)
    if (question !== latestRequest.current || !page) return
    const { items, next } = rollState
    const fresh = page.items.filter(({ id }) => !items?.some((known) => known.id === id))
    // With a page full of new items, there may be more of them.
    if (fresh.length === page.items.length) updateRoll({ items: page.items, more: page.more, next: page.next })
    else if (fresh.length) updateRoll({ items: [...fresh, ...items!], next: next + fresh.length })
  }

  const checkAccess = useEffectEvent(async () => {
    const before = access?.access ?? (rollState.items === null ? 'none' : null)
    const isLoaded = !!rollState.items && !loading
    const now = await mediaRollAccess()
    if (now && before && now.access !== before) openAlbum()
    else if (isLoaded) void loadNewItems()
    setAccess(now)
  })
  const loadFirstPage = useEffectEvent(() => {
    if (rollState.items === undefined) void loadPage(true)
  })
  useEffect(() => {
    loadFirstPage()
    void checkAccess()
    const stop = onForeground(() => checkAccess())
    return () => {
      stop()
      // A page that arrives later would be kept for the next post.
      latestRequest.current++
    }
  }, [])

  const { kind } = roll
  // Each look at the access is a new object, so the albums are also loaded again.
  useEffect(() => {
    if (!access || access.access === 'none') return
    let isCancelled = false
    void listMediaRollAlbums(kind).then((found) => isCancelled || setAlbums(found))
    return () => {
      isCancelled = true
    }
  }, [access, kind])

  async function requestAccess(): Promise<void> {
    if (access?.blocked) return void openAppSettings()
    const answer = await requestMediaRollAccess()
    if (!answer) return
    setAccess(answer)
    if (answer.access !== 'none') openAlbum()
  }

  return { ...roll, access, albums, loading, more: roll.more, next: () => loadPage(false), openAlbum, requestAccess }
}
