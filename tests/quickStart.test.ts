/*
 * Takes a new guest through the steps of their profile, once in Persian with a network and once in
 * English with larger letters and no network. The same taps serve both runs, because the texts
 * come from WORDS. At the end, the answers must have reached the server, and a reload must not
 * show the steps again.
 */
import { expect, test } from 'vitest'
import { openApp } from './app'
import { allCanBePressed } from './covered'

/**
 * Both languages need the same keys, and their interests must stand in the same order, since one
 * list of ids is expected for both.
 */
const WORDS = {
  fa: {
    steps: 'پیشرفت ساخت پروفایل',
    guest: 'ورود سریع به‌عنوان مهمان',
    woman: 'زن',
    avatar: 'چهرهٔ آماده',
    interests: ['کتاب', 'غذا', 'سفر'],
    city: /انتخاب شهر/,
    tehran: 'تهران',
  },
  en: {
    steps: 'Your profile so far',
    guest: 'Quick start as a guest',
    woman: 'Woman',
    avatar: 'Avatar',
    interests: ['Books', 'Food', 'Travel'],
    city: /Choose a city/,
    tehran: 'Tehran',
  },
}

test.each([
  ['fa', 'with a network', 1],
  ['en', 'without a network until the end', 1.3],
] as const)('a new guest completes their profile on a small phone (%s, %s, letters × %d)', async (lang, network, letters) => {
  const words = WORDS[lang]
  const { page, context, standIn, errors } = await openApp({ lang, letters, size: { width: 360, height: 568 } })
  const guest = page.getByRole('button', { name: words.guest })
  await guest.waitFor()
  // The code of the steps must be loaded before the connection is cut.
  await page.waitForLoadState('networkidle')
  await guest.tap()
  const steps = page.getByRole('region', { name: words.steps })
  await steps.getByRole('textbox').first().waitFor()
  // This cuts the connection in the second case only; in the first it passes false.
  await context.setOffline(network !== 'with a network')

  const next = async () => {
    // The label is read anew in each step, so the check fits whatever the button says there.
    await allCanBePressed(page, (await steps.locator('footer button').first().textContent())!)
    await steps.locator('footer button').first().tap()
  }
  await steps.getByRole('textbox').first().fill('Niloufar')
  await next()
  await steps.getByRole('listbox').first().getByRole('option').nth(1).tap()
  await steps.getByRole('button', { name: words.woman, exact: true }).tap()
  await next()
  await steps.getByRole('button', { name: words.avatar }).first().tap()
  await next()
  for (const name of words.interests) await steps.getByRole('button', { name, exact: true }).tap()
  await next()
  await steps.getByRole('button', { name: words.city }).tap()
  await page.getByRole('dialog').getByRole('button', { name: words.tehran, exact: true }).tap()
  await next()
  await steps.waitFor({ state: 'detached' })

  // In the run without a network, the server can receive the answers only from here on.
  await context.setOffline(false)
  // Gives undefined until the server knows the name, so the poll below tries again.
  const person = () => standIn.world.findUser(({ name }) => name === 'Niloufar')
  await expect
    .poll(() => person()?.me)
    .toMatchObject({
      gender: 'w',
      interests: ['books', 'food', 'travel'],
      place: { mode: 'manual', city_id: 1 },
      consents: { terms: '1.0', privacy: '1.0' },
    })
  await page.reload()
  await page.getByRole('navigation').waitFor()
  // count doesn't wait, so the navigation has to be there first.
  expect(await steps.count()).toBe(0)
  expect(errors).toEqual([])
})
