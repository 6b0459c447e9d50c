/*
 * Decides on a submitted mission once its `missions.read` event comes due, and either approves it
 * or stores a bilingual reason and notifies the user.
 */
import { approveMission, missionsOf } from '../routes/missions'
import { notifyUser } from '../routes/notifications'
import type { Habits } from './life'

/** Checks the names under which reviews were submitted. Names of a single letter are rejected. */
export const missions: Habits = {
  name: 'missions',
  on: {
    'missions.read'(here, { user: person, id, name }: { user: number; id: string; name?: string }) {
      const user = here.world.users.get(person)
      const answer = user && missionsOf(here.world, user).sent.get(id)
      if (!answer) return
      // A missing name passes too, since undefined isn't 1.
      if (name?.length !== 1) {
        approveMission(here, user, id)
        return
      }
      const reason = { fa: 'نظری با این نام پیدا نکردیم', en: 'We found no review under that name' }
      // Changes the stored answer in place, so the user's mission list shows the rejection.
      Object.assign(answer, { status: 'rejected', reason })
      notifyUser(here, user, 'mission.rejected', { missionId: id, reason })
    },
  },
}
