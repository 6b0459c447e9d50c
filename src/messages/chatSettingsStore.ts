import { create } from 'zustand'
import { shareSettings } from '#/account/settingsSync'
import { kept } from '#/lib/keptStore'

interface ChatSettings {
  /** The colours and the backdrop of every conversation without its own. Null: the app's. */
  skin: string | null
  pattern: string | null
  enterSends: boolean
  /** When a voice note ends, the next one of its conversation begins. */
  autoPlayVoice: boolean
  voiceRate: number
  /** Whether others see what was read, and the person what others have read. */
  readReceipts: boolean
}

interface ChatSettingsState extends ChatSettings {
  set: (fields: Partial<ChatSettings>) => void
}

/** How all conversations look and behave. */
export const useChatSettingsStore = create<ChatSettingsState>()(
  kept(
    (set) => ({
      skin: null,
      pattern: null,
      enterSends: false,
      autoPlayVoice: true,
      voiceRate: 1,
      readReceipts: true,
      set: (fields) => set(fields),
    }),
    { name: 'kv.chat' },
  ),
)

export const VOICE_RATES = [1, 1.5, 2] as const
/** Any other rate leads back to the first. */
export const nextVoiceRate = (rate: number): number => VOICE_RATES[(VOICE_RATES as readonly number[]).indexOf(rate) + 1] ?? 1

type Shared = Partial<Record<keyof ChatSettings, unknown>>
const name = (value: unknown) => (typeof value === 'string' && value ? value : null)

/** What the server sends may be odd: a field that doesn't fit is left as it is. */
function take(fields: Shared): void {
  const next: Partial<ChatSettings> = {}
  if ('skin' in fields) next.skin = name(fields.skin)
  if ('pattern' in fields) next.pattern = name(fields.pattern)
  for (const one of ['enterSends', 'autoPlayVoice', 'readReceipts'] as const) if (typeof fields[one] === 'boolean') next[one] = fields[one]
  if (VOICE_RATES.some((rate) => rate === fields.voiceRate)) next.voiceRate = fields.voiceRate as number
  useChatSettingsStore.getState().set(next)
}

shareSettings({
  group: 'chat',
  read: () => {
    const { skin, pattern, enterSends, autoPlayVoice, voiceRate } = useChatSettingsStore.getState()
    return { skin, pattern, enterSends, autoPlayVoice, voiceRate }
  },
  apply: take,
  subscribe: useChatSettingsStore.subscribe,
})
shareSettings({
  group: 'privacy',
  read: () => ({ readReceipts: useChatSettingsStore.getState().readReceipts }),
  apply: take,
  subscribe: useChatSettingsStore.subscribe,
})
