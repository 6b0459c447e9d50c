import { create } from 'zustand'
import { type SettingsOf, setting, settingsFrom } from '#/account/settingRow'
import { syncRows } from '#/account/settingsSync'
import { persisted } from '#/core/storage/persistedStore'
import { fields, nullable, string } from '#/lib/schema'
import { CHAT_PATTERNS, CHAT_SKINS } from './thread/chatSkins'

const VOICE_RATES = [1, 1.5, 2] as const
/** After the last rate, and after an unknown one, the first follows. */
export const nextVoiceRate = (rate: number): number => VOICE_RATES[(VOICE_RATES as readonly number[]).indexOf(rate) + 1] ?? 1

export const CHAT_SETTINGS = {
  /** The colours of all conversations that don't have their own. Null: the app's colours. */
  skin: setting<string | null>({ defaultValue: null, server: 'chat.skin', choices: [null, ...CHAT_SKINS.map(({ id }) => id)], search: [] }),
  /** The same for the backdrop. */
  pattern: setting<string | null>({ defaultValue: null, server: 'chat.pattern', choices: [null, ...CHAT_PATTERNS], search: [] }),
  enterSends: setting<boolean>({ defaultValue: false, server: 'chat.enterSends', search: [] }),
  /** Plays a conversation's next voice note when one ends. */
  autoPlayVoice: setting<boolean>({ defaultValue: true, server: 'chat.autoPlayVoice', search: [] }),
  voiceRate: setting<number>({ defaultValue: 1, server: 'chat.voiceRate', choices: VOICE_RATES, search: [] }),
  /** Works in both directions: without it, the user doesn't see the read receipts of others either. */
  readReceipts: setting<boolean>({ defaultValue: true, server: 'privacy.readReceipts', search: [] }),
}

type ChatSettings = SettingsOf<typeof CHAT_SETTINGS>

/** Settings for the look and behaviour of all conversations. */
export const useChatSettingsStore = create<ChatSettings & { set: (fields: Partial<ChatSettings>) => void }>()(
  persisted((set) => ({ ...settingsFrom(CHAT_SETTINGS, set), set: (fields) => set(fields) }), {
    name: 'kv.chat',
    scope: 'user',
    read: fields({ skin: nullable(string), pattern: nullable(string) }),
  }),
)

syncRows<ChatSettings>(
  { chat: 'settings/chat/skin', privacy: 'settings/privacy/readReceipts' },
  CHAT_SETTINGS,
  useChatSettingsStore,
  useChatSettingsStore.setState,
)
