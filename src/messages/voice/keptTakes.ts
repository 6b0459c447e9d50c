import type { MicTake } from '#/core/media/micRecorder'
import { openDatabase } from '#/core/storage/openDatabase'
import { fieldsOf } from '#/lib/readFields'
import { saveRecording, useDrafts } from '#/messages/draftsStore'
import { chatUserId } from '../store/chatUserId'

/** Voice notes that were recorded but not sent, by conversation. The phone may end the app at any time. */
const database = openDatabase('kv-takes', 'takes')

let isFollowing = false

type Takes = ReturnType<typeof useDrafts.getState>['takes']

function storeChanges(takes: Takes, before: Takes): void {
  if (takes === before) return
  const owner = chatUserId()
  const changed = Object.keys({ ...before, ...takes }).filter((id) => takes[Number(id)] !== before[Number(id)])
  const [kept, gone] = [true, false].map((has) => changed.filter((id) => !!takes[Number(id)] === has)) as [string[], string[]]
  void database.write(
    kept.map((id) => [id, { owner, take: takes[Number(id)] }]),
    gone,
  )
}

function storeTakeChanges(): void {
  if (isFollowing) return
  isFollowing = true
  storeChanges(useDrafts.getState().takes, {})
  useDrafts.subscribe(({ takes }, before) => storeChanges(takes, before.takes))
}

/** Brings back the recordings of the last run, and stores new ones from now on. */
export async function persistRecordings(): Promise<void> {
  const stored = await database.read()
  storeTakeChanges()
  for (const [id, value] of stored) {
    const { owner, take } = fieldsOf(value)
    const known = take as MicTake
    if (owner !== chatUserId()) void database.write([], [id])
    else if (!useDrafts.getState().takes[Number(id)]) saveRecording(Number(id), { ...known, src: URL.createObjectURL(known.blob) })
  }
}
