import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { InboxMissionAnimation } from './InboxMissionAnimation'
import '#/ui/theme.css'

test('the way out of the spam folder is drawn', async () => {
  const { container } = await render(<InboxMissionAnimation />)
  const isDrawn = () => {
    const canvas = container.querySelector('canvas')
    const middle = canvas?.getContext('2d')?.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data
    return (middle?.[3] ?? 0) > 0
  }
  await expect.poll(isDrawn).toBe(true)
})
