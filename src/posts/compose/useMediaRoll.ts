import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { openAppSettings } from '#/core/device/appSettings'
import { whenReturned } from '#/lib/foreground'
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
  const asked = useRef(0)

  function change(changes: Partial<typeof rollState>): void {
    Object.assign(rollState, changes)
    setRoll({ ...rollState })
  }

  /** Returns false if the page couldn't be loaded. */
  async function load(fresh: boolean): Promise<boolean> {
    const question = ++asked.current
    const { kind, album, next, items } = rollState
    setLoading(true)
    const page = await listMediaRollPage(fresh ? 0 : next, PAGE, kind, album?.id)
    if (question !== asked.current) return true
    setLoading(false)
    if (!page) {
      if (fresh) {
        change({ items: null, more: false })
        setAccess(await mediaRollAccess())
      }
      return false
    }
    if (page.access && page.access !== access?.access) setAccess({ access: page.access, blocked: false })
    change({ items: fresh ? page.items : [...(items ?? []), ...page.items], more: page.more, next: page.next })
    return true
  }

  /** Starts over with another album or kind. */
  function show(changes: { kind?: RollKind; album?: RollAlbum | null } = {}): void {
    change({ ...changes, items: undefined, more: false, next: 0, scrollTop: 0 })
    void load(true)
  }

  const look = useEffectEvent(async () => {
    const now = await mediaRollAccess()
    if (now && access && now.access !== access.access) show()
    setAccess(now)
  })
  const begin = useEffectEvent(() => {
    if (rollState.items === undefined) void load(true)
  })
  useEffect(() => {
    begin()
    void look()
    return whenReturned(() => look())
  }, [])

  const { kind } = roll
  const readable = !!access && access.access !== 'none'
  useEffect(() => {
    if (!readable) return
    let left = false
    void listMediaRollAlbums(kind).then((found) => left || setAlbums(found))
    return () => {
      left = true
    }
  }, [readable, kind])

  async function ask(): Promise<void> {
    if (access?.blocked) return void openAppSettings()
    const answer = await requestMediaRollAccess()
    if (!answer) return
    setAccess(answer)
    if (answer.access !== 'none') show()
  }

  return { ...roll, access, albums, loading, more: roll.more, next: () => load(false), show, ask }
}
