/** A picture of a level that the user wants to post, with a caption. */
interface LevelShareImage {
  file: File
  caption: string
}

let stashed: LevelShareImage | null = null

/** Call this before opening `/post/new`. The composer starts with the picture. */
export function stashLevelShareImage(image: LevelShareImage): void {
  stashed = image
}

export function takeLevelShareImage(): LevelShareImage | null {
  const taken = stashed
  stashed = null
  return taken
}
