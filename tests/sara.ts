import { personOf } from '../dev/server/routes/people'
import { openApp } from './app'

interface SaraOptions extends Pick<NonNullable<Parameters<typeof openApp>[0]>, 'town' | 'size' | 'letters' | 'lang' | 'before'> {
  /** Servers differ in how they send some values. True selects the less common way. */
  isOdd?: boolean
  /** The username of a resident who takes Sara's place. */
  who?: string
}

/** Opens the app for a user with an account. `go` opens one of its screens. */
export async function openAsSara({ isOdd = false, who, ...options }: SaraOptions = {}) {
  const app = await openApp(options)
  const { page, origin } = app
  const { world } = app.standIn
  world.isOdd = isOdd
  const gold = isOdd ? { gold_until: Date.now() + 9e8 } : {}
  const me = who
    ? personOf(app.standIn, who)
    : world.addUser({ name: 'Sara', email: 'sara@example.com', me: { birth_date: '1999-04-07', gender: 'w', ...gold } })
  const { token, refresh_token } = world.issueTokens(me, 'her phone')
  const entries = {
    'kv.token': token,
    'kv.refresh': refresh_token,
    'kv.session': JSON.stringify({ state: { userId: String(me.id) }, version: 0 }),
    'kv.quickstart': '{"state":{"dismissed":true},"version":0}',
  }
  await page.evaluate((all) => Object.assign(localStorage, all), entries)
  const refused: string[] = []
  page.on('response', (reply) => {
    if (reply.status() >= 400 && reply.url().includes('/v1/')) refused.push(`${reply.status()} ${reply.url()}`)
  })
  await page.goto(origin)
  await page.getByRole('navigation').waitFor()
  const go = (path: string) =>
    page.evaluate((to) => {
      history.pushState({ key: to }, '', to)
      dispatchEvent(new PopStateEvent('popstate'))
    }, path)
  return { ...app, me, refused, go }
}

/** Each screen, with a text that can only come from the server. */
const SCREENS: Record<string, string | RegExp> = {
  '/': /in tune/,
  '/messages': /waiting for your reply/,
  '/game': 'Your seat',
  '/me': 'Views today',
  '/notifications': 'Welcome to Kivora',
  '/missions': /\d of \d/,
  '/wheel': 'Spin for free',
  '/cup': 'Enter this cup',
  '/tournaments': 'Evening ludo cup',
  '/challenges': 'Win three games of Ludo',
  '/ranking': /\d wins/,
  '/me/gifts': /Received · [1-9]/,
  '/me/badges': /[1-9] of 5\d/,
  '/settings/wallet': 'Welcome gift',
  '/settings/support': 'Common questions',
  '/shop': /You own \d+ of/,
  '/style': 'Owned',
  '/games/chess': /\d ratings/,
  '/game/next': 'Hokm',
}

/** Opens all screens, and calls `look` when each of them has loaded. */
export async function eachScreen({ page, go }: Awaited<ReturnType<typeof openAsSara>>, look?: (path: string) => Promise<unknown>) {
  for (const [path, told] of Object.entries(SCREENS)) {
    await go(path)
    await page.getByText(told).filter({ visible: true }).first().waitFor()
    await look?.(path)
  }
  await go('/explore')
  await page.locator('.bento-tile').first().waitFor()
  await look?.('/explore')
}
