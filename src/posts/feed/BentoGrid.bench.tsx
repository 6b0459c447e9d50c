import { bench, describe, expect, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import type { Post } from '../post'
import { demoPostById } from '../samplePosts'
import { BentoGrid } from './BentoGrid'

const STEP_PX = 360
const posts = Array.from({ length: 500 }, (_, k): Post => ({ ...demoPostById((k % 11) + 1)!, id: k + 1 }))
const scroller = () => document.querySelector<HTMLElement>('.bench-scroller')
const topmost = () => document.querySelector('.bento-tile')!

async function renderGrid() {
  await render(
    <div className="bench-scroller" style={{ width: 390, height: 844, overflowY: 'auto' }}>
      <BentoGrid posts={posts} onOpen={() => {}} />
    </div>,
  )
  await vi.waitFor(() => expect(scroller()!.scrollHeight).toBeGreaterThan(20_000))
}

describe('a feed of 500 posts', () => {
  // Everything that scrolling by three rows costs. A fast thumb takes ten frames for them, which is 167 ms.
  bench(
    'scroll by three rows',
    async () => {
      const element = scroller()!
      const before = topmost()
      const isAtEnd = element.scrollTop + STEP_PX > element.scrollHeight - 2 * element.clientHeight
      element.scrollTop = isAtEnd ? 3000 : element.scrollTop + STEP_PX
      for (let frame = 0; frame < 20 && topmost() === before; frame++) await new Promise(requestAnimationFrame)
    },
    { setup: async () => void (scroller() ?? (await renderGrid())) },
  )
})
