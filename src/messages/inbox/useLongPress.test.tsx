import { useState } from 'react'
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { touch } from '#/ui/kit/taps/finger.testing'
import { useLongPress } from '#/ui/kit/taps/useLongPress'

function Held() {
  const [open, setOpen] = useState(false)
  const { handlers } = useLongPress(() => setOpen(true))
  return (
    <>
      <p {...handlers}>Hold me</p>
      {open && (
        <button type="button" style={{ position: 'fixed', inset: 0 }} onClick={() => setOpen(false)}>
          Close
        </button>
      )}
    </>
  )
}

test('a menu opened by a long press stays open when the finger is lifted', async () => {
  await render(<Held />)
  const finger = await touch(page.getByText('Hold me').element())
  const cover = page.getByRole('button', { name: 'Close' })
  await expect.element(cover).toBeVisible()
  await finger.lift()
  // A click caused by the first touch would arrive before the second touch.
  const second = await touch(document.body)
  await second.lift()
  await expect.element(cover).not.toBeInTheDocument()
})
