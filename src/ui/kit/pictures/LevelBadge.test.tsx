/*
 * Checks the badge by counting the SVG shapes that it draws. The selectors rely on exact radii and
 * attributes in `LevelBadge`, so a change to those must be made here too.
 */
import { expect, test } from 'vitest'
import { render } from 'vitest-browser-react'
import { LevelBadge } from './LevelBadge'

// The sizes lie on both sides of the limits of 26 and 40 px, while the level stays the same.
test('ornaments depend on the tier and the badge’s size', async () => {
  const { container } = await render(
    <>
      <LevelBadge level={34} size={24} />
      <LevelBadge level={34} size={30} />
      <LevelBadge level={34} size={44} />
    </>,
  )
  // All spokes are lines of a single path, so they count as 1, while each rivet is a circle of its
  // own.
  const drawn = [...container.querySelectorAll('svg')].map((badge) => ({
    rivets: badge.querySelectorAll('circle[r="3.1"]').length,
    spokes: badge.querySelectorAll('path[stroke-linecap]').length,
  }))
  expect(drawn).toEqual([
    { rivets: 0, spokes: 0 },
    { rivets: 6, spokes: 0 },
    { rivets: 6, spokes: 1 },
  ])
})

// The rows fit one more dot for every ten levels above 80: 91 gives 1.1, rounded up to 2, and 150
// gives 7.
test.each([
  [81, 1],
  [91, 2],
  [150, 7],
  [200, 12],
])('the galaxy of level %i has %i bright dots', async (level, lit) => {
  const { container } = await render(<LevelBadge level={level} size={120} />)
  expect(container.querySelectorAll('circle[r="2"]')).toHaveLength(lit)
})

test('each badge has its own gradient ids', async () => {
  const { container } = await render(
    <>
      <LevelBadge level={4} />
      <LevelBadge level={74} />
    </>,
  )
  const ids = [...container.querySelectorAll('[id]')].map(({ id }) => id)
  // Two badges with three gradients each: metal, stone and shade.
  expect(new Set(ids).size).toBe(6)
})
