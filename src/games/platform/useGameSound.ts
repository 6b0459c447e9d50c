import { useSettingsStore } from '#/account/settingsStore'

/** Switches the sound of all games. If the app is muted, everything else stays silent. */
export function setGameSound(on: boolean): void {
  const { sound, soundChannels, setSound, setSoundChannels } = useSettingsStore.getState()
  const isMuted = on && !sound
  setSoundChannels({ ...soundChannels, ...(isMuted && { ui: false, social: false }), game: on })
  if (isMuted) setSound(true)
}

/** Whether games are audible, and `setGameSound`. */
export const useGameSound = (): [isOn: boolean, setOn: typeof setGameSound] => [
  useSettingsStore(({ sound, soundChannels }) => sound && soundChannels.game),
  setGameSound,
]
