/** Pictures that the user wants to post, such as that of a level, with a caption. */
interface LevelShareImage {
  files: readonly Blob[]
  caption: string
}

let stashed: LevelShareImage | null = null

/** Call this before opening `/post/new`. The composer starts with the pictures. */
export function stashLevelShareImage(image: LevelShareImage): void {
  stashed = image
}

export function takeLevelShareImage(): LevelShareImage | null {
  const taken = stashed
  stashed = null
  return taken
}
