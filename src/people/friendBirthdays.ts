import { create } from 'zustand'
import { serverNow } from '#/core/clock/serverClock'
import { shouldRefetch } from '#/core/net/reading/shouldRefetch'
import { apiRequest } from '#/core/net/request/apiClient'
import { type Birthday, isBirthdayAboutNow } from '#/core/rules/birthday'
import { resetPerUser } from '#/core/storage/persistedStore'
import { fieldsOf, itemsOf, numberOf } from '#/lib/readFields'
import { rethrowBug } from '#/lib/rethrowBug'
import { HOUR } from '#/lib/time'
import { type ApiUser, type Person, toPerson } from './person'

const FRESH_MS = 6 * HOUR

interface FriendBirthdays {
  days: Record<number, Birthday>
  people: Record<number, Person>
  /** When they were loaded. */
  at: number
  /** Loads them unless that was done recently. Returns false if there was no response. */
  load: (force?: boolean) => Promise<boolean>
}

/** The birthdays of the user's friends. */
export const useFriendBirthdays = create<FriendBirthdays>()((set, get) => ({
  days: {},
  people: {},
  at: 0,
  load: async (force = false) => {
    if (!shouldRefetch(get().at, FRESH_MS, [], force)) return true
    const before = get().at
    set({ at: serverNow() })
    try {
      const { data } = fieldsOf(await apiRequest('/me/birthdays', { reads: ['friends'] }))
      const days: FriendBirthdays['days'] = {}
      const people: FriendBirthdays['people'] = {}
      for (const entry of itemsOf(data)) {
        const { user, month, day } = fieldsOf(entry)
        const [m, d] = [numberOf(month), numberOf(day)]
        if (!user || !m || !d) continue
        const person = toPerson(user as ApiUser)
        people[person.id] = person
        days[person.id] = { m, d }
      }
      set({ days, people })
      return true
    } catch (error) {
      rethrowBug(error)
      set({ at: before })
      return false
    }
  },
}))
resetPerUser(useFriendBirthdays)

type Days = Pick<FriendBirthdays, 'days' | 'people'>

/** The friends who have their birthday about now. */
export const friendsWithBirthday = ({ days, people }: Days, now?: number): Person[] =>
  Object.values(people).filter(({ id }) => isBirthdayAboutNow(days[id]!, now))

/** Whether this friend has their birthday about now. */
export const useHasBirthday = (id: number): boolean => useFriendBirthdays(({ days }) => !!days[id] && isBirthdayAboutNow(days[id]))
