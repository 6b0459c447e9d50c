/*
 * Renders pictures in a browser and checks when they are requested again: after a failure once the
 * connection returns, but not when only the signature of a loaded picture's address changes. The
 * first test signs in, uploads its own pictures and makes the server fail before it renders them.
 */
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { apiRequest } from '#/core/net/request/apiClient'
import { ToyArt } from '#/rewards/ToyArt'
import { Photo } from '#/ui/identity/Photo'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { BlurImage } from './BlurImage'

const { signIn, script } = claimStandIn()

async function uploadPicture(): Promise<string> {
  // The width of 8 px is how `drawn` recognises a loaded picture; one that failed has a natural
  // width of 0.
  const canvas = new OffscreenCanvas(8, 8)
  canvas.getContext('2d')!.fillRect(0, 0, 8, 8)
  const form = new FormData()
  form.append('file', await canvas.convertToBlob(), 'photo.png')
  const reply = (await apiRequest('/me/photos', { method: 'POST', body: form, fireAndForget: true })) as { photo: { url: string } }
  return reply.photo.url
}

test('pictures that couldn’t be loaded appear when the connection returns', async () => {
  await signIn()
  const draw = [
    (src: string) => <Photo src={src} />,
    (src: string) => <BlurImage src={src} />,
    (src: string) => <ToyArt src={src} size={8} eager fallback={<i />} />,
  ]
  const addresses = [await uploadPicture(), await uploadPicture(), await uploadPicture()]
  // One failure for each picture, so that the second request can succeed.
  await script('trouble', { on: 'GET /files/:id', status: 503, times: addresses.length })
  const { container } = await render(addresses.map((src, k) => <div key={src}>{draw[k]!(src)}</div>))
  const drawn = () => [...container.querySelectorAll('img')].filter((image) => image.naturalWidth === 8).length
  // All three must have failed before the event is sent, because only a picture known to be
  // missing is retried.
  await vi.waitFor(() => expect(container.querySelectorAll('i, [data-state="failed"]')).toHaveLength(3))
  expect(drawn()).toBe(0)
  dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(drawn()).toBe(3))
})

test('a picture in several sizes isn’t loaded again when its addresses are signed anew', async () => {
  const draw = (signature: string) => {
    const address = `/people/w01.webp?signature=${signature}`
    return <BlurImage src={address} srcSet={`${address} 400w`} sizes="100vw" />
  }
  const { container, rerender } = await render(draw('1'))
  await vi.waitFor(() => expect(container.querySelector('[data-state="loaded"]')).not.toBeNull())
  await rerender(draw('2'))
  // The old signature shows that the address stayed, so the browser had no new file to request.
  expect(container.querySelector('img')!.srcset).toContain('signature=1')
})
