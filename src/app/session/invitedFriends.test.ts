import { afterAll, beforeAll, expect, test } from 'vitest'
import { pause, SECOND } from '#/lib/time'
import { startStandIn } from '../../../dev/server/standIn'
import { giveWholeApps, openWholeApp } from '../../../dev/wholeApp'

giveWholeApps()
let server: Awaited<ReturnType<typeof startStandIn>>
beforeAll(async () => {
  server = await startStandIn()
})
afterAll(() => server.stop())

/**
 * The parts are merged into one object, so two of these modules mustn't export the same name: the
 * later one would win.
 */
const load = async () => ({
  ...(await import('#/account/profileStore')),
  ...(await import('#/account/quickStartStore')),
  ...(await import('#/account/signIn/signInFlow')),
  ...(await import('#/core/i18n/translate')),
  ...(await import('#/notifications/destination')),
  ...(await import('#/notifications/notificationText')),
  ...(await import('#/notifications/notificationsStore')),
  ...(await import('#/people/followStore')),
  ...(await import('#/rewards/invites/inviteSheetStore')),
  ...(await import('#/rewards/invites/inviteStore')),
  ...(await import('#/rewards/invites/referralStore')),
  ...(await import('#/ui/kit/notices/alertStore')),
})

/** A phone on which somebody signs in. `code`: the invite code that they type there. `device`: the id of a phone that others have used. */
async function openPhone(name: string, code?: string, device?: string) {
  // With `device`, the storage of the new phone holds nothing but that id, so a new person appears
  // on a known device.
  const phone = await openWholeApp(server.origin, device === undefined ? undefined : new Map([['kv.device', device]]))
  const app = await phone.runOnPhone(load)
  const run = <T>(act: (parts: typeof app) => T) => phone.runOnPhone(() => act(app))
  const email = `${name.toLowerCase()}@example.com`
  // `continueWithEmail` and `checkCode` get no address and rely on the one typed before, so the
  // order matters.
  await run(async ({ useReferralStore, typeEmail, continueWithEmail, checkCode }) => {
    if (code) useReferralStore.getState().capture(code, 'manual')
    typeEmail(email)
    await continueWithEmail()
    await checkCode('123456')
  })
  // Pairs of English text and the route that the notice opens, in the order of the feed.
  const notices = () =>
    run(({ useNotificationsStore, notificationText, translate, routeOf }) =>
      useNotificationsStore.getState().feed.map((item) => {
        const { title, vars } = notificationText(item, 'en')
        return [translate('en', title, vars), routeOf(item)]
      }),
    )
  // This is the server's live record, so a test can poll it to see what a phone has saved.
  const user = server.standIn.world.findUser((person) => person.email === email)!
  return { ...phone, run, notices, user }
}
type Phone = Awaited<ReturnType<typeof openPhone>>

const finishFirstSteps = (phone: Phone, name: string) =>
  phone.run(({ useProfileStore, useQuickStartStore }) => {
    // The name comes first: `redeemInvitation` saves the profile before it sends the code, and the
    // inviter reads that name.
    useProfileStore.getState().setName(name)
    useProfileStore.getState().accept()
    useQuickStartStore.getState().dismiss()
  })

/** Somebody who has finished the first steps, and has an invite code. */
async function openInviter(name: string) {
  const phone = await openPhone(name)
  finishFirstSteps(phone, name)
  const readCode = () => phone.run(({ useInviteStore }) => useInviteStore.getState().code)
  // An empty string means that no code has arrived yet, so the code is returned only after this
  // wait.
  await expect.poll(readCode).not.toBe('')
  return { ...phone, code: readCode() }
}

/**
 * Translated texts can contain invisible Unicode isolates around inserted names, which would break
 * a plain comparison. Without an alert, the result is an empty string.
 */
const alertOf = ({ run }: Phone) => run(({ currentAlert }) => String(currentAlert()?.title ?? '').replace(/[\u2068\u2069]/g, ''))
/**
 * Throws if no alert with an action is open, so wait for `alertOf` first.
 */
const pressAlert = ({ run }: Phone) => run(({ currentAlert }) => currentAlert()!.action!.onPress())

test('two friends of whom one has invited the other read each other’s names, and become friends by two taps', async () => {
  const sara = await openInviter('Sara')
  const reza = await openPhone('Reza', sara.code)
  // Her code would be used within this time if the first steps weren't open.
  await pause(SECOND)
  expect(sara.notices()).toEqual([])
  finishFirstSteps(reza, 'Reza')
  const joined = ['Reza joined on your invitation', `/u/${reza.user.id}`]
  await expect.poll(sara.notices).toEqual([joined])

  await expect.poll(() => alertOf(reza)).toBe('You joined on Sara’s invitation')
  // The button follows Sara, which is the first of the two taps. Her own follow below is the
  // second.
  pressAlert(reza)
  // The newest notice comes first.
  await expect.poll(sara.notices).toEqual([['Reza followed you', `/u/${reza.user.id}`], joined])
  await sara.run(({ useFollowStore }) => useFollowStore.getState().follow(reza.user.id))
  await expect.poll(reza.notices).toEqual([['Sara followed you', `/u/${sara.user.id}`]])
  sara.kill()
  reza.kill()
})

test('a code isn’t lost if the app ends during the first steps', async () => {
  const sara = await openInviter('Sima')
  const reza = await openPhone('Omid', sara.code)
  reza.run(({ useProfileStore }) => useProfileStore.getState().setName('Omid'))
  // Once the server has the name, the next start finds it in the account, and `enterInvitation`
  // redeems the code without waiting for the first steps.
  await expect.poll(() => reza.user.name).toBe('Omid')
  // What `kill` returns becomes the storage of the next start, so the unused code is still there.
  const again = await openWholeApp(server.origin, reza.kill())
  await expect.poll(sara.notices).toEqual([['Omid joined on your invitation', `/u/${reza.user.id}`]])
  sara.kill()
  again.kill()
})

test('a new user who leaves the app at the first question, perhaps for weeks, has used the code, and is announced by name', async () => {
  const sara = await openInviter('Shirin')
  const reza = await openPhone('Ali', sara.code)
  const isRedeemed = () => reza.run(({ useReferralStore }) => useReferralStore.getState().redeemed)
  await pause(SECOND)
  expect(isRedeemed()).toBe(false)
  // In the background, `firstSteps` reports `false`, which ends the wait in `enterInvitation`
  // although no question has been answered.
  reza.leaveApp()
  await expect.poll(isRedeemed).toBe(true)
  reza.returnToApp()
  finishFirstSteps(reza, 'Ali')
  await expect.poll(sara.notices).toEqual([['Ali joined on your invitation', `/u/${reza.user.id}`]])
  sara.kill()
  reza.kill()
})

test('a code that was mistyped at the sign-in can be corrected', async () => {
  const mina = await openPhone('Mina', 'NOBODY1')
  finishFirstSteps(mina, 'Mina')
  await expect.poll(() => alertOf(mina)).toBe('There’s no invite code NOBODY1')
  // The alert's button leads to the sheet in the state in which a code can be typed.
  pressAlert(mina)
  expect(mina.run(({ useInviteSheet }) => useInviteSheet.getState())).toMatchObject({ open: true, entersCode: true })
  mina.kill()
})

test('whoever types a code on a phone that has used one before learns that it doesn’t count', async () => {
  const sara = await openInviter('Leila')
  const mother = await openPhone('Mother', sara.code)
  finishFirstSteps(mother, 'Mother')
  await expect.poll(() => alertOf(mother)).toBe('You joined on Leila’s invitation')
  // Her alert has been awaited above, so the device has surely used the code before her son signs
  // in on it.
  const son = await openPhone('Son', sara.code, mother.disk.get('kv.device'))
  finishFirstSteps(son, 'Son')
  await expect.poll(() => alertOf(son)).toBe(`Invite code ${sara.code} doesn’t count`)
  for (const phone of [sara, mother, son]) phone.kill()
})
