/*
 * Gives a new user a small backlog of notifications and one announcement, backdated by 3 to 30
 * hours. The digest and the birthday are computed from visits and friendships, so `people` must
 * have greeted the user before.
 */
import { actorOf, addAnnouncement, notifyUser } from '../routes/notifications'
import type { User } from '../world'
import { friendsOf, visitsTo } from './bonds'
import type { Habits } from './life'

const HOUR = 60 * 60_000
const DAY = 24 * HOUR

/** Days until a user's next birthday. */
function birthdayIn({ me }: User): number {
  const today = new Date().toISOString().slice(0, 10)
  const next = (year: number) => Date.parse(`${year}-${String(me.birth_date).slice(5)}`)
  const year = Number(today.slice(0, 4))
  // Both dates are UTC midnights, so the result is a whole number and can be compared with 0. On
  // 30 December 2025, a birthday on 2 January gives -362, and the next line takes the following
  // year's instead: 3 days.
  const days = (Math.max(next(year), 0) - Date.parse(today)) / DAY
  return days >= 0 ? days : (next(year + 1) - Date.parse(today)) / DAY
}

/** The app's own messages to a new user. */
export const news: Habits = {
  name: 'news',
  greetVisitor(moment, visitor) {
    const { world } = moment
    const visits = [...visitsTo(world, visitor).values()].filter(({ at }) => Date.now() - at < DAY).length
    const notifyVisitor = (type: string, params: object, hours: number) =>
      notifyUser(moment, visitor, type, params, Date.now() - hours * HOUR)
    notifyVisitor('people.viewDigest', { count: visits }, 3)
    notifyVisitor('wheel.ready', {}, 5)
    const [next] = friendsOf(world, visitor).sort((a, b) => birthdayIn(a) - birthdayIn(b))
    if (next) notifyVisitor('people.birthday', { actor: actorOf(next), when: birthdayIn(next) === 0 ? 'today' : 'soon' }, 8)
    const notice = {
      title: 'به کیورا خوش آمدید',
      body: 'شهر منتظر شماست؛ اول چند نفر از اطرافتان را ببینید.',
    }
    const inEnglish = { title: 'Welcome to Kivora', body: 'The city is waiting: see who’s around you.' }
    addAnnouncement(world, visitor, visitor.lang === 'en' ? inEnglish : notice, Date.now() - 30 * HOUR)
  },
}
