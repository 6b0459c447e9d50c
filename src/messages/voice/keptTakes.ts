import type { MicTake } from '#/core/media/micRecorder'
import { openDatabase } from '#/lib/openDatabase'
import { fieldsOf } from '#/lib/readFields'
import { keepTake, useDrafts } from '#/messages/draftsStore'
import { chatUser } from '../store/chatUser'

/** Voice notes that were recorded but not sent, by conversation. The phone may end the app at any time. */
const database = openDatabase('kv-takes', 'takes')

let isFollowing = false

function followTakes(): void {
  if (isFollowing) return
  isFollowing = true
  useDrafts.subscribe(({ takes }, before) => {
    if (takes === before.takes) return
    const owner = chatUser()
    const changed = Object.keys({ ...before.takes, ...takes }).filter((id) => takes[Number(id)] !== before.takes[Number(id)])
    const [kept, gone] = [true, false].map((has) => changed.filter((id) => !!takes[Number(id)] === has)) as [string[], string[]]
    void database.write(
      kept.map((id) => [id, { owner, take: takes[Number(id)] }]),
      gone,
    )
  })
}

/** Brings back the recordings of the last run, and stores new ones from now on. */
export async function keepTakes(): Promise<void> {
  const stored = await database.read()
  followTakes()
  for (const [id, value] of stored) {
    const { owner, take } = fieldsOf(value)
    const known = take as MicTake
    if (owner !== chatUser()) void database.write([], [id])
    else if (!useDrafts.getState().takes[Number(id)]) keepTake(Number(id), { ...known, src: URL.createObjectURL(known.blob) })
  }
}
