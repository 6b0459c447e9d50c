import { beforeEach, expect, test, vi } from 'vitest'
import { giveLocalStorage } from '../../../dev/localStorage'

const entries = giveLocalStorage()
beforeEach(() => entries.clear())

/** Starts the app, perhaps again. */
async function start() {
  vi.resetModules()
  const { useSettingsStore } = await import('#/account/settingsStore')
  return { ...(await import('./clipSound')), settings: useSettingsStore.getState }
}

test('clips that the user has muted are still silent after a restart, but not those that an interruption has muted', async () => {
  const first = await start()
  expect(first.isClipSoundOn()).toBe(true)
  first.chooseClipSound(false)
  const second = await start()
  expect(second.isClipSoundOn()).toBe(false)
  second.chooseClipSound(true)
  second.muteClips()
  expect(second.isClipSoundOn()).toBe(false)
  expect((await start()).isClipSoundOn()).toBe(true)
})

test('in a muted app, clips are silent too: after one was unmuted, and while only games are audible', async () => {
  const { chooseClipSound, isClipSoundOn, settings } = await start()
  chooseClipSound(true)
  settings().setSound(false)
  expect(isClipSoundOn()).toBe(false)
  const { setGameSound } = await import('#/games/platform/useGameSound')
  setGameSound(true)
  expect(isClipSoundOn()).toBe(false)
  chooseClipSound(true)
  expect(isClipSoundOn()).toBe(true)
})
