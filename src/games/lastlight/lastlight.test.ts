import { beforeEach, expect, test, vi } from 'vitest'
import { useStoreSheet } from '#/rewards/wallet/storeSheet'
import { useWalletStore } from '#/rewards/walletStore'
import { standInForTests } from '../../../dev/server/standInForTests'
import { activeLoadout, useLastlightLobby } from './lastlightLobby'

const server = standInForTests()
const lobby = () => useLastlightLobby.getState()
beforeEach(() => {
  useLastlightLobby.setState(useLastlightLobby.getInitialState(), true)
  useStoreSheet.getState().hide()
})

async function signInWith(coins: number, diamonds = 0) {
  await server.signIn(server.standIn.world.addUser({ me: { coins, diamonds } }))
  useWalletStore.setState({ coins, diamonds })
}

test('a gun that the server refuses is removed, also from every loadout', async () => {
  await signInWith(3000)
  server.standIn.trouble({ on: 'POST /games/cosmetics', status: 409, delayMs: 50 })
  expect(lobby().buyGun('shotgun')).toBe(true)
  expect([lobby().kit().primary, useWalletStore.getState().coins]).toEqual(['shotgun', 500])
  await vi.waitFor(() => expect(lobby().guns).toEqual(['ak', 'pistol']))
  expect(activeLoadout(lobby()).primary).toBe('ak')
  await vi.waitFor(() => expect(useWalletStore.getState().coins).toBe(3000))
})

test('a bought item is equipped, and without enough coins the store opens', async () => {
  await signInWith(1000, 100)
  expect(lobby().buyGun('ak')).toBe(false)
  expect(lobby().buyGun('smg')).toBe(false)
  await vi.waitFor(() => expect(useStoreSheet.getState()).toMatchObject({ open: true, tab: 'coin', reason: { kind: 'short', need: 500 } }))
  expect(lobby().buyLook('outfit', 'winter')).toBe(true)
  expect(lobby().appearance()).toEqual({ outfit: 'winter', camo: 'base', bag: 'none', hat: 'none' })
  await vi.waitFor(() => expect(useWalletStore.getState()).toMatchObject({ coins: 1000, diamonds: 10 }))
})

test('an item is bought after all if the user has got coins on another phone', async () => {
  await signInWith(3000)
  useWalletStore.setState({ coins: 1000 })
  expect(lobby().buyGun('shotgun')).toBe(false)
  await vi.waitFor(() => expect(lobby().guns).toContain('shotgun'))
  expect(useStoreSheet.getState().open).toBe(false)
})

test('parts only go where they fit, and borrowed ones replace them for one match', () => {
  lobby().hydrate({ llgun: ['shotgun'], llpart: ['comp', 'scope', 'reddot'] })
  lobby().fitPart('shotgun', 'optic', 'scope')
  lobby().fitPart('ak', 'muzzle', 'scope')
  expect(lobby().kit()).toEqual({ primary: 'ak', parts: [], side: [] })
  lobby().fitPart('ak', 'optic', 'reddot')
  lobby().fitPart('ak', 'muzzle', 'comp')
  lobby().setTrial({ part: { gun: 'ak', id: 'suppressor' } })
  expect(lobby().kit().parts).toEqual(['reddot', 'comp'])
  expect(lobby().kit({ trial: true }).parts).toEqual(['reddot', 'suppressor'])
  lobby().fitPart('ak', 'muzzle', null)
  expect(lobby().kit().parts).toEqual(['reddot'])
  // A part that the account no longer has stays mounted, but isn't used.
  lobby().hydrate({ llpart: [] })
  expect(lobby().kit().parts).toEqual([])
})

test.each([
  [0, { primary: 'smg', fitted: { ak: ['scope', 'reddot', 'grip'] } }, { primary: 'smg', fit: { ak: { optic: 'scope', grip: 'grip' } } }],
  [1, { guns: ['ak'], sets: [{ primary: 'ak', op: 'mina', fit: {} }] }, { op: 'mina', look: { outfit: 'base', hat: 'none' } }],
])('data of version %i is migrated', async (version, state, first) => {
  localStorage.setItem('kv.lastlight.lobby', JSON.stringify({ state, version }))
  vi.resetModules()
  const again = (await import('./lastlightLobby')).useLastlightLobby.getState()
  expect(activeLoadout(again)).toMatchObject(first)
  expect(again.looks).toEqual({ outfit: [], camo: [], bag: [], hat: [] })
})
