import { createRef } from 'react'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { type CameraHandle, CameraView } from './CameraView'

// The shell is there before any of the app's modules.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../../dev/shell/installShell')
  const { phonePlugins } = await import('../../../dev/shell/plugins')
  const answer = { camera: 'prompt' }
  return installShell(phonePlugins({ Camera: { checkPermissions: { answer }, requestPermissions: { answer: { camera: 'granted' } } } }))
})

test('after a refusal, the app requests the camera again only after a tap, or when the phone has granted it', async () => {
  setLocale('en')
  const cameraRequests = vi
    .spyOn(navigator.mediaDevices, 'getUserMedia')
    .mockImplementation(async () => Promise.reject(new DOMException('', 'NotAllowedError')))
  const renderCamera = () => render(<CameraView ref={createRef<CameraHandle>()} onPhase={() => {}} covered={false} />)
  const checks = () => shell.calls.filter(({ method }) => method === 'checkPermissions').length
  /** The user returns to the app, which checks the permission before it opens the camera. */
  const returnToApp = async () => {
    const before = checks()
    document.dispatchEvent(new Event('visibilitychange'))
    await expect.poll(checks).toBeGreaterThan(before)
  }
  const { unmount } = await renderCamera()
  const allow = page.getByRole('button', { name: 'Allow' })
  await expect.element(allow).toBeVisible()
  await returnToApp()
  await unmount()
  await renderCamera()
  await expect.element(allow).toBeVisible()
  expect(cameraRequests).toHaveBeenCalledTimes(1)

  await allow.click()
  await expect.poll(() => cameraRequests.mock.calls.length).toBe(2)

  shell.reply('Camera', 'checkPermissions', { answer: { camera: 'granted' } })
  await returnToApp()
  await expect.poll(() => cameraRequests.mock.calls.length).toBe(3)
})
