import { useEffect } from 'react'
import { MemoryRouter, Route, Routes } from 'react-router'
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { pause } from '#/lib/time'
import { useAdsConfigStore } from '#/rewards/ads/adsConfigStore'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { claimStandIn } from '../../../dev/server/claimStandIn'
import { parseMatch } from '../platform/match/gameMatch'
import { markMatchPlaying } from '../platform/match/playedMatch'
import { GameExitWatch } from './GameExitWatch'

// The native shell must exist before the app's modules load.
const shell = await vi.hoisted(async () => {
  const { installShell } = await import('../../../dev/shell/installShell')
  const { phonePlugins } = await import('../../../dev/shell/plugins')
  return installShell(phonePlugins())
})
const { signIn } = claimStandIn()
const callsTo = (name: string) => shell.calls.filter(({ method }) => method === name).length

function Match({ isOver }: { isOver: boolean }) {
  const navigate = useNavigate()
  useEffect(() => {
    const leave = markMatchPlaying(parseMatch({ id: 5, game: 'chess', state: 'playing', players: [] })!)
    if (isOver) leave(true)
    return () => leave()
  }, [isOver])
  return (
    <button type="button" onClick={() => navigate('/u/7')}>
      View profile
    </button>
  )
}

test.each([
  ['a running match, which the user would miss, shows no ad', false],
  ['a match that is over shows one', true],
])('looking at the opponent’s profile from %s', async (_, isOver) => {
  await signIn()
  shell.reply('AdiveryAds', 'preload', { answer: { ready: true } })
  shell.reply('AdiveryAds', 'play', { answer: { completed: true } })
  const limits = { minDwellSec: 0, dailyCap: null, cooldownSec: 0 }
  useAdsConfigStore.getState().set({ slots: { 'game.exit.interstitial': { enabled: true, chain: ['adivery'], params: limits } } })
  const [loaded, played] = [callsTo('preload'), callsTo('play')]
  await render(
    <MemoryRouter initialEntries={['/chess?match=5']}>
      <Routes>
        <Route path="/chess" element={<Match isOver={isOver} />} />
        <Route path="/u/:id" element={<h1>Reza</h1>} />
      </Routes>
      <GameExitWatch />
    </MemoryRouter>,
  )
  // The ad of the first case is still there for the second one.
  if (!isOver) await expect.poll(() => callsTo('preload')).toBe(loaded + 1)
  await pause(50)
  await page.getByRole('button', { name: 'View profile' }).click()
  await page.getByRole('heading', { name: 'Reza' }).element()
  await pause(200)
  expect(callsTo('play') - played).toBe(isOver ? 1 : 0)
})
