/*
 * Walks each settings screen with the Tab key in a browser and compares the controls reached with
 * those in the document. The code of the screens is loaded once, and each test signs in first. One
 * test per path then renders the screen, waits until it has settled, tabs through it and checks
 * the names.
 */
import { MemoryRouter } from 'react-router'
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { render } from 'vitest-browser-react'
import '#/ui/theme.css'
import { screens } from '#/app/routes'
import { setLocale } from '#/core/i18n/locale'
import { claimStandIn } from '../../../dev/server/claimStandIn'

const { signIn } = claimStandIn()
beforeEach(async () => {
  setLocale('en')
  await signIn()
})

const STOPS = 'button, input, textarea, summary, a[href]'
/**
 * Tab skips controls that are disabled, hidden or have a negative tabIndex, so they don't count.
 */
const stopsOf = (root: Element) =>
  [...root.querySelectorAll<HTMLElement>(STOPS)].filter(
    (stop) => stop.tabIndex >= 0 && !stop.matches(':disabled') && stop.checkVisibility(),
  )
const nameOf = (stop: HTMLElement) =>
  stop.getAttribute('aria-label') ?? (('labels' in stop && (stop as HTMLInputElement).labels?.[0]) || stop).textContent?.trim() ?? ''

/**
 * Paths with a parameter, digit or hyphen don't match.
 */
const settings = screens.filter(({ path }) => /^\/settings(\/[a-z]+)*$/.test(path))
const paths = settings.map(({ path }) => path)
beforeAll(() => Promise.all(settings.map(({ load }) => load())), 120_000)

test.each(paths)('%s: the Tab key reaches all controls in order, and each has a unique name', async (path) => {
  const { Content } = settings.find((screen) => screen.path === path)!
  const { container, unmount } = await render(
    <MemoryRouter initialEntries={[path]}>
      <Content page={{ current: document.body }} />
    </MemoryRouter>,
  )
  await expect.poll(() => container.querySelector('h1')?.textContent).toBeTruthy()
  await expect.poll(() => container.querySelector('[aria-busy="true"]')).toBeNull()

  const seen: HTMLElement[] = []
  const tabThrough = async () => {
    // Emptied in place, because the walk may be repeated and the name check reads the last one.
    seen.length = 0
    ;(document.activeElement as HTMLElement | null)?.blur()
    stopsOf(container)[0]!.focus()
    for (let left = stopsOf(container).length; left > 0; left--) {
      seen.push(document.activeElement as HTMLElement)
      await userEvent.keyboard('{Tab}')
    }
    return seen.map(nameOf)
  }
  // A response of the server may add a row during the walk.
  await expect.poll(async () => (await tabThrough()).join(' | ') === stopsOf(container).map(nameOf).join(' | ')).toBe(true)
  const names = seen.map(nameOf)
  // Keeps empty names and repeats: in Back, Save, Back, the third is reported.
  expect(names.filter((name, k) => !name || names.indexOf(name) !== k)).toEqual([])
  await unmount()
})
