import { create } from 'zustand'
import { serverDayKey } from '#/core/clock/serverDay'
import { useNow } from '#/core/clock/useNow'
import { apiRequest } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { fields, nullable, number, object, string } from '#/lib/schema'
import { DAY } from '#/lib/time'

interface MirrorGift {
  minutes: number
  endsAt: number
}

interface MirrorState {
  /** The last day on which the user's own card was dealt. */
  day: string | null
  /** The free boost that the user has accepted there. */
  gift: MirrorGift | null
  dealt: () => void
  /** Starts the day's free boost, if the server has one. Without a response, it throws, and the card comes again after the next start. */
  acceptGift: () => Promise<void>
}

export const useMirrorStore = create<MirrorState>()(
  persisted(
    (set) => ({
      day: null,
      gift: null,
      dealt: () => set({ day: serverDayKey() }),
      acceptGift: async () => {
        try {
          const { gift } = fieldsOf(await apiRequest('/me/boost/mirror', { method: 'POST', changes: ['wallet'] }))
          const [minutes, endsAt] = [numberOf(fieldsOf(gift).minutes), numberOf(fieldsOf(gift).ends_at)]
          if (minutes && endsAt) set({ gift: { minutes, endsAt } })
        } catch (error) {
          if (isRefusal(error)) return
          set({ day: null })
          throw error
        }
      },
    }),
    {
      name: 'kv.mirror',
      scope: 'account',
      read: fields({ day: nullable(string), gift: nullable(object({ minutes: number, endsAt: number })) }),
    },
  ),
)

/** The current free boost, or null once it has expired. */
export function useMirrorGift(): MirrorGift | null {
  const gift = useMirrorStore((mirror) => mirror.gift)
  const now = useNow(DAY, gift?.endsAt ?? null)
  return gift && gift.endsAt > now ? gift : null
}
