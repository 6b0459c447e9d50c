import { expect, test } from 'vitest'
import { type TextKey, translate } from '#/core/i18n/translate'
import { useTokenStore } from '#/core/session/tokens'
import { pause } from '#/lib/time'
import { useWalletStore } from '#/rewards/walletStore'
import { holdingsOf } from '../../../../dev/server/routes/session'
import type { Trouble } from '../../../../dev/server/standIn'
import { standInForTests } from '../../../../dev/server/standInForTests'
import { useWornDice } from '../../dice/wornDice'
import { useLudoSet, wearLudoItem } from './ludoLoadout'
import { buyLudoItem, ludoShelves } from './ludoStall'

const server = standInForTests()
const t = ((key: TextKey) => translate('en', key)) as Parameters<typeof ludoShelves>[0]
const worn = () => useWornDice.getState().id
const obsidian = () =>
  ludoShelves(t, useWalletStore.getState(), { ...useLudoSet.getState(), dice: worn() })[0]!.items.find(({ id }) => id === 'obsidian')!

const refused = { left: 1000, worn: 'ivory', owned: false }
const cases: [what: string, trouble: Omit<Trouble, 'on'> | null, coins: number, outcome: object, after: typeof refused][] = [
  ['is bought and put on', null, 1000, { ok: true }, { left: 550, worn: 'obsidian', owned: true }],
  ['is paid once if the response is lost', { drop: 'after' }, 1000, { ok: true }, { left: 550, worn: 'obsidian', owned: true }],
  ['is too expensive', null, 449, { ok: false, why: 'short' }, { ...refused, left: 449 }],
  [
    'is too expensive according to the server',
    { status: 409, body: { error: 'insufficient_balance' } },
    1000,
    { ok: false, why: 'short' },
    refused,
  ],
  ['doesn’t exist on the server', { status: 404 }, 1000, { ok: false, why: 'missing' }, refused],
  ['isn’t given without a response', { drop: 'before', times: 3 }, 1000, { ok: false, why: 'unsure' }, refused],
  ['isn’t given after a server error', { status: 503, times: 3 }, 1000, { ok: false, why: 'unsure' }, refused],
  ['was bought on another phone', { status: 409, body: { error: 'owned' } }, 1000, { ok: false, why: 'owned' }, refused],
]
test.each(cases)('a die %s', async (_, error, coins, outcome, after) => {
  const user = server.standIn.world.addUser({ me: { coins } })
  await server.signIn(user)
  wearLudoItem('dice', 'ivory')
  useWalletStore.setState({ coins, dice: ['ivory'] })
  if (error) server.standIn.trouble({ on: 'POST /games/cosmetics', ...error })
  expect(await buyLudoItem('dice', obsidian())).toEqual(outcome)
  const { owned, equipped } = obsidian()
  expect({ left: useWalletStore.getState().coins, worn: worn(), owned }).toEqual(after)
  expect(equipped).toBe(after.owned)
  expect(holdingsOf(user).coins).toBe(after.left)
})

test('a purchase whose response is late takes off nothing that the user has put on since', async () => {
  const user = server.standIn.world.addUser({ me: { coins: 1000 } })
  await server.signIn(user)
  wearLudoItem('dice', 'ivory')
  useWalletStore.setState({ coins: 1000, dice: ['ivory', 'jade'] })
  const letGo = server.standIn.hold('POST /games/cosmetics')
  const bought = buyLudoItem('dice', obsidian())
  await letGo.reached
  wearLudoItem('dice', 'jade')
  useWalletStore.setState({ dice: ['ivory', 'jade', 'amber'] })
  letGo()
  expect(await bought).toEqual({ ok: true })
  expect([worn(), useWalletStore.getState().dice.toSorted()]).toEqual(['jade', ['amber', 'ivory', 'jade', 'obsidian']])
})

test('without an account, the phone’s coins pay for a die', async () => {
  useTokenStore.setState({ has: false })
  wearLudoItem('dice', 'ivory')
  useWalletStore.setState({ coins: 449, dice: ['ivory'] })
  expect(await buyLudoItem('dice', obsidian())).toEqual({ ok: false, why: 'short' })
  useWalletStore.setState({ coins: 450 })
  expect(await buyLudoItem('dice', obsidian())).toEqual({ ok: true })
  expect([useWalletStore.getState().coins, worn()]).toEqual([0, 'obsidian'])
})

test('equipped items are synced to the user’s other phones', async () => {
  const { applyServerSettings, flushSettingsSave } = await import('#/account/settingsSync')
  const user = server.standIn.world.addUser()
  await server.signIn(user)
  applyServerSettings({}, performance.now())
  wearLudoItem('boards', 'ivy')
  wearLudoItem('dice', 'obsidian')
  await flushSettingsSave()
  await pause(0)
  const { settings } = holdingsOf(user)
  // The default pawns don't count as a choice, so they aren't sent.
  expect(settings).toMatchObject({ games: { ludoBoard: 'ivy', dice: 'obsidian' } })
  expect(settings).not.toHaveProperty('games.ludoPawns')
  // Choices from another phone apply here, but an unknown board changes nothing.
  applyServerSettings({ ...settings, games: { dice: null, ludoBoard: 'mosaic' } }, performance.now())
  expect([useLudoSet.getState().boards, worn()]).toEqual(['mosaic', 'ivory'])
  applyServerSettings({ ...settings, games: { dice: null, ludoBoard: 'nowhere' } }, performance.now())
  expect(useLudoSet.getState().boards).toBe('mosaic')
})
