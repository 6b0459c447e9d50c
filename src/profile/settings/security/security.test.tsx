/*
 * Drives the security screen in a browser against a scripted server, and checks what the user sees
 * when responses are lost, delayed or refused, or when another phone changes the account.
 * `openSecurity` signs in a separate account for each test and renders the screen. `script` then
 * makes chosen calls fail until `endTroubles` or until their count is used up. Codes for the
 * authenticator are calculated from the secret that the page or the server hands out.
 */
import { MemoryRouter } from 'react-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { SignInSheet } from '#/account/SignInSheet'
import { useSignInPromptStore } from '#/account/signInPromptStore'
import { setLocale } from '#/core/i18n/locale'
import { apiRequest } from '#/core/net/request/apiClient'
import { SIGNED_OUT, useSessionStore } from '#/core/session/sessionStore'
import { useTotpConfirmation } from '#/profile/settings/security/securityApi'
import { currentAlert } from '#/ui/kit/notices/alertStore'
import { pressAtOnce, pressIfThere } from '#/ui/kit/taps/pressAtOnce.testing'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { enterApp } from '../../../../dev/server/enterApp'
import { SecurityScreen } from './SecurityScreen'

const { post, script } = claimStandIn()
// Some tests leave a trouble with `times: 99` behind, which would otherwise break calls in the
// next test.
beforeEach(() => script('endTroubles'))

/** Calculates the code that an authenticator app shows for this key. */
async function authenticator(secret: string): Promise<string> {
  // Base32: each letter stands for five bits. `B` is at index 1 and gives 00001, `2` is at index
  // 26 and gives 11010.
  const bits = [...secret].map((letter) => 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'.indexOf(letter).toString(2).padStart(5, '0')).join('')
  // Only whole groups of eight bits match, so leftover bits at the end are dropped: 32 letters
  // give 160 bits, or 20 bytes.
  const raw = Uint8Array.from(bits.match(/.{8}/g)!, (byte) => Number.parseInt(byte, 2))
  const key = await crypto.subtle.importKey('raw', raw, { name: 'HMAC', hash: 'SHA-1' }, false, ['sign'])
  const counter = new DataView(new ArrayBuffer(8))
  // The number of whole 30-second steps since 1970, as eight bytes with the highest first. A code
  // is therefore tied to the moment of this call.
  counter.setBigUint64(0, BigInt(Math.floor(Date.now() / 30_000)))
  const hash = new DataView(await crypto.subtle.sign('HMAC', key, counter))
  // The low four bits of the last of the 20 bytes choose an offset from 0 to 15, so the four bytes
  // read there always fit. The mask drops the top bit, the remainder keeps six digits, and padding
  // turns 4321 into `004321`.
  return String((hash.getUint32(hash.getUint8(19) & 15) & 0x7fffffff) % 1_000_000).padStart(6, '0')
}

async function openSecurity(email: string) {
  setLocale('en')
  await post('auth/otp/request', { identity: email, device_id: 'the first phone' })
  const { user, ...tokens } = await (await post('auth/otp/verify', { identity: email, code: '12345', device_id: 'the first phone' })).json()
  // The session must be in place before the screen renders, because the screen loads the account's
  // state.
  await enterApp(user.id, tokens)
  return { user, screen: await render(<SecurityScreen />, { wrapper: MemoryRouter }) }
}

test('new recovery codes are offered until the user has kept or declined them, even after a lost response or a restart', async () => {
  const { screen } = await openSecurity('reza@example.com')
  await page.getByRole('button', { name: 'Turn on' }).click()
  // The picture and the `code` element are rendered together once the key has loaded, so the
  // secret can be read below.
  await expect.element(page.getByRole('dialog').getByRole('img')).toBeVisible()
  // With `after`, the server carries out the request and only the response is lost. The
  // authenticator is then on, but the user hasn't seen any codes.
  await script('trouble', { on: 'POST /me/totp/confirm', drop: 'after', times: 99 })
  const secret = document.querySelector('code')!.textContent!
  await page.getByRole('textbox', { name: 'Verification code' }).fill(await authenticator(secret))
  await expect.element(page.getByText('No answer from Kivora', { exact: false })).toBeVisible()
  await userEvent.keyboard('{Escape}')
  // `confirmTotp` leaves `unanswered` set after a lost response, and closing the sheet must lead
  // to this offer.
  const offer = page.getByRole('dialog', { name: 'Make new codes' })
  await expect.element(offer).toBeVisible()
  // The trouble covers only the confirm call. New codes are requested from another path, so this
  // response arrives.
  await offer.getByRole('textbox').fill(await authenticator(secret))
  await expect.element(page.getByRole('dialog', { name: 'Your recovery codes' })).toBeVisible()

  // Rendering again stands for a restart. The codes were shown but never acknowledged, so the
  // offer has to return.
  await screen.unmount()
  await render(<SecurityScreen />, { wrapper: MemoryRouter })
  await expect.element(offer).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(offer).not.toBeInTheDocument()
  // Declining counts as an answer. If the key stayed set, the offer would return at each start.
  expect(useTotpConfirmation.getState().unanswered).toBeNull()
})

test('after a lost response, but not offline, the state is unknown until the server is asked', async () => {
  await openSecurity('omid@example.com')
  await page.getByRole('button', { name: 'Set a password' }).click()
  await page.getByLabelText('New password', { exact: true }).fill('correct horse')
  await page.getByLabelText('Repeat the new password').fill('correct horse')
  const save = page.getByRole('button', { name: 'Save password' })
  // Offline, and with the request dropped before the server acts, the app can be sure that nothing
  // has changed. It says so plainly, without the warning expected further down.
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await script('trouble', { on: 'POST /me/password', drop: 'before', times: 99 })
  await save.click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('No answer from Kivora')
  onLine.mockRestore()
  await script('endTroubles')
  await script('trouble', { on: 'POST /me/password', drop: 'after', times: 99 })
  await pressAtOnce(save)
  await expect.element(page.getByRole('alert')).toHaveTextContent('We don’t know if the change was made')
  // Closing the sheet now makes the screen ask for the state, and this request fails too. The
  // screen must then offer a retry instead of the outdated state.
  await script('trouble', { on: 'GET /me', status: 503, times: 99 })
  await userEvent.keyboard('{Escape}')
  const retry = page.getByRole('button', { name: 'Try again' })
  await expect.element(retry).toBeVisible()
  await script('endTroubles')
  pressIfThere(retry)
  // The password whose response was lost had been saved after all, and only asking the server
  // reveals that.
  await expect.element(page.getByRole('button', { name: 'Change password' })).toBeVisible()
})

test('if another phone has turned protection on meanwhile, the user is told and then sees the new state', async () => {
  await openSecurity('dara@example.com')
  // These requests bypass securityApi and name no changes, so the open screen keeps showing its
  // old state.
  const onOtherPhone = (path: string, json: object) => apiRequest(path, { method: 'POST', changes: [], json })
  const setOwn = page.getByRole('button', { name: 'Set a password' })
  // The old state must be on the screen before the other phone acts. Otherwise the first load
  // could already contain the changes.
  await expect.element(setOwn).toBeVisible()
  await onOtherPhone('/me/password', { password: 'wrong horse' })
  const { secret } = (await onOtherPhone('/me/totp/setup', {})) as { secret: string }
  await onOtherPhone('/me/totp/confirm', { code: await authenticator(secret) })

  await page.getByRole('button', { name: 'Turn on' }).click()
  const told = page.getByText('This has changed in the meantime', { exact: false })
  await expect.element(told).toBeVisible()
  await userEvent.keyboard('{Escape}')
  await expect.element(page.getByRole('button', { name: 'Turn off' })).toBeVisible()
  // The other phone has also set a password, so the reloaded state must remove this offer as well.
  await expect.element(setOwn).not.toBeInTheDocument()
})

test('a device that can’t be signed out stays in the list, and the user is told', async () => {
  await openSecurity('nima@example.com')
  // Closing a sheet without a change must not replace the page.
  await page.getByRole('button', { name: 'Set a password' }).click()
  // If closing the sheet loaded the state again, this failure would replace the page and the
  // buttons below would be missing.
  await script('trouble', { on: 'GET /me', status: 503, times: 99 })
  await userEvent.keyboard('{Escape}')
  const revoke = page.getByRole('button', { name: /^Sign out: / })
  await script('trouble', { on: 'DELETE /auth/devices/:id', status: 503, times: 9 })
  await revoke.first().click()
  await expect.poll(() => currentAlert()?.title).toContain('Wait a moment')
  // The entry may leave the list only after the server has confirmed it.
  await expect.element(revoke.first()).toBeVisible()
})

test('an account is protected by a password and an authenticator app, and a recovery code grants access', async () => {
  const sara = 'sara@example.com'
  const { user, screen } = await openSecurity(sara)

  await page.getByRole('button', { name: 'Set a password' }).click()
  await page.getByLabelText('New password', { exact: true }).fill('correct horse')
  await page.getByLabelText('Repeat the new password').fill('correct house')
  await page.getByRole('button', { name: 'Save password' }).click()
  await expect.element(page.getByRole('alert')).toHaveTextContent('The two passwords don’t match')
  await page.getByLabelText('Repeat the new password').fill('correct horse')
  await page.getByRole('button', { name: 'Save password' }).click()
  await expect.element(page.getByRole('button', { name: 'Change password' })).toBeVisible()

  await page.getByRole('button', { name: 'Turn on' }).click()
  const code = page.getByRole('textbox', { name: 'Verification code' })
  // A complete code is sent by itself, so no button is pressed here.
  await code.fill('000000')
  await expect.element(page.getByText('Wrong code.', { exact: false })).toBeVisible()
  // After a 503 the field keeps its code, and the retry sends that same code. Nothing calls
  // `endTroubles` before the codes appear, so the three failures have to be used up by then.
  await script('trouble', { on: 'POST /me/totp/confirm', status: 503, times: 3 })
  await code.fill(await authenticator(document.querySelector('code')!.textContent!))
  await expect.element(page.getByText('Wait a moment', { exact: false })).toBeVisible()
  await pressAtOnce(page.getByRole('button', { name: 'Try again' }))
  const codes = () => page.getByRole('dialog', { name: 'Your recovery codes' }).getByRole('listitem')
  await expect.element(codes().first()).toBeVisible()
  const kept = codes()
    .elements()
    .map((item) => item.textContent!)
  expect(new Set(kept).size).toBe(10)
  // Escape must not dismiss the codes, because the user can't display them again. Only the button
  // below does.
  await userEvent.keyboard('{Escape}')
  await expect.element(codes().first()).toBeVisible()
  await page.getByRole('button', { name: 'I’ve kept them safe' }).click()
  await expect.element(page.getByText('10 of 10 left')).toBeVisible()

  // Offline, nothing is sent, so the codes still work. After a lost response they may not.
  await page.getByRole('button', { name: /10 of 10 left/ }).click()
  const onLine = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  await script('trouble', { on: 'POST /me/totp/recovery', drop: 'before', times: 99 })
  // The code needn't be valid, because the server never gets to check it.
  await code.fill('123456')
  await expect.element(page.getByText('No answer from Kivora', { exact: false })).toBeVisible()
  onLine.mockRestore()
  await script('endTroubles')
  await script('hold', { on: 'POST /me/totp/recovery', status: 500, drop: 'after' })
  await pressAtOnce(page.getByRole('button', { name: 'Try again' }))
  // Escape has to be pressed while the request is still under way, when the sheet refuses to
  // close.
  await script('held')
  // Closing the sheet now would hide the result.
  await userEvent.keyboard('{Escape}')
  // Set before the held request is released, so that a repeat of it gets no answer either.
  await script('trouble', { on: 'POST /me/totp/recovery', drop: 'before', times: 99 })
  await script('letGo')
  await expect.element(page.getByText('Your earlier codes may no longer work', { exact: false })).toBeVisible()
  await script('endTroubles')
  await screen.unmount()

  // A new device asks for the second step.
  useSessionStore.setState(SIGNED_OUT)
  await render(<SignInSheet />, { wrapper: MemoryRouter })
  useSignInPromptStore.getState().show('manual')
  await page.getByRole('button', { name: 'Use a password' }).click()
  await page.getByRole('textbox', { name: 'Username, number or email' }).fill(sara)
  await page.getByLabelText('Password', { exact: true }).fill('correct horse')
  await userEvent.keyboard('{Enter}')
  await page.getByRole('button', { name: 'Use a recovery code' }).click()
  const field = page.getByRole('textbox', { name: 'Recovery code' })
  await field.fill('aaaaa-aaaaa')
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByText('Wrong code, or you’ve used it before.', { exact: false })).toBeVisible()
  // Lower case must be accepted too. The code still works because the request for new ones was
  // never completed, although the app could only warn that it might have been.
  await field.fill(kept[0]!.toLowerCase())
  await userEvent.keyboard('{Enter}')
  await expect.poll(() => useSessionStore.getState().userId).toBe(String(user.id))
})

test('while the state can’t be loaded, the user isn’t offered to set a password', async () => {
  // Set before signing in, so that the screen's very first load fails.
  await script('trouble', { on: 'GET /me', status: 503, times: 9 })
  await openSecurity('mina@example.com')
  const again = page.getByRole('button', { name: 'Try again' })
  await expect.element(again).toBeVisible()
  // An unknown state must not be treated as an account without a password.
  await expect.element(page.getByRole('button', { name: 'Set a password' })).not.toBeInTheDocument()
  await script('endTroubles')
  pressIfThere(again)
  await expect.element(page.getByRole('button', { name: 'Set a password' })).toBeVisible()
})
