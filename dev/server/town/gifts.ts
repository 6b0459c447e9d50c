/*
 * Fills the town with gifts. When the town starts, each resident receives a random number of
 * backdated ones, a new user gets a fixed set, and later a resident friend sends something now and
 * then. `giveGift` delivers them all, and `chooseGift` picks those that aren't fixed. A separate
 * handler lets a resident thank the giver in chat. Givers are drawn from friendships, so the habit
 * relies on `people` having run first.
 */
import { GIFT_SUGGESTIONS, GIFTS, giftById, giftsFor } from '#/rewards/gifts/gifts'
import { addCount, medalsOf } from '../routes/badges'
import { chatBetween, sendMessage } from '../routes/chats'
import { giveGift, wishesOf } from '../routes/gifts'
import type { User } from '../world'
import { friendsOf } from './bonds'
import type { Habits, Moment } from './life'

const HOUR = 60 * 60_000
const DAY = 24 * HOUR

/** A gift that suits the recipient, usually a small one. */
function chooseGift({ pick, random }: Moment, to: User): string {
  const liked = giftsFor(GIFT_SUGGESTIONS, String(to.me.gender))
  if (random() < 0.5) return pick(liked)!
  // This half goes by tier: 70% of the draws allow up to tier 2, 24% up to 3 and 6% up to 5.
  const most = random() < 0.7 ? 2 : random() < 0.8 ? 3 : 5
  return pick(GIFTS.filter(({ tier }) => tier <= most))!.id
}

const THANKS = {
  fa: (gift: string) => `وای، ${gift}! روزم را ساختید، ممنون 💜`,
  en: (gift: string) => `Oh, a gift: ${gift}! You’ve made my day 💜`,
}

export const gifts: Habits = {
  name: 'gifts',
  startTown(moment) {
    const { world, people, pick, random } = moment
    for (const person of people) {
      const friends = friendsOf(world, person)
      // Squaring favours small numbers: a draw of 0.5 gives 2 gifts, 0.9 gives 7, and 8 is the
      // most.
      for (let left = Math.floor(random() ** 2 * 9); left > 0; left--)
        giveGift(
          moment,
          pick(friends) ?? null,
          person,
          chooseGift(moment, person),
          null,
          Math.round(Date.now() - random() * 60 * DAY),
          true,
        )
      // The set drops a double draw, so one or two wishes are added.
      if (random() < 0.4) wishesOf(world, person).push(...new Set([chooseGift(moment, person), chooseGift(moment, person)]))
    }
  },
  /** A new user gets a few gifts, and one that is still wrapped. */
  greetVisitor(moment, visitor) {
    const { world, people, pick } = moment
    const friends = friendsOf(world, visitor).filter(({ ways }) => ways)
    // Resident friends come first, then any resident. Null remains for a town without residents.
    const giver = () => pick(friends) ?? pick(people) ?? null
    // `k` starts at 0, so the tea dates from one day ago and the donut from six.
    for (const [k, ref] of ['tea', 'hafez', 'bear', 'pomegranate', 'kitten', 'donut'].entries())
      giveGift(moment, giver(), visitor, ref, null, Date.now() - (k + 1) * DAY, true)
    giveGift(moment, giver(), visitor, 'bouquet', null, Date.now() - HOUR / 4)
    addCount(world, visitor, 'profile.done')
    addCount(world, visitor, 'chat.start')
    addCount(world, visitor, 'like.sent', 12)
    const medals = medalsOf(world, visitor)
    medals.unseen = []
    if (!medals.featured.length) medals.featured = ['first-step', 'heart-10']
  },
  every: {
    /** Friends send a gift from time to time. */
    present: [
      420,
      (moment) => {
        const visitor = moment.pick(moment.visitors)
        // With no visitor present or no resident friend, this round passes without a gift.
        const friend = visitor && moment.pick(friendsOf(moment.world, visitor).filter(({ ways }) => ways))
        if (visitor && friend) giveGift(moment, friend, visitor, chooseGift(moment, visitor))
      },
    ],
  },
  on: {
    'gifts.thanks'(moment, { from, to, ref }: { from: number; to: number; ref: string }) {
      const { world } = moment
      const giver = world.users.get(from)
      const person = world.users.get(to)
      const gift = giftById(ref)
      if (!giver || !person?.ways || !gift) return
      const { lang } = person.ways
      sendMessage(moment, chatBetween(world, person, giver), person, { text: THANKS[lang](gift.name[lang]) })
    },
  },
}
