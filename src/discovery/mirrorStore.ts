import { create } from 'zustand'
import { anyReply, apiRequest } from '#/core/net/apiClient'
import { serverDayKey } from '#/core/net/serverDay'
import { useNow } from '#/core/net/useNow'
import { persisted } from '#/lib/persistedStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { number, orNull, record, shaped, text } from '#/lib/shapes'
import { DAY } from '#/lib/time'

interface MirrorGift {
  minutes: number
  endsAt: number
}

interface MirrorState {
  /** The last day on which the user's own card was dealt. */
  day: string | null
  /** The free boost that came with it. */
  gift: MirrorGift | null
  dealt: () => Promise<void>
}

export const useMirrorStore = create<MirrorState>()(
  persisted(
    (set, get) => ({
      day: null,
      gift: null,
      dealt: async () => {
        const today = serverDayKey()
        if (get().day === today) return
        set({ day: today })
        try {
          const { gift } = fieldsOf(await apiRequest('/me/boost/mirror', { method: 'POST', once: 'ever', isAnswer: anyReply }))
          const [minutes, endsAt] = [numberOf(fieldsOf(gift).minutes), numberOf(fieldsOf(gift).ends_at)]
          set({ gift: minutes && endsAt ? { minutes, endsAt } : null })
        } catch {
          // no gift today
        }
      },
    }),
    { name: 'kv.mirror', whose: 'account', read: shaped({ day: orNull(text), gift: orNull(record({ minutes: number, endsAt: number })) }) },
  ),
)

/** The current free boost, or null once it has expired. */
export function useMirrorGift(): MirrorGift | null {
  const gift = useMirrorStore((mirror) => mirror.gift)
  const now = useNow(DAY, gift?.endsAt ?? null)
  return gift && gift.endsAt > now ? gift : null
}
