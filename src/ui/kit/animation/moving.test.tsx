import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { render } from 'vitest-browser-react'
import { AnimatePresence } from './AnimatePresence'
import { animate, eased } from './animate'
import { motion } from './motion'
import { type MotionValue, motionValue } from './motionValue'
import { fade, riseIn, stagger } from './transitions'
import { useMotionValueEvent, useSpring, useTransform } from './useMotionValue'

const AWAY = { opacity: 0, y: 10 }
const HERE = { opacity: 1, y: 0 }
const names = () => [...document.querySelectorAll('[data-name]')].map((element) => element.textContent)
/** Finishes all running animations at once. */
const finish = () => {
  for (const animation of document.getAnimations()) animation.finish()
}

let show: (name: string | null) => void
function Exchange({ mode, onGone }: { mode?: 'sync' | 'wait' | 'popLayout'; onGone?: () => void }) {
  'use no memo' // It assigns variables of the test.
  const [name, setName] = useState<string | null>('first')
  show = setName
  return (
    <div style={{ position: 'relative' }}>
      <AnimatePresence mode={mode} initial={false} onExitComplete={onGone}>
        {name && (
          <motion.div key={name} data-name initial={AWAY} animate={HERE} exit={AWAY} transition={{ duration: 60 }}>
            {name}
          </motion.div>
        )}
      </AnimatePresence>
    </div>
  )
}

test.each([
  ['sync', ['first', 'second'], 'static'],
  ['popLayout', ['first', 'second'], 'absolute'],
  ['wait', ['first'], 'static'],
] as const)('one child replaces another (%s): the old one stays until its exit animation has ended', async (mode, meanwhile, position) => {
  const gone = vi.fn()
  await render(<Exchange mode={mode} onGone={gone} />)
  // Children that exist from the start appear without an animation.
  expect(document.getAnimations()).toEqual([])
  show('second')
  await expect.poll(() => document.getAnimations()).not.toEqual([])
  expect(names()).toEqual(meanwhile)
  await expect.poll(() => getComputedStyle(document.querySelector('[data-name]')!).position).toBe(position)
  expect(gone).not.toHaveBeenCalled()
  finish()
  await expect.poll(names).toEqual(['second'])
  expect(gone).toHaveBeenCalledTimes(1)
})

test('a child that returns during its exit animation stays', async () => {
  const gone = vi.fn()
  await render(<Exchange onGone={gone} />)
  show(null)
  await expect.poll(() => document.getAnimations()).toHaveLength(2)
  show('first')
  await expect.poll(() => document.querySelector<HTMLElement>('[data-name]')!.style.opacity).toBe('1')
  finish()
  await new Promise(requestAnimationFrame)
  expect(names()).toEqual(['first'])
  expect(gone).not.toHaveBeenCalled()
})

test('a child that returns at the end of its exit animation can leave again', async () => {
  const gone = vi.fn().mockImplementationOnce(() => show('first'))
  await render(<Exchange onGone={gone} />)
  for (const times of [1, 2]) {
    show(null)
    const finishAndCount = () => {
      finish()
      return gone.mock.calls.length
    }
    await expect.poll(finishAndCount).toBe(times)
  }
  await expect.poll(names).toEqual([])
})

let drawn = 0
let again: () => void
function Box({ by }: { by: MotionValue<number> }) {
  'use no memo' // It assigns variables of the test.
  const [, draw] = useState(0)
  again = () => draw((times) => times + 1)
  drawn++
  const double = useTransform(() => by.get() * 2)
  return <motion.div data-testid="box" style={{ x: by, y: double, width: 10 }} />
}

test('a value moves an element without React, and a later render doesn’t change its position', async () => {
  const x = motionValue(0)
  const { getByTestId } = await render(<Box by={x} />)
  const transform = () => (getByTestId('box').element() as HTMLElement).style.transform
  expect(transform()).toBe('none')
  const before = drawn
  await animate(x, 30, { duration: 0.05 })
  await expect.poll(transform).toBe('translateX(30px) translateY(60px)')
  expect(drawn).toBe(before)
  again()
  x.jump(0)
  await expect.poll(transform).toBe('none')
  again()
  await new Promise(requestAnimationFrame)
  expect(transform()).toBe('none')
})

test('a stopped animation keeps its current value, and code that waits for it continues', async () => {
  const value = motionValue(0)
  const run = animate(value, 100, { duration: 60 })
  await expect.poll(value.get).toBeGreaterThan(0)
  run.stop()
  await run
  const here = value.get()
  await new Promise(requestAnimationFrame)
  await new Promise(requestAnimationFrame)
  expect(value.get()).toBe(here)
  // A new animation replaces the previous one.
  animate(value, 100, { duration: 60 })
  await animate(value, -5, { duration: 0.02 })
  expect(value.get()).toBe(-5)
})

const way: number[] = []
function Follower({ aim }: { aim: MotionValue<number> }) {
  const value = useSpring(aim, { stiffness: 600, damping: 12 })
  useMotionValueEvent(value, 'change', (now) => way.push(now))
  return null
}

test('a spring follows its target, swings beyond it if it is loose, and comes to rest there', async () => {
  const aim = motionValue(0)
  await render(<Follower aim={aim} />)
  aim.set(1)
  await expect.poll(() => way.at(-1)).toBe(1)
  expect(Math.max(...way)).toBeGreaterThan(1.3)
  expect(eased([0.42, 0, 0.58, 1], 0.5)).toBeCloseTo(0.5)
})

test('children use the variant of their parent, one after another', async () => {
  await render(
    <motion.ul variants={stagger(0.5)} initial="hidden" animate="show">
      <motion.li variants={riseIn}>one</motion.li>
      <motion.li variants={fade}>two</motion.li>
    </motion.ul>,
  )
  const delays = document.getAnimations().map(({ effect }) => effect!.getTiming().delay)
  expect([...new Set(delays)]).toEqual([0, 500])
})
