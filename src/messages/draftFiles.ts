import type { MicTake } from '#/core/media/micRecorder'
import { openDatabase } from '#/core/storage/openDatabase'
import { fieldsOf, optionalList } from '#/lib/readFields'
import { changeUncheckedPhotos, type Drafts, saveRecording, type UncheckedPhoto, useDrafts } from './draftsStore'
import { chatUserId } from './store/chatUserId'

/**
 * The recordings and photos that the user hasn't sent yet, by conversation. The phone may end the app at any time. The database had its name
 * before it contained photos.
 */
const database = openDatabase('kv-takes', 'takes')

let isFollowing = false

type DraftFiles = Pick<Drafts, 'takes' | 'unchecked'>

function storeChanges({ takes, unchecked }: DraftFiles, before: DraftFiles): void {
  if (takes === before.takes && unchecked === before.unchecked) return
  const owner = chatUserId()
  const ids = Object.keys({ ...before.takes, ...before.unchecked, ...takes, ...unchecked }).map(Number)
  const changed = ids.filter((id) => takes[id] !== before.takes[id] || unchecked[id] !== before.unchecked[id])
  const hasFiles = (id: number) => !!takes[id] || !!unchecked[id]?.length
  void database.write(
    changed.filter(hasFiles).map((id) => [String(id), { owner, take: takes[id], photos: unchecked[id] }]),
    changed.filter((id) => !hasFiles(id)).map(String),
  )
}

function followChanges(): void {
  if (isFollowing) return
  isFollowing = true
  storeChanges(useDrafts.getState(), { takes: {}, unchecked: {} })
  useDrafts.subscribe(storeChanges)
}

/** Brings back the recordings and photos of the last run, and stores new ones from now on. */
export async function persistDraftFiles(): Promise<void> {
  // Each sync calls this. What is already here may be sent during the read, and must not come back.
  const before = useDrafts.getState()
  const stored = await database.read()
  followChanges()
  for (const [key, value] of stored) {
    const { owner, take, photos } = fieldsOf(value)
    const id = Number(key)
    if (owner !== chatUserId()) {
      void database.write([], [key])
      continue
    }
    const recording = take as MicTake | undefined
    if (recording && !before.takes[id] && !useDrafts.getState().takes[id])
      saveRecording(id, { ...recording, src: URL.createObjectURL(recording.blob) })
    // Their checks have ended with the app.
    const found = optionalList<UncheckedPhoto>(photos, 'object').map((photo) => ({ ...photo, isChecking: undefined }))
    const isNew = ({ src }: UncheckedPhoto) =>
      ![before, useDrafts.getState()].some(({ unchecked }) => unchecked[id]?.some((photo) => photo.src === src))
    if (found.length) changeUncheckedPhotos(id, (known) => [...found.filter(isNew), ...known])
  }
}
