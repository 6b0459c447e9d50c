import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import type { ChatMessage } from '#/messages/records'
import { PhotoCard } from './PhotoCard'
import { ThreadContext, type ThreadTools } from './threadTools'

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
