import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { InboxMissionAnimation } from './InboxMissionAnimation'
import '#/ui/theme.css'

test('the animation about the spam folder renders', async () => {
  const { container } = await render(<InboxMissionAnimation />)
  const isDrawn = () => {
    const canvas = container.querySelector('canvas')
    const middle = canvas?.getContext('2d')?.getImageData(canvas.width / 2, canvas.height / 2, 1, 1).data
    return (middle?.[3] ?? 0) > 0
  }
  await expect.poll(isDrawn).toBe(true)
})
