import { useSettingsStore } from '#/account/settingsStore'

/** Switches the sound of all games. If the app is muted, everything else stays silent. Without any sound left, it is muted. */
export function setGameSound(on: boolean): void {
  const { sound, soundChannels, setSound, setSoundChannels } = useSettingsStore.getState()
  const { ui, social } = sound ? soundChannels : { ui: false, social: false }
  const isAudible = on || ui || social
  // After muting, it's unknown which sounds were on before, so all return together.
  setSoundChannels(isAudible ? { ui, social, game: on } : { ui: true, social: true, game: true })
  setSound(isAudible)
}

/** Whether games are audible, and `setGameSound`. */
export const useGameSound = (): [isOn: boolean, setOn: typeof setGameSound] => [
  useSettingsStore(({ sound, soundChannels }) => sound && soundChannels.game),
  setGameSound,
]
