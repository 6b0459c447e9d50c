import { expect, test } from 'vitest'
import { useSettingsStore } from '#/account/settingsStore'
import { setGameSound } from './useGameSound'

test.each([
  { app: 'muted', sound: false, on: true, channels: { ui: false, social: false, game: true } },
  { app: 'audible', sound: true, on: true, channels: { ui: true, social: false, game: true } },
  { app: 'audible', sound: true, on: false, channels: { ui: true, social: false, game: false } },
])('while the app is $app, setting the sound of games to $on keeps everything else as audible as before', ({ sound, on, channels }) => {
  useSettingsStore.setState({ sound, soundChannels: { ui: true, social: false, game: !on } })
  setGameSound(on)
  expect(useSettingsStore.getState()).toMatchObject({ sound: true, soundChannels: channels })
})

test('a muted app is as before after the sound of games was on for a while', () => {
  const muted = { sound: false, soundChannels: { ui: true, social: true, game: true } }
  useSettingsStore.setState(muted)
  setGameSound(true)
  setGameSound(false)
  expect(useSettingsStore.getState()).toMatchObject(muted)
})
