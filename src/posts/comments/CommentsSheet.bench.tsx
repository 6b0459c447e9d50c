import { bench, describe, expect, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { demoPostById } from '../samplePosts'
import { CommentsSheet } from './CommentsSheet'

claimStandIn()

const sample = demoPostById(1)!
const post = {
  ...sample,
  id: -7,
  top: Array.from({ length: 330 }, (_, k) => ({ ...sample.top[k % sample.top.length]!, username: `user${k}` })),
}
const noop = () => {}
const field = () => document.querySelector('textarea')

describe('330 comments', () => {
  // A frame has 16 ms, and a cheap phone is six times slower than this machine.
  bench(
    'type a letter among them',
    async () => {
      document.execCommand('insertText', false, 'a')
      // By then, everything caused by the key has rendered.
      await null
      if (field()!.value.length > 200) field()!.select()
    },
    {
      setup: async () => {
        if (field()) return
        await render(<CommentsSheet post={post} writes onClose={noop} onProfile={noop} onAuthor={noop} onGo={noop} />)
        await vi.waitFor(() => expect(document.activeElement).toBe(field()))
      },
    },
  )
})
