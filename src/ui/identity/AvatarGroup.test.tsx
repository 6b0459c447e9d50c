import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { AvatarGroup } from './AvatarGroup'

test('shows the first avatars and the number of the others, up to 99', async () => {
  setLocale('en')
  const onClick = vi.fn()
  const { container } = await render(<AvatarGroup items={Array(5).fill({})} total={250} onClick={onClick} />)
  expect(container.querySelectorAll('.empty-face')).toHaveLength(3)
  const group = page.getByRole('button', { name: '250 people' })
  expect(group.element().textContent).toBe('+99')
  await group.click()
  expect(onClick).toHaveBeenCalledOnce()
})
