/*
 * Renders a photo viewer together with an open sheet and clicks the button in the sheet. It runs
 * in a real browser with the app's theme, where a click reaches the button only if nothing lies
 * over it, so a viewer stacked above the sheet makes the test fail.
 */
import type { ReactNode } from 'react'
import { MemoryRouter } from 'react-router'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { MyPhotoViewer } from '#/account/photos/MyPhotoViewer'
import { useProfileStore } from '#/account/profileStore'
import { PhotoViewer } from '#/ui/kit/pictures/PhotoViewer'
import { Sheet } from '#/ui/kit/sheets/Sheet'

const PHOTO = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='
const from = new DOMRect(20, 20, 60, 60)
const nothing = () => {}

test.each<[string, ReactNode]>([
  ['the user’s own photos', <MyPhotoViewer key="own" from={from} onClose={nothing} onCard={nothing} onEdit={nothing} />],
  ['a photo in a conversation', <PhotoViewer key="sent" photo={{ src: PHOTO, w: 1, h: 1, from }} onClose={nothing} />],
])('sheets that open over every page also cover %s', async (_, viewer) => {
  // MyPhotoViewer gets no photo through its props, so its picture has to be in the store before it
  // renders. PhotoViewer gets its own as a prop.
  useProfileStore.setState({ photos: [PHOTO] })
  const go = vi.fn()
  await render(
    <MemoryRouter>
      <div>{viewer}</div>
      <Sheet open title="A match has begun" onClose={nothing}>
        <button type="button" onClick={go}>
          Go to the game
        </button>
      </Sheet>
    </MemoryRouter>,
  )
  await page.getByRole('button', { name: 'Go to the game' }).click()
  expect(go).toHaveBeenCalledOnce()
})
