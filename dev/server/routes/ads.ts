import { route } from '../route'

const always = { enabled: true, chain: ['house'], hours: {}, share: 100, reward: null, params: {} }

/** Places where the app may show something of its own. */
const SLOTS = ['around.promo.slide', 'around.deck', 'around.dock', 'explore.bento', 'messages.list.inline', 'profile.page.peers.above']

export const ads = [
  route('GET /ads/config', ({ world }) => world.bag('ads', () => ({ slots: Object.fromEntries(SLOTS.map((slot) => [slot, always])) }))),
]
