import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import type { ChatMessage } from '#/messages/records'
import { PhotoCard } from './PhotoCard'
import { ThreadContext, type ThreadTools } from './threadTools'
import '#/ui/theme.css'

const MESSAGE = { id: 'm1', text: '' } as ChatMessage
const drawn = (color: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9" fill="${color}"/></svg>`)}`

test('a sent photo keeps its picture until the one of the server has loaded', async () => {
  setLocale('en')
  const card = (src: string) => (
    <ThreadContext value={{ id: 7 } as ThreadTools}>
      <PhotoCard message={MESSAGE} photo={{ src, w: 9, h: 9 }} />
    </ThreadContext>
  )
  const image = page.getByRole('img')
  const [own, missing, sent] = [drawn('red'), '/no-such-photo.webp', drawn('blue')]
  const { rerender } = await render(card(own))
  await expect.element(image).toHaveAttribute('src', own)
  await rerender(card(missing))
  await expect.element(image).toHaveAttribute('src', own)
  await rerender(card(sent))
  await expect.element(image).toHaveAttribute('src', sent)
})

test('a photo isn’t loaded again at the next visit when the server signs its address anew, unless the earlier address has expired', async () => {
  setLocale('en')
  const image = page.getByRole('img')
  const file = new URL('./doodle.svg', import.meta.url).href.split('?')[0]!
  const openWith = (signature: string) =>
    render(
      <ThreadContext value={{ id: 7 } as ThreadTools}>
        <PhotoCard message={MESSAGE} photo={{ src: `${file}?no-inline&signature=${signature}`, w: 9, h: 9 }} />
      </ThreadContext>,
    )
  const shown = () => image.element().getAttribute('src')?.split('=')[1]
  const isLoaded = () => (image.element() as HTMLImageElement).naturalWidth > 0
  const first = await openWith('a')
  await expect.poll(isLoaded).toBe(true)
  await first.unmount()
  await openWith('b')
  expect(shown()).toBe('a')
  image.element().dispatchEvent(new Event('error'))
  await expect.poll(shown).toBe('b')
})

test('an address below a photo can be opened', async () => {
  setLocale('en')
  const openPiece = vi.fn()
  const message = { ...MESSAGE, text: 'We meet here: kivora.ir/p/5' }
  await render(
    <ThreadContext value={{ id: 7, openPiece } as Partial<ThreadTools> as ThreadTools}>
      <PhotoCard message={message} photo={{ src: drawn('red'), w: 9, h: 9 }} />
    </ThreadContext>,
  )
  await page.getByRole('link').click()
  expect(openPiece).toHaveBeenCalledExactlyOnceWith('link', 'kivora.ir/p/5')
})
