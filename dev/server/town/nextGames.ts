/*
 * Seeds the list of upcoming games and keeps it moving. Two ideas are listed when the town starts,
 * and residents then vote for listed games and sometimes pledge coins. Suggestions and publishing
 * wishes wait as pending until their review event comes due; the handler changes their state and
 * reports the result through `writeMessage`. Once a suggestion is listed, the residents' votes can
 * reach it as well.
 */
import type { Bilingual } from '#/core/i18n/locale'
import { chatBetween, sendMessage } from '../routes/chats'
import { type PlannedGame, planGame, plannedGame, plannedGames, publishWishes } from '../routes/nextGames'
import type { Habits, Moment } from './life'

/** Games that residents have suggested. */
const IDEAS: Pick<PlannedGame, 'title' | 'blurb' | 'body' | 'players' | 'art' | 'tint' | 'votes' | 'coins' | 'backers'>[] = [
  {
    title: { fa: 'اسم فامیل', en: 'Names and places' },
    blurb: { fa: 'یک حرف، هفت ستون و زنگ پایان', en: 'One letter, seven columns and a bell' },
    body: {
      fa: 'همه با یک حرف شروع می‌کنند و هر کس زودتر تمام کند زنگ را می‌زند. جواب تکراری پنج امتیاز دارد، جواب تک ده امتیاز.',
      en: 'Everybody begins with the same letter, and who is done first rings the bell. An answer that others have too is worth five points, one of your own ten.',
    },
    players: [2, 6],
    art: 'brain',
    tint: 'violet',
    votes: 154,
    coins: 1180,
    backers: 29,
  },
  {
    title: { fa: 'گل یا پوچ', en: 'Which hand?' },
    blurb: { fa: 'گل توی کدام دست است؟', en: 'Find the hand that holds the flower' },
    body: {
      fa: 'یک تیم گل را پنهان می‌کند و تیم دیگر از روی صورت‌ها حدس می‌زند. با دوربین روشن چه شود!',
      en: 'One team hides a flower in somebody’s hand, and the other reads their faces. Imagine it with the cameras on!',
    },
    players: [4, 10],
    art: 'target',
    tint: 'live',
    votes: 87,
    coins: 460,
    backers: 14,
  },
]

/** A message from Kivora to a user who suggested a game. */
function writeMessage(moment: Moment, to: number, text: Bilingual): void {
  const { world } = moment
  // The id falls back to 0 if no official account has been recorded. If either account isn't
  // found, no message is sent.
  const kivora = world.users.get(world.dataOf('official', () => ({ id: 0 })).id)
  const person = world.users.get(to)
  // The recipient's language decides, with Persian for those who have none set.
  if (kivora && person) sendMessage(moment, chatBetween(world, kivora, person), kivora, { text: text[person.lang ?? 'fa'] })
}

/** Residents suggest games and vote for them, and Kivora answers suggestions. */
export const nextGames: Habits = {
  name: 'nextGames',
  startTown({ world, people, pick }) {
    // The suggester is a random resident, and null only in a town without any.
    for (const idea of IDEAS) planGame(world, { ...idea, state: 'listed', by: pick(people)?.id ?? null })
  },
  every: {
    wishes: [
      90,
      ({ world, people, pick, random }) => {
        const [game, neighbour] = [pick(plannedGames(world).filter(({ state }) => state === 'listed')), pick(people)]
        if (!game || !neighbour) return
        // Votes and pledges are kept by resident id. One who is drawn twice for the same game
        // still has one vote, and a second pledge sets 50 again rather than adding up to 100.
        game.voters.add(neighbour.id)
        if (random() < 0.3) game.pledges.set(neighbour.id, 50)
      },
    ],
  },
  on: {
    'next.review'(moment, { id }: { id: number }) {
      const idea = plannedGame(moment.world, id)
      // The state is the guard against repetition: after the first review it is no longer pending,
      // so a second event for the same idea sends no second message. Ideas without a suggester
      // have nobody to write to and are left as they are.
      if (idea?.review !== 'pending' || idea.by === null) return
      Object.assign(idea, { state: 'listed', review: null })
      writeMessage(moment, idea.by, {
        fa: `ایدهٔ «${idea.title.fa}» به فهرست بازی‌های در راه رسید. حالا همه می‌توانند به آن رأی بدهند.`,
        en: `“${idea.title.en}” is now among the upcoming games, and everybody can vote for it.`,
      })
    },
    'publish.review'(moment, { id }: { id: number }) {
      const wish = publishWishes(moment.world).find((entry) => entry.id === id)
      if (wish?.state !== 'pending') return
      // Set before the message goes out, so that another event for this wish stops at the check
      // above.
      wish.state = 'accepted'
      writeMessage(moment, wish.by, {
        fa: `بازی «${wish.title}» را دیدیم و دوست داشتیم. برای قدم بعدی همین‌جا با شما هماهنگ می‌کنیم.`,
        en: `We’ve tried “${wish.title}” and like it. We’ll arrange the next step with you right here.`,
      })
    },
  },
}
