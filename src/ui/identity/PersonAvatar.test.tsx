import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { PersonAvatar } from './PersonAvatar'
import { PersonName } from './PersonName'
import '#/ui/theme.css'

const sara = { name: 'Sara', gold: true, online: true, seal: 'admin', style: { aura: 'aura.nova' } } as const

test('the avatar of an online gold member with an aura shows all of this around an exact circle', async () => {
  setLocale('en')
  const { container } = await render(<PersonAvatar person={sara} size={88} presence seal named />)
  for (const sign of ['Gold', 'Online', 'Kivora team', 'Sara']) await expect.element(page.getByRole('img', { name: sign })).toBeVisible()
  const circle = container.querySelector('.photo')!.getBoundingClientRect()
  expect([circle.width, circle.height]).toEqual([88, 88])
  expect(page.getByRole('img', { name: 'Gold' }).element().getBoundingClientRect().top).toBeLessThan(circle.top)
  expect(container.querySelector('.kv-aura')).not.toBeNull()
})

test('somebody who is offline, or hides being online, has no dot', async () => {
  await render(<PersonAvatar person={{ name: 'Sara', online: false }} presence named />)
  expect(page.getByRole('img').elements()).toHaveLength(1)
})

test.for([
  { name: 'Niloufar Sepehri of Isfahan and Shiraz', dir: 'ltr' },
  { name: 'نیلوفر سپهری از اصفهان و شیراز', dir: 'rtl' },
])('a long name is truncated at its own end, and the verification badge stays visible: $dir', async ({ name, dir }) => {
  await render(
    <div style={{ width: 140 }} dir="rtl">
      <PersonName person={{ name, photoVerified: true }} />
    </div>,
  )
  const text = page.getByText(name).element()
  expect(getComputedStyle(text).direction).toBe(dir)
  expect(text.scrollWidth).toBeGreaterThan(text.clientWidth)
  const seal = page.getByRole('img').element().getBoundingClientRect()
  const room = text.parentElement!.parentElement!.getBoundingClientRect()
  expect(seal.width).toBeGreaterThan(10)
  expect(seal.left).toBeGreaterThanOrEqual(room.left)
})
