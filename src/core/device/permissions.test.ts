import { beforeEach, expect, test, vi } from 'vitest'
import { startInBrowser, startOnPhone } from '../../../dev/shell/surroundings'

const stop = vi.fn()
const getUserMedia = vi.fn()
const refuseMedia = (name: string) => getUserMedia.mockRejectedValueOnce(Object.assign(new Error(), { name }))
const mediaDevices = { getUserMedia }

beforeEach(() => {
  vi.stubGlobal('window', globalThis)
  getUserMedia.mockReset().mockResolvedValue({ getTracks: () => [{ stop }] })
})

test('a browser’s second refusal of the microphone is final, and a grant resets the count', async () => {
  startInBrowser({ mediaDevices })
  const { requestPermission } = await import('./permissions')
  refuseMedia('NotAllowedError')
  expect(await requestPermission('microphone')).toBe('denied')
  refuseMedia('NotReadableError')
  expect(await requestPermission('microphone')).toBe('unavailable')
  refuseMedia('NotAllowedError')
  expect(await requestPermission('microphone')).toBe('blocked')
  expect(await requestPermission('microphone')).toBe('granted')
  expect(stop).toHaveBeenCalledOnce()
  refuseMedia('NotAllowedError')
  expect(await requestPermission('microphone')).toBe('denied')
})

test('refusals of the camera and the microphone are counted separately', async () => {
  startInBrowser({ mediaDevices })
  const { openCamera } = await import('./camera')
  const { mediaErrorToPermission, requestPermission } = await import('./permissions')
  const refuseCamera = () => {
    refuseMedia('NotAllowedError')
    return openCamera({}).catch((error) => mediaErrorToPermission(error, 'camera'))
  }
  refuseMedia('NotAllowedError')
  expect(await requestPermission('microphone')).toBe('denied')
  expect(await refuseCamera()).toBe('denied')
  expect(await refuseCamera()).toBe('blocked')
  await openCamera({})
  expect(await refuseCamera()).toBe('denied')
})

test('a phone’s refusal of the microphone is final; the web API asks only if the plugin doesn’t respond', async () => {
  const shell = startOnPhone({ MicPermission: { requestPermissions: { answer: { microphone: 'denied' } } } }, { mediaDevices })
  const { requestPermission } = await import('./permissions')
  expect(await requestPermission('microphone')).toBe('blocked')
  expect(getUserMedia).not.toHaveBeenCalled()
  shell.reply('MicPermission', 'requestPermissions', { error: 'no activity' })
  expect(await requestPermission('microphone')).toBe('granted')
  shell.remove('MicPermission')
  expect(await requestPermission('microphone')).toBe('granted')
  expect(getUserMedia).toHaveBeenCalledTimes(2)
})

test.each([
  [{ answer: { camera: 'prompt-with-rationale' } }, 'denied'],
  [{ answer: { photos: 'granted' } }, 'unknown'],
  [{ error: 'User cancelled' }, 'prompt'],
  [{ error: 'Permission Denied' }, 'blocked'],
  [{ error: 'no activity' }, 'unknown'],
])('the camera plugin’s result %j becomes %s', async (reply, state) => {
  startOnPhone({ Camera: { requestPermissions: reply } })
  const { requestPermission } = await import('./permissions')
  expect(await requestPermission('camera')).toBe(state)
})

test('checking never asks the user, and returns unknown if the state can’t be read', async () => {
  startOnPhone({ Camera: null }, { mediaDevices })
  const onPhone = await import('./permissions')
  expect(await onPhone.checkPermission('camera')).toBe('unknown')
  expect(await onPhone.checkPermission('location')).toBe('unknown')
  expect(await onPhone.checkPermission('microphone')).toBe('granted')

  startInBrowser({ permissions: { query: async ({ name }: { name: string }) => ({ state: name === 'camera' ? 'denied' : 'prompt' }) } })
  const inBrowser = await import('./permissions')
  expect(await inBrowser.checkPermission('camera')).toBe('blocked')
  expect(await inBrowser.checkPermission('photos')).toBe('granted')
  expect(await inBrowser.checkPermission('location')).toBe('prompt')
  startInBrowser()
  expect(await (await import('./permissions')).checkPermission('camera')).toBe('unknown')
  expect(getUserMedia).not.toHaveBeenCalled()
})

test.each([
  [null, 'granted'],
  [1, 'denied'],
  [2, 'unavailable'],
])('geolocation error %s makes the location permission %s', async (code, state) => {
  startOnPhone(
    {},
    {
      geolocation: {
        getCurrentPosition: (found: () => void, failed: (error: object) => void) =>
          code ? failed({ code, PERMISSION_DENIED: 1 }) : found(),
      },
    },
  )
  const { requestPermission } = await import('./permissions')
  expect(await requestPermission('location')).toBe(state)
})
