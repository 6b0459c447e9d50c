import { describe, expect, test } from 'vitest'
import { EMPTY_PERSON } from '#/people/person'
import type { Post } from '../post'
import { tokenAt } from './captionToken'
import { clampCrop, dragCrop, visibleRegion } from './cut'
import { beginEditing, changesOf, type Editing } from './editing'
import { finishedPoll, pollError, withOption, withoutOption } from './poll'
import { targetVideoBitrate } from './transcodeVideo'
import { toStoredRegion } from './writePictures'

describe('the part of a picture that a frame shows', () => {
  test.each([
    ['a wide picture loses its sides', [1000, 500, 0.8, undefined], [300, 0, 400, 500]],
    ['a tall picture loses its top and bottom', [400, 1000, 0.8, undefined], [0, 250, 400, 500]],
    ['at double size, a quarter of the picture is visible', [400, 500, 0.8, { zoom: 2, x: 0, y: 0 }], [100, 125, 200, 250]],
    ['a picture that was moved to the right shows its left edge', [400, 500, 0.8, { zoom: 2, x: 0.5, y: 0 }], [0, 125, 200, 250]],
    ['a picture can’t be moved beyond its edge', [400, 500, 0.8, { zoom: 2, x: 9, y: -9 }], [0, 250, 200, 250]],
  ] as const)('%s', (_, [width, height, shape, crop], region) => {
    const { left, top, ...size } = visibleRegion(width, height, shape, crop)
    expect([left, top, size.width, size.height].map(Math.round)).toEqual(region)
  })

  test.each([
    ['without rotation', 0, false, [0, 0, 60, 100]],
    ['turned to the right', 90, false, [0, 140, 100, 60]],
    ['upside down', 180, false, [340, 100, 60, 100]],
    ['turned to the left', 270, false, [300, 0, 100, 60]],
    ['as a mirror image', 0, true, [340, 0, 60, 100]],
  ] as const)('the top left corner in a clip filmed %s', (_, rotation, flip, region) => {
    const seen = rotation % 180 ? { width: 200, height: 400 } : { width: 400, height: 200 }
    const { left, top, width, height } = toStoredRegion({ left: 0, top: 0, width: 60, height: 100 }, seen, { rotation, flip })
    expect([left, top, width, height]).toEqual(region)
  })

  test('a part at the edge of a clip doesn’t reach beyond it', () => {
    const whole = { width: 1280, height: 720 }
    const { left, width } = toStoredRegion({ left: 875, top: 0, width: 405, height: 720 }, whole, { rotation: 0, flip: false })
    expect(left + width).toBe(1280)
  })

  test.each([
    ['to the right, it shows the left edge', 1, 900, [0, 0, 400, 500]],
    ['to the left, it shows the right edge', 1, -900, [600, 0, 400, 500]],
    ['a little, it moves with the finger', 1, 40, [200, 0, 400, 500]],
    ['at double size, it moves half as far', 2, 40, [350, 125, 200, 250]],
    ['at double size, it still reaches the edge', 2, 900, [0, 125, 200, 250]],
  ] as const)('a wide picture is dragged: %s', (_, zoom, by, region) => {
    const crop = dragCrop({ zoom, x: 0, y: 0 }, { x: by, y: by }, { width: 160, height: 200 }, 2)
    const { left, top, width, height } = visibleRegion(1000, 500, 0.8, { ...crop, y: 0 })
    expect([left, top, width, height].map(Math.round)).toEqual(region)
  })

  test('a picture that isn’t enlarged can’t be shifted', () => {
    expect(clampCrop({ zoom: 0.4, x: 0.5, y: -0.2 })).toEqual({ zoom: 1, x: 0, y: 0 })
  })
})

test.each([
  [720, 1280, 2_000_000],
  [360, 640, 800_000],
  [1080, 1920, 3_674_235],
])('a video of %i by %i gets %i bit/s', (width, height, bits) => expect(targetVideoBitrate(width, height)).toBe(bits))

test.each([
  ['سلام #شب', { kind: 'tag', at: 5, query: 'شب' }],
  ['#', { kind: 'tag', at: 0, query: '' }],
  ['a @sara.k', { kind: 'mention', at: 2, query: 'sara.k' }],
  ['a#b', null],
  ['#one ', null],
])('%s', (text, token) => expect(tokenAt(text, text.length)).toEqual(token))

test.each([
  ['switched on and left empty', '', ['', ''], null, undefined],
  ['options without a question', ' ', ['a', 'b'], 'needQuestion', undefined],
  ['one option', 'which?', ['a', ' '], 'short', undefined],
  ['whole', ' which? ', ['a', '', 'b'], null, { question: 'which?', options: ['a', 'b'] }],
] as const)('a poll: %s', (_, question, options, error, published) => {
  const poll = { on: true, question, options }
  expect([pollError(poll), finishedPoll(poll)]).toEqual([error, published])
})

test('a poll gets new rows, up to four', () => {
  const typeOption = (options: string[]) => withOption({ on: true, question: '', options }, options.length - 1, 'x')
  expect([typeOption(['a', '']), typeOption(['a', 'b', 'c', ''])]).toEqual([
    ['a', 'x', ''],
    ['a', 'b', 'c', 'x'],
  ])
  expect(withoutOption({ on: true, question: '', options: ['a', 'b', 'c', 'd'] }, 1)).toEqual(['a', 'c', 'd', ''])
})

describe('the changes to an edited post', () => {
  const friends = [7, 8].map((id) => ({ ...EMPTY_PERSON, id }))
  const post = {
    id: 1,
    src: 'a',
    caption: 'hello',
    media: [{ src: 'a' }, { src: 'b' }, { src: 'c' }],
    mediaIds: [1, 2, 3],
    allowComments: true,
    tags: friends,
    vote: {
      ask: 'which?',
      options: [
        { label: 'x', votes: 0 },
        { label: 'y', votes: 0 },
      ],
    },
  } as unknown as Post
  const voted = { ...post, vote: { ...post.vote!, options: post.vote!.options.map((option) => ({ ...option, votes: 2 })) } }
  const poll = beginEditing(post).poll

  test('there is a row for another option until the first vote', () =>
    expect([post, voted].map((edited) => beginEditing(edited).poll.options)).toEqual([
      ['x', 'y', ''],
      ['x', 'y'],
    ]))

  test.each<[string, Post, (form: Editing) => Partial<Editing>, object]>([
    ['spaces around the caption don’t count', post, () => ({ caption: ' hello ' }), {}],
    ['another order of the tagged people doesn’t count', post, () => ({ tags: friends.toReversed() }), {}],
    ['swapped frames are sent as a new order', post, ({ frames: [a, b, c] }) => ({ frames: [b!, a!, c!] }), { keep: [2, 1, 3] }],
    ['a removed poll is sent as an empty list', post, () => ({ poll: { ...poll, on: false } }), { vote: [] }],
    [
      'after the first votes, only the poll’s question can change',
      voted,
      () => ({ poll: { ...poll, question: 'who?', options: ['z', 'w'] } }),
      { voteQuestion: 'who?' },
    ],
    ['no place', post, () => ({ place: undefined, cityId: null }), { cityId: null }],
    [
      'a new poll needs no question',
      { ...post, vote: undefined },
      () => ({ poll: { on: true, question: '', options: ['a', 'b'] } }),
      { vote: ['a', 'b'] },
    ],
  ])('%s', (_, before, change, changes) => {
    const form = beginEditing(before)
    expect(changesOf(before, { ...form, ...change(form) })).toEqual(changes)
  })
})
