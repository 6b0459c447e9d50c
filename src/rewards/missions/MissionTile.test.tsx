import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import { setLocale } from '#/core/i18n/locale'
import { flyRewards } from '../walletFlight'
import { MissionRow } from './MissionRow'
import { MissionTile } from './MissionTile'
import type { MissionCard } from './missionCards'
import { ONCE_MISSIONS } from './missions'

const mission = { ...ONCE_MISSIONS[0]!, reward: [{ kind: 'coin', amount: 60 } as const, { kind: 'gem', amount: 0 } as const] }
const done: MissionCard = {
  mission,
  status: 'done',
  progress: 1,
  cooling: 0,
  claim: null,
  lockedLevel: null,
  fresh: false,
  mailed: false,
}

function Tile({ onClaim }: { onClaim: () => void }) {
  const [claimed, setClaimed] = useState(false)
  function claim(_: unknown, from: Element): void {
    onClaim()
    flyRewards(from, mission.reward)
    setClaimed(true)
  }
  return <MissionTile card={{ ...done, claim: claimed ? null : 'open' }} onClaim={claim} onAct={onClaim} onStart={onClaim} />
}

test('a reward that can’t be paid at this moment isn’t offered', async () => {
  setLocale('en')
  const onClaim = vi.fn()
  for (const claim of ['offline', 'sending'] as const) {
    const { unmount } = await render(<MissionTile card={{ ...done, claim }} onClaim={onClaim} onAct={onClaim} onStart={onClaim} />)
    const tile = page.getByRole('button')
    await expect.element(tile).toHaveAttribute('aria-disabled', 'true')
    ;(tile.element() as HTMLElement).click()
    await unmount()
  }
  expect(onClaim).not.toHaveBeenCalled()
})

test('a mission isn’t in review while its code waits to be used, and the code can be seen again', async () => {
  setLocale('en')
  const give = ONCE_MISSIONS.find(({ id }) => id === 'partner.give')!
  await render(<MissionTile card={{ ...done, mission: give, status: 'pending' }} onClaim={vi.fn()} onAct={vi.fn()} onStart={vi.fn()} />)
  await expect.element(page.getByRole('button')).toHaveTextContent(/Not confirmed yet.*See it again/)
})

test('a review that is being checked can’t be sent again', async () => {
  setLocale('en')
  const onAct = vi.fn()
  const review = ONCE_MISSIONS.find(({ id }) => id === 'bazaar.review')!
  const props = { card: { ...done, mission: review, status: 'pending' as const }, onClaim: onAct, onAct, onStart: onAct }
  await render(<MissionRow {...props} />)
  expect(page.getByRole('button').query()).toBeNull()
  await render(<MissionTile {...props} />)
  ;(page.getByRole('button').element() as HTMLElement).click()
  expect(onAct).not.toHaveBeenCalled()
})

test('a claimed mission keeps the focus, and screen readers announce its reward', async () => {
  setLocale('en')
  const onClaim = vi.fn()
  await render(<Tile onClaim={onClaim} />)
  const tile = page.getByRole('button')
  ;(tile.element() as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  await expect.element(page.getByRole('status')).toHaveTextContent(/^60 coins added to your wallet$/)
  await expect.element(tile).toHaveFocus()
  await userEvent.keyboard('{Enter}')
  expect(onClaim).toHaveBeenCalledOnce()
})
