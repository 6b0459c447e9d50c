import { create } from 'zustand'
import { serverDayKey } from '#/core/clock/serverDay'
import { useNow } from '#/core/clock/useNow'
import { apiRequest } from '#/core/net/request/apiClient'
import { isRefusal } from '#/core/net/request/apiErrors'
import { persisted } from '#/core/storage/persistedStore'
import { fieldsOf, numberOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { fields, nullable, number, object, string } from '#/lib/schema'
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
          const { gift } = fieldsOf(await apiRequest('/me/boost/mirror', { method: 'POST', changes: ['wallet'] }))
          const [minutes, endsAt] = [numberOf(fieldsOf(gift).minutes), numberOf(fieldsOf(gift).ends_at)]
          set({ gift: minutes && endsAt ? { minutes, endsAt } : null })
        } catch (error) {
          rethrowBug(error)
          // The gift may not have been given, so the card comes again after the next start.
          if (!isRefusal(error)) set({ day: null })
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
