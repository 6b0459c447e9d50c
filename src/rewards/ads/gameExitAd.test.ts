import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { UserActivity } from '#/ui/navigation/interruptions/kinds'
import { giveLocalStorage } from '../../../dev/localStorage'
import { startOnPhone } from '../../../dev/shell/surroundings'

giveLocalStorage()
// On a busy machine, the events are sent before the last test ends.
vi.stubGlobal('fetch', async () => new Response('{}'))
const NOW = new Date(2026, 11, 23, 12).getTime()
beforeEach(() => void vi.useFakeTimers({ now: NOW, toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

const params = { minDwellSec: 30, dailyCap: 3, cooldownSec: 300 }
const today = { day: '2026-12-23', today: 3, lastAt: NOW - 3_600_000 }

interface Exit {
  when: string
  shows: boolean
  params?: object
  gap?: object
  dwell?: number
  gold?: boolean
  activity?: UserActivity
  /** The ad network has no ad ready before the user leaves. */
  isLate?: boolean
  completed?: boolean
  phone?: Parameters<typeof startOnPhone>[0]
}

test.each<Exit>([
  { when: 'after the minimum time', shows: true },
  { when: 'and closing the ad early', shows: true, completed: false },
  { when: 'before an ad has loaded', shows: false, isLate: true },
  { when: 'after a short visit', shows: false, dwell: 20 },
  { when: 'as a gold member', shows: false, gold: true },
  { when: 'for another match', shows: false, activity: 'play' },
  { when: 'without an ad network', shows: false, phone: { AdiveryAds: null } },
  { when: 'when all of today’s ads were shown', shows: false, gap: today },
  { when: 'when yesterday’s were', shows: true, gap: { ...today, day: '2026-12-22' } },
  { when: 'without a daily limit', shows: true, gap: today, params: { ...params, dailyCap: null } },
  { when: 'a second before the next ad is allowed', shows: false, gap: { lastAt: NOW - 299_000 } },
  { when: 'as soon as the next ad is allowed', shows: true, gap: { lastAt: NOW - 300_000 } },
  { when: 'if the pause between ads is unknown', shows: false, params: { minDwellSec: 30, dailyCap: 3 } },
])(
  'leaving the games $when shows an ad: $shows',
  async ({
    shows,
    params: caseParams = params,
    gap = {},
    dwell = 30,
    gold = false,
    activity = 'browse',
    isLate,
    completed = true,
    phone,
  }) => {
    const shell = startOnPhone(phone)
    shell.reply('AdiveryAds', 'play', { answer: { completed } })
    const { loadGameExitAd, showGameExitInterstitial } = await import('#/games/tab/gameExitAd')
    const { useAdGapStore } = await import('./adGapStore')
    const { setUserActivity } = await import('#/ui/navigation/interruptions/whenFree')
    setUserActivity(activity)
    useAdGapStore.setState({ today: 0, lastAt: 0, seen: 0, ...gap })
    const slot = 'game.exit.interstitial'
    const config = { enabled: { [slot]: true }, params: { [slot]: { ...caseParams } }, rewards: {}, gold }
    if (!isLate) await loadGameExitAd(config)
    await showGameExitInterstitial(config, dwell * 1000)
    expect(shell.calls.some(({ method }) => method === 'play')).toBe(shows)
    expect(useAdGapStore.getState().seen).toBe(shows ? 1 : 0)
  },
)

test('an ad that couldn’t be loaded isn’t counted', async () => {
  const shell = startOnPhone()
  shell.reply('AdiveryAds', 'play', { error: 'no fill' })
  const { loadGameExitAd, showGameExitInterstitial } = await import('#/games/tab/gameExitAd')
  const { useAdGapStore } = await import('./adGapStore')
  useAdGapStore.setState({ today: 0, lastAt: 0, seen: 0 })
  const slot = 'game.exit.interstitial'
  const config = { enabled: { [slot]: true }, params: { [slot]: params }, rewards: {}, gold: false }
  await loadGameExitAd(config)
  await showGameExitInterstitial(config)
  expect(shell.calls.some(({ method }) => method === 'play')).toBe(true)
  expect(useAdGapStore.getState()).toMatchObject({ seen: 0, lastAt: 0 })
})

test('switching from one game to another doesn’t count as leaving the games', async () => {
  startOnPhone()
  const { isGameArea } = await import('#/games/tab/gameExitAd')
  const inside = [
    '/game',
    '/ludo/lobby',
    '/nard',
    '/yahtzee',
    '/football/lobby',
    '/chess/bot',
    '/wheel',
    '/cup/7',
    '/games/ludo',
    '/shop',
    '/ranking',
  ]
  expect(inside.filter((path) => !isGameArea(path))).toEqual([])
  expect(['/', '/messages', '/games-of-chance', '/me'].filter(isGameArea)).toEqual([])
})
