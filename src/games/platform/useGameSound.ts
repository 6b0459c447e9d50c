import { useSettingsStore } from '#/account/settingsStore'

/** Whether games are audible, and a function that switches this. Switching them on also unmutes the app. */
export function useGameSound(): [isOn: boolean, setOn: (on: boolean) => void] {
  const { sound, soundChannels, setSound, setSoundChannel } = useSettingsStore()
  return [
    sound && soundChannels.game,
    (on) => {
      setSoundChannel('game', on)
      if (on) setSound(true)
    },
  ]
}
