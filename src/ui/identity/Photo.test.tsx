import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { Photo } from './Photo'

const picture = (color: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9" fill="${color}"/></svg>`)}`
const stateIn = (container: Element) => container.querySelector<HTMLElement>('[data-state]')!.dataset.state

test('whether an address could be loaded is remembered for its next use', async () => {
  const [good, bad] = [picture('red'), 'data:image/png,broken']
  const first = await render(<Photo src={good} />)
  const second = await render(<Photo src={bad} fallback={good} />)
  await expect.poll(() => [first, second].map(({ container }) => stateIn(container))).toEqual(['loaded', 'failed'])

  const states: (string | undefined)[] = []
  const watch = (element: HTMLElement | null) => void (element && states.push(stateIn(element)))
  const again = await render(
    <>
      <div ref={watch}>
        <Photo src={good} />
      </div>
      <div ref={watch}>
        <Photo src={bad} fallback={good} />
      </div>
    </>,
  )
  expect(states).toEqual(['loaded', 'failed'])
  expect(again.container.querySelector(`img[src="${good}"]:not(.photo-image)`)).toBeTruthy()
})

test('a new address is loaded regardless of the previous one', async () => {
  const { container, rerender } = await render(<Photo src={null} />)
  expect(stateIn(container)).toBe('failed')
  expect(container.querySelector('img')).toBeNull()
  await rerender(<Photo src={picture('blue')} />)
  await expect.poll(() => stateIn(container)).toBe('loaded')
})

test('if the fallback fails too, the empty avatar shows', async () => {
  const { container } = await render(
    <>
      <Photo src="data:image/png,1" fallback="data:image/png,1" />
      <Photo src="data:image/png,1" fallback="data:image/png,2" />
    </>,
  )
  await expect.poll(() => container.querySelectorAll('.empty-face').length).toBe(2)
})

test('a shown picture stays when its address is signed anew, and a missing one is loaded from the newest address', async () => {
  const image = () => document.querySelector<HTMLImageElement>('.photo-image')!
  const { container, rerender } = await render(<Photo src="/people/w01.webp?signature=1" />)
  await expect.poll(() => stateIn(container)).toBe('loaded')
  await rerender(<Photo src="/people/w01.webp?signature=2" />)
  expect([stateIn(container), image().src]).toEqual(['loaded', expect.stringContaining('signature=1')])

  await rerender(<Photo src="data:image/webp,expired?signature=1" />)
  await expect.poll(() => stateIn(container)).toBe('failed')
  await rerender(<Photo src="data:image/webp,expired?signature=2" />)
  expect(image().src).toContain('signature=2')
})
