import { useSettingsStore } from '#/account/settingsStore'
import { phoneKey } from '#/core/storage/persistedStore'
import { readText, writeText } from '#/core/storage/storedText'

/** Exists while the user wants clips without sound, also after a restart. */
const MUTED = phoneKey('kv.reels.muted')

/** Whether clips play with sound, since the last choice or interruption in this run of the app. */
let soundOn: boolean | undefined

/** The sound of games may be on in an otherwise muted app. */
const isAppAudible = ({ sound, soundChannels: { ui, social } } = useSettingsStore.getState()) => sound && (ui || social)

useSettingsStore.subscribe((now, before) => {
  if (isAppAudible(before) && !isAppAudible(now)) soundOn = undefined
})

/** Before the user's choice, the app's own sounds decide. */
export const isClipSoundOn = (): boolean => soundOn ?? (readText(MUTED) === null && isAppAudible())

/** For an interruption: clips stay silent until the user's next choice, or the next start of the app. */
export function muteClips(): void {
  soundOn = false
}

export function chooseClipSound(on: boolean): void {
  soundOn = on
  writeText(MUTED, on ? null : '1')
}
