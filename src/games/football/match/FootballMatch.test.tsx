import { MemoryRouter, Route, Routes, useLocation } from 'react-router'
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { isMe } from '#/account/ownIdentity'
import { setLocale } from '#/core/i18n/locale'
import { isChannelSubscribed, startRealtime, watchUserChannel } from '#/core/realtime/socket'
import { touch } from '#/ui/kit/taps/finger.testing'
import { handleBack } from '#/ui/navigation/backStack'
import '#/ui/theme.css'
import { claimStandIn } from '../../../../dev/server/claimStandIn'
import { signInFriend } from '../../../../dev/server/signInFriend'
import { userChannel } from '../../platform/match/transport'
import { createRoom } from '../../platform/rooms/roomCalls'
import { sideOfSeat } from '../rules/footballState'
import { fitView, toScreen } from '../stage/pitchView'
import { FootballMatch } from './FootballMatch'

const { signIn } = claimStandIn()
setLocale('en')

let requestAsFriend: Awaited<ReturnType<typeof signInFriend>>
beforeAll(() => startRealtime())
beforeEach(async () => {
  watchUserChannel(await signIn())
  await vi.waitFor(() => expect(isChannelSubscribed(userChannel())).toBe(true))
  requestAsFriend = await signInFriend()
})

const Where = () => <output>{useLocation().pathname}</output>
const renderMatch = (address: string) =>
  render(
    <MemoryRouter initialEntries={[address]}>
      <div style={{ position: 'relative', height: 720, width: 360 }}>
        <Routes>
          <Route path="/football" element={<FootballMatch />} />
          <Route path="*" element={<Where />} />
        </Routes>
      </div>
    </MemoryRouter>,
  )

const heightOf = (bar: string) => document.querySelector<HTMLElement>(bar)!.offsetHeight

/** Pulls the user's keeper back and releases it, so that it flies up the pitch. */
async function shootKeeper(side: 'a' | 'b'): Promise<void> {
  const canvas = document.querySelector('canvas')!
  const { x, y, width, height } = canvas.getBoundingClientRect()
  const view = fitView(width, height, side, { top: heightOf('.fm-top'), bottom: heightOf('.fm-bottom') })
  const keeper = toScreen(view, side === 'a' ? 0.16 : 1.44, 0.5)
  const spot = document.createElement('i')
  spot.style.cssText = `position:fixed;pointer-events:none;left:${x + keeper.x}px;top:${y + keeper.y}px`
  document.body.append(spot)
  const finger = await touch(spot)
  spot.remove()
  await finger.move(0, 0.1 * view.s)
  await finger.move(0, 0.14 * view.s)
  await finger.lift()
}

test('a shot by touch reaches the opponent, and their resignation shows as a win', async () => {
  const { room } = await createRoom('football', null, true)
  const { match } = await requestAsFriend(`/games/rooms/${room!.id}/join`, {})
  const mySeat = isMe(match.players[0].user.id) ? 0 : 1
  const seat = 1 - mySeat
  await renderMatch(`/football?match=${match.id}&code=${match.code}`)
  await expect.element(page.getByRole('button', { name: 'Leave the game' })).toBeVisible()
  await expect.element(page.getByText(`#${room!.code}`)).toBeVisible()
  await vi.waitFor(
    async () => {
      const [{ data }, changes] = await Promise.all(['', '?since=0'].map((after) => requestAsFriend(`/games/matches/${match.id}${after}`)))
      if (data.pitch.turn === sideOfSeat(seat))
        await requestAsFriend(`/games/football/matches/${match.id}/shot`, { disc: 0, ix: 900, iy: 0, version: data.version })
      else await shootKeeper(sideOfSeat(mySeat))
      expect(changes.data.events).toContainEqual(expect.objectContaining({ seat: mySeat, kind: 'shot', disc: 0 }))
    },
    { interval: 700 },
  )
  await requestAsFriend(`/games/football/matches/${match.id}/leave`, {})
  await expect.element(page.getByRole('heading', { name: 'You won' })).toBeVisible()
  await expect.element(page.getByText(/stopped playing/)).toBeVisible()
  await page.getByRole('button', { name: 'Back' }).click()
  await expect.element(page.getByText('/football/lobby')).toBeVisible()
})

test('a match that doesn’t exist leads to the games page', async () => {
  await renderMatch('/football?match=999999')
  await expect.element(page.getByText('/game')).toBeVisible()
})

test('back closes the sheet that the user opened from a player’s menu, and doesn’t ask to leave the match', async () => {
  const { room } = await createRoom('football', null, true)
  const { match } = await requestAsFriend(`/games/rooms/${room!.id}/join`, {})
  await renderMatch(`/football?match=${match.id}`)
  await page.getByRole('button', { name: /^Options for/ }).click()
  await page.getByRole('button', { name: 'Report player' }).click()
  await expect.element(page.getByRole('dialog', { name: 'Report player' })).toBeVisible()
  handleBack()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
})
