import { bench } from 'vitest'
import { mulberry32 } from '#/lib/mulberry32'
import { applyShotLocally, newFootballState } from './footballState'
import { quantizeShot } from './impulse'

const random = mulberry32(7)
let state = newFootballState('a')

// While the user aims, each frame of 16 ms simulates a shot. A cheap phone is about eight times slower than a desktop.
bench('a whole shot at full strength', () => {
  const angle = random() * 2 * Math.PI
  const { ix, iy } = quantizeShot({ x: Math.cos(angle), y: Math.sin(angle) }, 1)
  state = applyShotLocally(state, state.turn!, Math.floor(random() * 5), ix, iy).state
})
