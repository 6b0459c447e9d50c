import { expect, test } from 'vitest'
import { speedFrom } from './speedFrom'

type Place = [at: number, x: number]
/** The browser sets the time of an event itself, so the test has to override it. */
const move = ([at, clientX]: Place, coalescedEvents: PointerEvent[] = []) =>
  Object.defineProperty(new PointerEvent('pointermove', { clientX, coalescedEvents }), 'timeStamp', { value: at })

test.each<[how: string, heard: Place[], from: Place]>([
  [
    'in time',
    [
      [108, 10],
      [116, 20],
    ],
    [100, 0],
  ],
  [
    'late, with a slow start and a fast end',
    [
      [300, 60],
      [600, 100],
      [608, 90],
      [616, 70],
      [624, 50],
    ],
    [608, 90],
  ],
  [
    'late, with a fast start and a pause at the end',
    [
      [130, 90],
      [160, 100],
      [300, 100],
      [316, 100],
    ],
    [300, 100],
  ],
])('a movement reported %s', (_, heard, from) => {
  const places = heard.map((place) => move(place))
  const { timeStamp, clientX } = speedFrom(move(heard.at(-1)!, places), move([100, 0]))
  expect([timeStamp, clientX]).toEqual(from)
})
