/** A picture of a level that somebody wants to post, and what they say about it. */
interface LevelShareImage {
  file: File
  caption: string
}

let stashed: LevelShareImage | null = null

/** Before `/post/new` is opened: the composer begins with it. */
export function stashLevelShareImage(image: LevelShareImage): void {
  stashed = image
}

export function takeLevelShareImage(): LevelShareImage | null {
  const taken = stashed
  stashed = null
  return taken
}
