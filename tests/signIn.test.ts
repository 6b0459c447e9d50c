/*
 * Takes users through the sign-in sheet: as guests, with a code, a password or a link, and on a
 * phone that remembers them. Errors, lost connections, an invite code and signing out belong to it
 * as well. Most tests check two sides, what the page shows or keeps in localStorage and what the
 * server has received or stored. Changes to the server's data go straight into standIn, without
 * passing through the app.
 */
import type { BrowserContext, Page } from 'playwright'
import { expect, test } from 'vitest'
import { giveGift } from '../dev/server/routes/gifts'
import { playedBefore } from '../dev/server/routes/ranking'
import { installShell } from '../dev/shell/installShell'
import { phonePlugins } from '../dev/shell/plugins'
import { asGuest, openApp, sheetsHaveGone } from './app'

/**
 * expectInside reads this variable, so a test must assign its app before calling it, and two of
 * these tests can't run at the same time.
 */
let app: Awaited<ReturnType<typeof openApp>>

/**
 * The server accepts this code for any address used here, so no test has to read an e-mail.
 */
const RIGHT = '123456'
const WRONG = '999999'
/**
 * Without the fallback, a missing entry would parse to null, and reading its state would throw.
 * With it, the result is undefined, which callers must expect before a session exists.
 */
const stored = (page: Page, key: string) => page.evaluate((name) => JSON.parse(localStorage.getItem(name) ?? '{}').state, key)
const sheetOf = (page: Page) => page.getByRole('dialog', { name: /Sign in to Kivora|ورود به کیورا/ })
/**
 * Checks that the sheet is closed and the server knows the user. `userId` is a function, because the account may have been created only by
 * the last tap.
 */
async function expectInside(page: Page, userId: () => number | undefined) {
  await sheetOf(page).waitFor({ state: 'detached' })
  // The session keeps the id as text. userId is called once, after the sheet has gone, and not at
  // each poll, so the account must exist by then.
  await expect.poll(() => stored(page, 'kv.session').then((session) => session.userId)).toBe(String(userId()))
  // A request for /me with this header shows that the app uses its token.
  await expect.poll(() => app.standIn.calls.some(({ path, headers }) => path === '/me' && headers.authorization)).toBe(true)
}

test('one tap signs a guest in, and they are still signed in at the next start', async () => {
  app = await openApp({ lang: 'fa' })
  const { page, standIn } = app
  // Escape must not close this sheet: the next line still needs a button on it.
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'ورود سریع به‌عنوان مهمان' }).tap()
  await sheetOf(page).waitFor({ state: 'detached' })
  await expectInside(page, () => standIn.world.findUser(({ guest }) => guest)?.id)
  await page.reload()
  // The first steps may already cover it.
  await page.getByRole('navigation', { includeHidden: true }).waitFor()
  expect(await sheetOf(page).count()).toBe(0)
  expect(app.errors).toEqual([])
})

test('a guest can enter without a network, and gets an account when it returns', async () => {
  app = await openApp()
  const { page, context, standIn } = app
  const guest = page.getByRole('button', { name: 'Quick start as a guest' })
  // The page must have loaded before the connection is cut.
  await guest.waitFor()
  await context.setOffline(true)
  await guest.tap()
  await sheetOf(page).waitFor({ state: 'detached' })
  // The sheet has closed, yet the server knows nobody: so far the guest exists only on the phone.
  expect(standIn.world.users.size).toBe(0)
  await context.setOffline(false)
  await expect.poll(async () => (await stored(page, 'kv.session')).userId).toBeTruthy()
  expect(standIn.world.findUser(({ guest }) => guest)).toBeDefined()
})

test('if a device can’t create more guest accounts, the app says so and signs nobody in', async () => {
  app = await openApp({ lang: 'fa' })
  const { page, standIn } = app
  // Has to be set before the tap, so that the request for a guest account meets the refusal.
  standIn.trouble({ on: 'POST /auth/guest', status: 422, body: { error: 'guest_limit' } })
  await page.getByRole('button', { name: 'ورود سریع به‌عنوان مهمان' }).tap()
  await page.getByText('با این گوشی نمی‌شود حساب مهمان دیگری ساخت').waitFor()
  // Nor may the phone keep a guest of its own, as it does when only the network is missing.
  expect((await stored(page, 'kv.session'))?.guestAt).toBeFalsy()
})

test('signs in after a mistyped address, a wrong code, an expired code and a new one', async () => {
  app = await openApp()
  const { page, standIn } = app
  const email = page.getByRole('textbox', { name: 'Email' })
  const send = page.getByRole('button', { name: 'Continue', exact: true })
  await email.fill('sara@')
  await send.tap()
  await page.getByText('Check this email address').waitFor()
  await email.fill('sara@gmial.com')
  // The suggestion replaces the typed address: the code step then shows gmail.com, not gmial.com.
  await page.getByRole('button', { name: /Did you mean/ }).tap()
  await send.tap()
  await page.getByText('sara@gmail.com').waitFor()

  const code = page.getByRole('textbox', { name: 'Verification code' })
  await code.fill(WRONG)
  await page.getByText('Wrong code').waitFor()
  // A wrong code is cleared, so the user can type the next one at once.
  await expect.poll(() => code.inputValue()).toBe('')

  const codes = standIn.world.dataOf('codes', () => new Map<string, { at: number }>())
  // Moves the time of the code back to 1970, so that even the right digits come too late.
  codes.get('sara@gmail.com')!.at = 0
  await code.fill(RIGHT)
  await page.getByText('This code has expired').waitFor()
  const again = page.getByRole('button', { name: /Send again in \d+ s/ })
  expect(await again.isDisabled()).toBe(true)
  // Puts the page's clock 61 seconds ahead, which ends the wait for a new code without a real
  // pause. The old function is kept in now; calling Date.now inside the new one would never end.
  await page.evaluate(() => {
    const now = Date.now
    Date.now = () => now() + 61_000
  })
  await page.getByRole('button', { name: 'Send a new code' }).tap()
  // The countdown starts again, because the clock stays ahead by the same 61 seconds.
  await again.waitFor()
  await code.fill(RIGHT)
  await page.getByText('Welcome').waitFor()
  await expectInside(page, () => standIn.world.findUser(({ email: address }) => address === 'sara@gmail.com')?.id)
  await expect
    .poll(() => stored(page, 'kv.session'))
    .toMatchObject({ known: { masked: 'sa•••@gmail.com', identity: { channel: 'email' } } })
})

test('if the connection is lost during the sign-in, the app says so, and typed text stays', async () => {
  app = await openApp({ lang: 'fa' })
  const { page, context, standIn } = app
  const email = page.getByRole('textbox', { name: 'ایمیل' })
  await email.fill('sara@example.com')
  await context.setOffline(true)
  await email.press('Enter')
  await page.getByText('به کیورا وصل نشدیم').waitFor()
  await context.setOffline(false)
  // The address isn't typed again, so this works only if the field has kept it.
  await email.press('Enter')

  const code = page.getByRole('textbox', { name: 'کد تأیید' })
  await code.waitFor()
  // A complete code is sent without a button, so the connection must be gone before the code is
  // filled in.
  await context.setOffline(true)
  await code.fill(RIGHT)
  await page.getByText('به کیورا وصل نشدیم').waitFor()
  await context.setOffline(false)
  // Sends the code that is already in the field; the test doesn't enter it a second time.
  await page.getByRole('button', { name: 'تلاش دوباره' }).tap()
  await page.getByText('خوش آمدید').waitFor()
  await expectInside(page, () => standIn.world.findUser(({ email: address }) => address === 'sara@example.com')?.id)
})

test('accepts the digits and full stop of a Persian keyboard, which stays open while the code is checked', async () => {
  app = await openApp({ lang: 'fa' })
  const { page, standIn } = app
  let answer = () => {}
  // The function given to a Promise runs at once, so answer already holds resolve when the route
  // below is set up.
  const held = new Promise<void>((resolve) => {
    answer = resolve
  })
  // Holds the check of the code until answer is called, which gives the test time to type during
  // it.
  await page.route('**/auth/otp/verify', async (route) => {
    await held
    await route.continue()
  })
  await page.getByRole('textbox', { name: 'ایمیل' }).fill('sara۱۲@example.com.')
  await page.keyboard.press('Enter')
  const code = page.getByRole('textbox', { name: 'کد تأیید' })
  await code.fill('۱۲۳۴۵۶')
  await page.getByText('در حال بررسی').waitFor()
  await page.keyboard.press('Backspace')
  // Backspace must change nothing during the check, and the field must keep the focus, since
  // losing it would close the keyboard. The value is now in Latin digits.
  expect(await code.evaluate((field: HTMLInputElement) => [field === document.activeElement, field.value])).toEqual([true, RIGHT])
  answer()
  await page.getByText('خوش آمدید').waitFor()
  await expectInside(page, () => standIn.world.findUser(({ email }) => email === 'sara12@example.com')?.id)
})

test('a double tap goes only one step further, and the back button leaves each step', async () => {
  app = await openApp({ lang: 'fa', size: { width: 360, height: 640 } })
  const { page, standIn } = app
  standIn.world.addUser({ username: 'sara_r', email: 'sara@example.com', password: 'night sky' })
  const link = page.getByRole('button', { name: 'ورود با رمز' })
  const login = page.getByRole('textbox', { name: 'نام کاربری' })
  // A trial waits until the button is at rest and can be tapped, but doesn't tap it. Measured
  // earlier, its position could still change.
  await link.tap({ trial: true })
  // At a position where the next step has a button too.
  const { x, y, width, height } = (await link.boundingBox())!
  // Presses 5 pixels above the lower edge of the link. The second click falls on whatever has
  // taken its place.
  await page.mouse.dblclick(x + width / 2, y + height - 5, { delay: 20 })
  await login.fill('sara_r')
  await page.getByRole('textbox', { name: 'رمز' }).fill('night sky')
  await page.keyboard.press('Enter')
  await page.getByRole('textbox', { name: 'کد تأیید' }).waitFor()
  // Going back once per step leads from the code to the password and then to the first step, so
  // each step has an entry of its own in the history.
  await page.goBack()
  await login.waitFor()
  await page.goBack()
  await link.waitFor()
})

test('says that an address can’t receive e-mail', async () => {
  app = await openApp()
  const { page } = app
  // The ending .invalid is reserved and belongs to no real domain, so no mail can arrive there.
  await page.getByRole('textbox', { name: 'Email' }).fill('sara@nowhere.invalid')
  await page.keyboard.press('Enter')
  await page.getByText('This address can’t receive email').waitFor()
})

test('signs in with a password, although the first code for the second step has expired', async () => {
  app = await openApp({ lang: 'fa' })
  const { page, standIn } = app
  const { id } = standIn.world.addUser({ username: 'sara_r', email: 'sara@example.com', password: 'night sky' })
  await page.getByRole('button', { name: 'ورود با رمز' }).tap()
  const enter = page.getByRole('button', { name: 'ورود', exact: true })
  const password = page.getByRole('textbox', { name: 'رمز' })
  await page.getByRole('textbox', { name: 'نام کاربری' }).fill('sara_r')
  // With a username but no password yet, the button has to stay disabled.
  expect(await enter.isDisabled()).toBe(true)
  await password.fill('day sky')
  await enter.tap()
  await page.getByText('نام کاربری یا رمز درست نیست').waitFor()
  await password.fill('night sky')
  await enter.tap()

  const code = page.getByRole('textbox', { name: 'کد تأیید' })
  await code.fill(WRONG)
  await page.getByText('کد درست نیست').waitFor()
  // The server forgets the second step that was begun, so the right code no longer has anything to
  // match.
  standIn.world.dataOf('challenges', () => new Map()).clear()
  await code.fill(RIGHT)
  await page.getByText('مهلت این کد تمام شده').waitFor()
  // Both fields are still filled in, so one tap sends the password again and begins a new second
  // step.
  await enter.tap()
  await code.fill(RIGHT)
  await expectInside(page, () => id)
})

test('after too many wrong passwords, the user can still sign in with a code', async () => {
  app = await openApp()
  const { page, standIn } = app
  const { id } = standIn.world.addUser({ username: 'sara_r', email: 'sara@example.com', password: 'night sky' })
  await page.getByRole('button', { name: 'Use a password' }).tap()
  await page.getByRole('textbox', { name: 'Username' }).fill('sara_r')
  await page.getByRole('textbox', { name: 'Password' }).fill('day sky')
  // Counts the requests that have reached the server, not the taps.
  const tries = () => standIn.calls.filter(({ path }) => path === '/auth/password/login').length
  for (let k = 1; k <= 6; k++) {
    await page.getByRole('button', { name: 'Sign in', exact: true }).tap()
    // Waits for the request of this tap before the next one. Taps in quick succession could
    // otherwise be taken for one, and the count would stay below six.
    await expect.poll(tries).toBe(k)
  }
  await page.getByText('Several wrong tries').waitFor()
  await page.getByRole('button', { name: 'Sign in with a code' }).tap()
  await page.getByRole('textbox', { name: 'Email' }).fill('sara@example.com')
  await page.keyboard.press('Enter')
  await page.getByRole('textbox', { name: 'Verification code' }).fill(RIGHT)
  await expectInside(page, () => id)
})

test('the link in an e-mail signs in only once', async () => {
  app = await openApp({ lang: 'fa' })
  const { page, standIn, origin } = app
  const { id } = standIn.world.addUser({ email: 'sara@example.com' })
  await page.getByRole('textbox', { name: 'ایمیل' }).fill('sara@example.com')
  await page.keyboard.press('Enter')
  await page.getByRole('textbox', { name: 'کد تأیید' }).waitFor()
  const link = `${origin}/?dl=kivora://l/sara@example.com`
  // A lost connection doesn't use up the link.
  await page.route('**/auth/link/verify', (route) => route.abort(), { times: 3 })
  await page.goto(link)
  await page.getByRole('button', { name: 'تلاش دوباره' }).tap()
  await page.waitForURL(`${origin}/`)
  await expectInside(page, () => id)

  // At the next start, because the running app would write the deleted data again.
  await page.addInitScript(() => {
    for (const key of Object.keys(localStorage)) if (key !== 'kv.settings') localStorage.removeItem(key)
  })
  // The same link as before, which the successful sign-in has used up.
  await page.goto(link)
  // This phone no longer knows that the user has requested the link.
  await page.getByRole('button', { name: 'خودم خواسته‌ام؛ ورود' }).tap()
  await page.getByText('این لینک کار نمی‌کند').waitFor()
  await page.getByRole('button', { name: 'ورود با کد' }).tap()
  await sheetOf(page).waitFor()
})

test('a phone that remembers a user sends their code with one tap, or forgets them', async () => {
  const identity = { channel: 'email', value: 'nilou@example.com' }
  const known = { name: 'Niloufar', photo: null, masked: 'ni•••@example.com', identity }
  app = await openApp({
    before: (page) =>
      page.addInitScript(
        (session) => {
          // An init script runs at each load, so without this condition it would replace a session
          // that the app has saved since.
          if (!localStorage.getItem('kv.session')) localStorage.setItem('kv.session', session)
        },
        JSON.stringify({ state: { known }, version: 0 }),
      ),
  })
  const { page, standIn } = app
  await page.getByRole('heading', { name: 'Welcome back, Niloufar' }).waitFor()
  // The remembered address is enough, so the user has nothing to type.
  expect(await page.getByRole('textbox').count()).toBe(0)
  await page.getByRole('button', { name: 'Send the code' }).tap()
  await page.getByRole('textbox', { name: 'Verification code' }).waitFor()
  // The request must carry the full address; the masked one would be of no use to the server.
  expect(standIn.calls.find(({ path }) => path === '/auth/otp/request')?.body.identity).toBe('nilou@example.com')
  await page.getByRole('button', { name: 'Change email' }).tap()
  await page.getByRole('button', { name: 'I have another account' }).tap()
  await page.getByRole('button', { name: 'Continue', exact: true }).waitFor()
  await expect.poll(() => stored(page, 'kv.session')).toMatchObject({ known: null })
})

test('a wrong invite code stops the sign-in, and a correct one is used after the first steps', async () => {
  app = await openApp()
  const { page, standIn } = app
  await page.getByRole('button', { name: 'Have an invite code?' }).tap()
  const invite = page.getByRole('textbox', { name: 'Invite code' })
  const guest = page.getByRole('button', { name: 'Quick start as a guest' })
  // Two letters are too few for a code. The mistake must show before an account is created, as the
  // check of the calls below confirms.
  await invite.fill('ab')
  await guest.tap()
  await page.getByText('Wrong code').waitFor()
  expect(standIn.calls.some(({ path }) => path === '/auth/guest')).toBe(false)
  await invite.fill('sara42')
  await guest.tap()
  await sheetOf(page).waitFor({ state: 'detached' })
  const redeemed = () => standIn.calls.find(({ path }) => path === '/me/referral/redeem')?.body
  // Leaves the first steps unfinished, which is enough for the code to be sent.
  await page.getByRole('button', { name: 'Go on another time' }).tap()
  // The code was typed in small letters and arrives in capitals.
  await expect.poll(redeemed).toMatchObject({ code: 'SARA42', source: 'manual' })
})

test.each(['fa', 'en'] as const)('on a small phone with an open keyboard, the field and the button stay visible (%s)', async (lang) => {
  app = await openApp({ lang, size: { width: 360, height: 640 } })
  const { page } = app
  await page.getByRole('textbox').first().tap()
  // Stands for the open keyboard, which takes 260 of the 640 pixels.
  await page.setViewportSize({ width: 360, height: 380 })
  const button = page.getByRole('button', { name: lang === 'fa' ? 'ادامه' : 'Continue', exact: true })
  // The top of the button must lie above 328, which leaves 52 pixels for its height within the
  // visible 380.
  await expect.poll(async () => (await button.boundingBox())!.y).toBeLessThan(380 - 52)
  const resting = page.getByRole('dialog')
  await page.setViewportSize({ width: 360, height: 640 })
  // Once the keyboard has closed, the sheet must take up less than 480 pixels, three quarters of
  // the screen.
  await expect.poll(async () => (await resting.boundingBox())!.height).toBeLessThan(640 * 0.75)
})

test('if the app was closed during a sign-out, the next start deletes the user’s data, also in the native shell', async () => {
  const before = async (_: Page, context: BrowserContext) => {
    await context.addInitScript(installShell, phonePlugins())
    await context.addInitScript(() => {
      // Answers a call of the shell by leaving a mark in localStorage, which outlasts the reload
      // and can be read afterwards.
      const note = (what: string) => ({ answer: () => localStorage.setItem(`shell.${what}`, 'done') })
      // One notification in the tray gives the app something to remove.
      window.kvShell.reply('PushNotifications', 'getDeliveredNotifications', { answer: { notifications: [{ id: '7' }] } })
      window.kvShell.reply('PushNotifications', 'removeDeliveredNotifications', note('tray'))
      window.kvShell.reply('PushNotifications', 'unregister', note('token'))
    })
  }
  app = await openApp({ before })
  const { page, standIn } = app
  await page.getByRole('button', { name: 'Quick start as a guest' }).tap()
  await expectInside(page, () => standIn.world.findUser(({ guest }) => guest)?.id)
  const token = await page.evaluate(() => {
    // Removes marks that the sign-in may have left, so those found later come from the next start.
    for (const done of ['shell.tray', 'shell.token']) localStorage.removeItem(done)
    localStorage.setItem('kv.push.token', 'abc')
    // Leaves the phone as if a sign-out had begun and not ended. The token is returned because the
    // app will delete it, and the last check needs it.
    localStorage.setItem('kv.leaving', 'forget')
    return localStorage.getItem('kv.token')!
  })
  await page.reload()
  await sheetOf(page).waitFor()
  await expect.poll(() => stored(page, 'kv.session')).toMatchObject({ userId: null, guestAt: null })
  const entries = () => page.evaluate(() => Object.keys(localStorage))
  await expect.poll(entries).toEqual(expect.arrayContaining(['shell.tray', 'shell.token']))
  await expect.poll(async () => (await entries()).filter((name) => ['kv.leaving', 'kv.token'].includes(name))).toEqual([])
  // The token must also stop working on the server, not just disappear from the phone.
  await expect.poll(() => standIn.world.userOf(token)).toBeUndefined()
})

test('a guest who signs in to an existing account sees its gifts and ranks, even on tabs that were already open', async () => {
  app = await openApp({ path: '/me', before: asGuest })
  const { page, standIn } = app
  const { world } = standIn
  const sara = world.addUser({ name: 'Sara', email: 'sara@example.com', me: { birth_date: '1999-04-07', gender: 'w' } })
  giveGift(standIn, world.addUser({ name: 'Mina' }), sara, 'rose', null, Date.now(), true)
  playedBefore(world, sara).push({ game: 'quiz', at: Date.now(), won: true })
  const tab = (name: string | RegExp) => page.getByRole('navigation').getByRole('link', { name })
  // The number stands outside the button, so the search goes up to the element around both.
  const gifts = page.getByRole('button', { name: /^Gifts/ }).locator('xpath=..')
  await gifts.getByText('0').waitFor()
  // Both tabs are opened as the guest first, so they hold the guest's data when the account
  // changes.
  await tab('Play').tap()
  await page.getByRole('heading', { name: 'Popular games' }).waitFor()
  await tab(/^Me/).tap()
  await gifts.getByText('0').waitFor()

  await page.getByRole('button', { name: 'Settings' }).first().tap()
  await page.getByRole('button', { name: /^Account/ }).tap()
  await page.getByRole('button', { name: 'Sign in', exact: true }).tap()
  await page.getByRole('textbox', { name: 'Email' }).fill('sara@example.com')
  await page.getByRole('button', { name: 'Continue', exact: true }).tap()
  await page.getByRole('textbox', { name: 'Verification code' }).fill(RIGHT)
  // The phone already has a guest, so the app asks before it puts another account in their place.
  await page.getByRole('dialog', { name: 'Switch to Sara’s account?' }).getByRole('button', { name: 'Continue' }).tap()
  await expectInside(page, () => sara.id)
  await sheetsHaveGone(page)
  await page.goBack()
  // The same tab showed 0 for the guest. Sara's single gift must replace that without a reload.
  await gifts.getByText('1').waitFor()
  await tab('Play').tap()
  await page
    .getByRole('button', { name: /^Rank \d/ })
    .first()
    .waitFor()
})

test('when a guest’s account is left on the sign-in sheet, the app starts again', async () => {
  app = await openApp({ path: '/me', before: asGuest })
  const { page, standIn } = app
  const findGuest = () => standIn.world.findUser(({ guest }) => guest)
  // The account may be created only after the page has opened, and the next line needs it to
  // exist.
  await expect.poll(findGuest).toBeDefined()
  // Changes the name on the server only, so the app learns it through the reload.
  findGuest()!.name = 'Ali'
  await page.reload()
  await page.getByRole('button', { name: /guest/i }).first().tap()
  await page.getByRole('button', { name: 'I’m not Ali' }).tap()
  // Starts waiting for the load before the tap, because a quick restart could otherwise be over
  // before anyone listens.
  await Promise.all([page.waitForEvent('load'), page.getByRole('button', { name: 'Sign out', exact: true }).tap()])
})
