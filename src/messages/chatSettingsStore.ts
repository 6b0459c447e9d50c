import { create } from 'zustand'
import type { SettingRows } from '#/account/settingRow'
import { syncRows } from '#/account/settingsSync'
import { kept } from '#/lib/keptStore'
import { orNull, shaped, text } from '#/lib/shapes'
import { CHAT_PATTERNS, CHAT_SKINS } from './thread/chatSkins'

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
    { name: 'kv.chat', read: shaped({ skin: orNull(text), pattern: orNull(text) }) },
  ),
)

const VOICE_RATES = [1, 1.5, 2] as const
/** Any other rate leads back to the first. */
export const nextVoiceRate = (rate: number): number => VOICE_RATES[(VOICE_RATES as readonly number[]).indexOf(rate) + 1] ?? 1

const CHAT_SETTINGS: SettingRows<ChatSettings> = {
  skin: { server: 'chat.skin', choices: [null, ...CHAT_SKINS.map(({ id }) => id)], search: [] },
  pattern: { server: 'chat.pattern', choices: [null, ...CHAT_PATTERNS], search: [] },
  enterSends: { server: 'chat.enterSends', search: [] },
  autoPlayVoice: { server: 'chat.autoPlayVoice', search: [] },
  voiceRate: { server: 'chat.voiceRate', choices: VOICE_RATES, search: [] },
  readReceipts: { server: 'privacy.readReceipts', search: [] },
}
syncRows(CHAT_SETTINGS, useChatSettingsStore, useChatSettingsStore.setState)
