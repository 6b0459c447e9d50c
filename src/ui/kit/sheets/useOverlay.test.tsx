import { useRef } from 'react'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { closeDialogs } from './trapFocus'
import { useOverlay } from './useOverlay'

function Camera({ onClose }: { onClose: () => void }) {
  const layer = useRef<HTMLDivElement>(null)
  useOverlay(layer, onClose)
  return <div ref={layer} role="dialog" tabIndex={-1} />
}

test('closes when a notice opens another page', async () => {
  const close = vi.fn()
  await render(<Camera onClose={close} />)
  closeDialogs()
  expect(close).toHaveBeenCalledOnce()
})
