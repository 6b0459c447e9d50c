import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { catchRethrownBugs } from '#/lib/rethrowBug.testing'
import { clearAlert, currentAlert, pushAlert } from '#/ui/kit/notices/alertStore'
import { type Interruption, nextInterruption } from './kinds'
import { setUserActivity, startOverlayActivity, useSheetQueue, whenFree } from './whenFree'

let shown: string[] = []
const queueText = (kind: Interruption, says: string = kind) => whenFree(kind, () => shown.push(says))
const waiting = (...kinds: Interruption[]) => ({ waiting: kinds.map((kind) => ({ kind })) })
const advanceTime = (ms: number) => vi.advanceTimersByTimeAsync(ms)

beforeEach(() => {
  vi.useFakeTimers()
  shown = []
})
afterEach(async () => {
  clearAlert()
  setUserActivity('browse')
  await advanceTime(200_000)
  useSheetQueue.setState({ shownThisVisit: [] })
  vi.useRealTimers()
})

test.each([
  ['browse', ['newMatch', 'news', 'warning', 'invite', 'gift', 'visits', 'update']],
  ['read', ['newMatch', 'news', 'warning', 'visits']],
  ['talk', ['newMatch', 'news', 'warning']],
  ['watch', ['newMatch', 'news', 'warning']],
  ['make', []],
  ['play', []],
] as const)('allowed interruptions while the user’s activity is “%s”', async (activity, expected) => {
  setUserActivity(activity)
  const cancel = (['newMatch', 'news', 'warning', 'invite', 'gift', 'visits', 'update'] as const).map((kind) => queueText(kind))
  await advanceTime(200_000)
  expect(shown).toEqual(expected)
  for (const stop of cancel) stop()
})

test('messages from people may follow each other quickly, and less urgent ones come a minute later', async () => {
  for (const kind of ['badgeNotice', 'gift', 'newMatch', 'news'] as const) queueText(kind)
  await advanceTime(0)
  // Nothing else was waiting yet.
  expect(shown).toEqual(['badgeNotice'])
  await advanceTime(1200)
  expect(shown).toEqual(['badgeNotice', 'newMatch'])
  await advanceTime(1200)
  expect(shown).toEqual(['badgeNotice', 'newMatch', 'news'])
  await advanceTime(59_000)
  expect(shown).toHaveLength(3)
  await advanceTime(1000)
  expect(shown).toEqual(['badgeNotice', 'newMatch', 'news', 'gift'])
})

test('nothing replaces a notice, and of several visits only the latest is announced', async () => {
  pushAlert({ id: 'copied', title: 'Copied' })
  queueText('visits', 'one visit')
  queueText('visits', 'two visits')
  queueText('news')()
  await advanceTime(60_000)
  expect(shown).toEqual([])
  clearAlert()
  await advanceTime(600)
  expect(shown).toEqual(['two visits'])
})

test('a notice that shows once per visit doesn’t show again if another of its kind comes meanwhile', async () => {
  queueText('visits', 'first')
  const cancel = queueText('visits', 'second')
  await advanceTime(200_000)
  expect(shown).toEqual(['first'])
  cancel()
})

test.each([
  ['a match', () => setUserActivity('play'), false],
  ['a camera', () => setUserActivity('make'), false],
  ['a game that covers the page', () => onTestFinished(startOverlayActivity('play')), false],
  ['a conversation', () => setUserActivity('talk'), true],
])('when %s begins, a notice that is showing stays: %s', (_, begin, stays) => {
  pushAlert({ id: 'copied', title: 'Copied' })
  begin()
  expect(currentAlert() !== null).toBe(stays)
})

test('no sheet opens while the user is reading, but notices from people still show', () => {
  const scene = { ...useSheetQueue.getState(), ...waiting('badgeSheet', 'news'), isScrolled: true }
  expect(nextInterruption(scene)).toBe('news')
  expect(nextInterruption({ ...scene, ...waiting('badgeSheet') })).toBeNull()
  expect(nextInterruption({ ...scene, ...waiting('badgeSheet'), isScrolled: false })).toBe('badgeSheet')
})

test('a user who waits for an upload sees messages from people, and the gift afterwards', async () => {
  const arrived = startOverlayActivity('wait')
  queueText('gift')
  queueText('news')
  await advanceTime(60_000)
  expect(shown).toEqual(['news'])
  arrived()
  await advanceTime(0)
  expect(shown).toEqual(['news', 'gift'])
})

test('a started match waits only for the end of a touch, because its clock runs', () => {
  const scene = {
    ...useSheetQueue.getState(),
    ...waiting('gift', 'gameStarted'),
    current: 'gift',
    isCovered: true,
    hasAlert: true,
    over: ['hold'],
  } as const
  expect(nextInterruption(scene)).toBe('gameStarted')
  expect(nextInterruption({ ...scene, isTouched: true })).toBe('gift')
  // A touch on its button doesn't close it.
  expect(nextInterruption({ ...scene, isTouched: true, current: 'gameStarted' })).toBe('gameStarted')
  // A match that has begun under a forced update can be played.
  expect(nextInterruption({ ...scene, ...waiting('mustUpdate'), current: 'mustUpdate', over: ['hold', 'play'] })).toBeNull()
  // Interruptions that were waiting when a link opened a quiz wait until it is over.
  expect(nextInterruption({ ...scene, ...waiting('gift'), over: ['play'] })).toBeNull()
})

test('a question stays until it is answered', async () => {
  let answerQuestion = () => {}
  whenFree('permission', () => new Promise<void>((resolve) => (answerQuestion = resolve)))
  queueText('newMatch')
  await advanceTime(10_000)
  expect(shown).toEqual([])
  answerQuestion()
  await advanceTime(1200)
  expect(shown).toEqual(['newMatch'])
})

test('an interruption lasts until the sheet that it has opened is closed', async () => {
  onTestFinished(() => useSheetQueue.setState({ isCovered: false }))
  // The sheet's code loads first.
  whenFree('invite', () => void setTimeout(() => useSheetQueue.setState({ isCovered: true }), 300))
  await advanceTime(100_000)
  expect(useSheetQueue.getState().current).toBe('invite')
  useSheetQueue.setState({ isCovered: false })
  await advanceTime(0)
  expect(useSheetQueue.getState().current).toBeNull()
})

test('a question that is never answered doesn’t block others for ever', async () => {
  whenFree('permission', () => new Promise(() => {}))
  queueText('newMatch')
  await advanceTime(59_000)
  expect(shown).toEqual([])
  await advanceTime(2200)
  expect(shown).toEqual(['newMatch'])
})

test('an interruption whose sheet has disappeared doesn’t silence others for ever', async () => {
  useSheetQueue.setState({ ...waiting('reward'), current: 'reward' })
  queueText('news')
  await advanceTime(60_000)
  expect(shown).toEqual([])
  await advanceTime(70_000)
  expect(shown).toEqual(['news'])
})

test('while the user writes in a conversation, notices may come, but nothing that covers it', () => {
  const scene = { ...useSheetQueue.getState(), activity: 'talk', isWriting: true } as const
  expect(nextInterruption({ ...scene, ...waiting('warning', 'result') })).toBeNull()
  expect(nextInterruption({ ...scene, ...waiting('warning', 'news') })).toBe('news')
})

test('several results appear afterwards, one after the other, and the same one only once', async () => {
  setUserActivity('play')
  const showCard = () => shown.push('card')
  for (const about of ['star', 'refusal']) queueText('result', about)
  for (let times = 0; times < 2; times++) whenFree('result', showCard)
  await advanceTime(60_000)
  expect(shown).toEqual([])
  setUserActivity('browse')
  expect(shown).toEqual(['star'])
  await advanceTime(1200)
  expect(shown).toEqual(['star', 'refusal'])
  await advanceTime(60_000)
  expect(shown).toEqual(['star', 'refusal', 'card'])
})

test('a notice from before the first page stays, and activities that begin later clear notices', async () => {
  vi.resetModules()
  const [turns, alerts] = [await import('./whenFree'), await import('#/ui/kit/notices/alertStore')]
  const isTold = () => alerts.currentAlert() !== null
  alerts.pushAlert({ id: 'gone', title: 'This game isn’t there any more' })
  turns.setUserActivity('play')
  expect(isTold()).toBe(true)
  turns.setUserActivity('browse')
  turns.setUserActivity('play')
  expect(isTold()).toBe(false)
})

test('a bug in what opens by itself reaches the crash reporter, and what waits still opens', async () => {
  const bugs = catchRethrownBugs()
  const bug = new TypeError('Cannot read properties of undefined')
  whenFree('newMatch', () => Promise.reject(bug))
  queueText('news')
  await advanceTime(200_000)
  expect([bugs, shown]).toEqual([[bug], ['news']])
})
