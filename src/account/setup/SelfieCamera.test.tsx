import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { syncProfilePhotos } from '#/account/profilePhotos'
import { setLocale } from '#/core/i18n/locale'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { useProfileStore } from '../profileStore'
import { SelfieCamera } from './SelfieCamera'
import '#/ui/theme.css'

vi.mock('#/safety/screening/screenMedia', () => ({ screenPhoto: async () => ({ level: 'clean', score: 0 }) }))

const { signIn, script } = claimStandIn()
const button = (name: string) => page.getByRole('button', { name })
const canvas = Object.assign(document.createElement('canvas'), { width: 1280, height: 720 })
const paint = () => {
  const context = canvas.getContext('2d')!
  context.fillStyle = `hsl(${Math.random() * 360} 80% 50%)`
  context.fillRect(0, 0, 1280, 720)
}
let painting: ReturnType<typeof setInterval>

beforeEach(async () => {
  setLocale('en')
  await signIn()
  useProfileStore.getState().reset()
  painting = setInterval(paint, 50)
})
afterEach(() => {
  clearInterval(painting)
  vi.restoreAllMocks()
})

test.each([
  ['NotAllowedError', 'Kivora may not use the camera'],
  ['NotReadableError', 'The camera didn’t open'],
])('a camera that answers %s', async (name, message) => {
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(new DOMException('', name))
  await render(<SelfieCamera onClose={() => {}} />)
  await expect.element(page.getByRole('alert')).toHaveTextContent(message)
  await expect.element(button('Take the picture')).toBeDisabled()
})

test('three selfies are sent, also after a lost connection, and then the camera is switched off', async () => {
  const stream = canvas.captureStream(20)
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockResolvedValue(stream)
  useProfileStore.getState().setPhotoAt(0, canvas.toDataURL('image/jpeg', 0.1), false)
  await syncProfilePhotos()
  const onClose = vi.fn()
  await render(<SelfieCamera onClose={onClose} />)
  for (const pose of ['Look straight ahead', 'Smile', 'Turn your head a little']) {
    await expect.element(page.getByText(pose)).toBeVisible()
    await button('Take the picture').click()
  }
  const shot = page.getByRole('dialog').element().querySelector('img')!
  await shot.decode()
  expect([shot.naturalWidth, shot.naturalHeight]).toEqual([720, 405])
  await script('trouble', { on: 'POST /me/verification', drop: 'after', times: 99 })
  const calls = vi.spyOn(window, 'fetch')
  await button('Send').click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('your pictures stay here')
  await script('endTroubles')
  await button('Send').click()
  await vi.waitFor(() => expect(onClose).toHaveBeenCalledOnce())
  expect(useProfileStore.getState().verify.state).toBe('pending')
  // The response was lost, so the second request must have the same key.
  const sent = calls.mock.calls.filter(([url]) => String(url).endsWith('/me/verification'))
  expect([sent.length, new Set(sent.map(([, init]) => new Headers(init?.headers).get('Idempotency-Key'))).size]).toEqual([2, 1])
  expect(stream.getTracks().every(({ readyState }) => readyState === 'ended')).toBe(true)
})
