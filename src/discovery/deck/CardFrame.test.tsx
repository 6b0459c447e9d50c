import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { Avatar } from '#/ui/identity/Avatar'
import { Photo } from '#/ui/identity/Photo'
import { CardFrame } from './CardFrame'
import '#/ui/theme.css'
import './deck.css'

/** Which part of the picture's height is cut off at the top. */
function topCut(image: HTMLImageElement): number {
  const { clientWidth, clientHeight, naturalWidth, naturalHeight } = image
  const height = naturalHeight * Math.max(clientWidth / naturalWidth, clientHeight / naturalHeight)
  const fromTop = Number.parseFloat(getComputedStyle(image).objectPosition.split(' ')[1]!) / 100
  return ((height - clientHeight) * fromTop) / height
}

const photo = Object.assign(document.createElement('canvas'), { width: 90, height: 160 }).toDataURL()
const onCard = (
  <div className="relative aspect-4/5 w-80">
    <CardFrame>
      <Photo src={photo} eager />
    </CardFrame>
  </div>
)

test.each([
  ['a card', onCard],
  ['a round picture', <Avatar key="avatar" src={photo} size="xl" eager />],
])('%s shows the head of somebody who stands', async (_, picture) => {
  const { container } = await render(picture)
  const image = container.querySelector<HTMLImageElement>('.photo-image')!
  await expect.poll(() => image.naturalHeight).toBe(160)
  // The head begins about a tenth below the edge.
  expect(topCut(image)).toBeLessThan(0.1)
})
