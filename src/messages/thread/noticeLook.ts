import { useEffect, useState } from 'react'
import type { Tone } from '#/ui/kit/tones'

const NOTICE_TONES: Record<string, Tone> = { gold: 'gold', gift: 'brand', system: 'brand', warn: 'danger' }

/** The colours of a notice card. The server may know tones that came after this version. */
export const noticeTone = (tone = 'system'): Tone => (Object.hasOwn(NOTICE_TONES, tone) ? NOTICE_TONES[tone]! : 'brand')

/** The named paints of a notice's animation. */
export const NOTICE_LOTTIE_COLORS = { panel: '--kv-surface-2', pale: '--kv-surface-3', line: '--kv-border' } as const

const loads = new Map<string, Promise<object>>()

/** An animation's data, fetched once. A load that failed may be tried again. */
export function loadNoticeLottie(address: string): Promise<object> {
  const known = loads.get(address)
  if (known) return known
  const load = fetch(address, { credentials: 'omit' }).then((reply) => {
    if (!reply.ok) throw new Error(`notice animation: ${reply.status}`)
    return reply.json() as Promise<object>
  })
  loads.set(address, load)
  load.catch(() => loads.delete(address))
  return load
}

export function useNoticeLottie(address: string | null | undefined): object | null {
  const [loaded, setLoaded] = useState<{ address: string; data: object } | null>(null)
  useEffect(() => {
    if (!address) return
    let wanted = true
    loadNoticeLottie(address).then(
      (data) => wanted && setLoaded({ address, data }),
      () => {},
    )
    return () => {
      wanted = false
    }
  }, [address])
  return loaded && loaded.address === address ? loaded.data : null
}
