import { useEffect, useState } from 'react'
import { create } from 'zustand'
import { apiRequest } from '#/core/net/apiClient'
import { serverNow } from '#/core/net/serverClock'
import { dayKey } from '#/lib/dayKey'
import { kept } from '#/lib/keptStore'

interface MirrorGift {
  minutes: number
  endsAt: number
}

interface MirrorState {
  /** The last day on which the mirror card was dealt. */
  day: string | null
  /** The free boost that the deal brought. */
  gift: MirrorGift | null
  dealt: () => Promise<void>
}

export const useMirrorStore = create<MirrorState>()(
  kept(
    (set, get) => ({
      day: null,
      gift: null,
      dealt: async () => {
        const today = dayKey()
        if (get().day === today) return
        set({ day: today })
        try {
          const { gift } = (await apiRequest('/me/boost/mirror', { method: 'POST', once: true })) as {
            gift?: { minutes: number; ends_at: number } | null
          }
          set({ gift: gift ? { minutes: gift.minutes, endsAt: gift.ends_at } : null })
        } catch {
          // no gift today
        }
      },
    }),
    { name: 'kv.mirror' },
  ),
)

/** The running gift; nothing from the moment it ends. */
export function useMirrorGift(): MirrorGift | null {
  const gift = useMirrorStore((mirror) => mirror.gift)
  const [now, setNow] = useState(serverNow)
  const live = gift !== null && gift.endsAt > now
  useEffect(() => {
    if (!gift || !live) return
    const timer = setTimeout(() => setNow(serverNow()), gift.endsAt - serverNow() + 50)
    return () => clearTimeout(timer)
  }, [gift, live])
  return live ? gift : null
}
