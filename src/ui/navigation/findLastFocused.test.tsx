import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { findLastFocused } from './findLastFocused'

test('in a page that was rendered anew, the position tells apart buttons with the same label', async () => {
  const posts = (drawn: number) => (
    <main data-page>
      {[1, 2, 3].map((post) => (
        <article key={`${drawn} ${post}`} aria-label={`post ${post}`}>
          <a href={`#${post}`}>{post}</a>
          <button type="button">Comments</button>
        </article>
      ))}
    </main>
  )
  const { container, rerender } = await render(posts(1))
  container.querySelectorAll('button')[1]!.focus()
  await rerender(posts(2))
  expect(findLastFocused()).toBe(container.querySelectorAll('button')[1])
})
