import { nativePlugin } from '#/core/device/nativeShell'
import { onPluginEvent, type PluginEvents } from '#/core/device/pluginEvents'

/** The card of a voice note on the lock screen. */
interface VoiceSessionCard {
  title: string
  text: string
  artwork?: string
  /** Opened by a tap on it. */
  link: string
  durationMs: number
  positionMs: number
  playing: boolean
  rate: number
  hasNext: boolean
  labels: Record<'play' | 'pause' | 'next' | 'stop' | 'channel', string>
}

export interface VoiceSessionAction {
  action: 'play' | 'pause' | 'stop' | 'next' | 'seek'
  positionMs?: number
}

interface VoiceSessionPlugin extends PluginEvents {
  caps: () => Promise<{ passive?: boolean }>
  update: (card: VoiceSessionCard) => Promise<unknown>
  clear: () => Promise<unknown>
}

export interface VoiceSession {
  update: (card: VoiceSessionCard) => void
  clear: () => void
}

/** The controls on the phone's lock screen. Null if the shell has none that the app can control. */
export async function openVoiceSession(onAction: (action: VoiceSessionAction) => void): Promise<VoiceSession | null> {
  const plugin = nativePlugin<VoiceSessionPlugin>('VoiceSession')
  try {
    if ((await plugin?.caps())?.passive !== true) return null
  } catch {
    return null
  }
  onPluginEvent(plugin, 'action', onAction)
  const ignoreErrors = (call: () => Promise<unknown>) => void (async () => call())().catch(() => {})
  return {
    update: (card) => ignoreErrors(() => plugin!.update(card)),
    clear: () => ignoreErrors(() => plugin!.clear()),
  }
}
