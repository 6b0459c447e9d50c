const LONGEST_WAIT_MS = 260

/** Resolves when a picture can be drawn without a stutter, or when waiting any longer would show more than the stutter. */
export async function pictureReady(picture: HTMLImageElement): Promise<void> {
  const late = new Promise((resolve) => setTimeout(resolve, LONGEST_WAIT_MS))
  await Promise.race([picture.decode().catch(() => {}), late])
}
