import { pause } from '#/lib/time'

const LONGEST_WAIT_MS = 260

/** Resolves when a picture can be drawn without a stutter, or when waiting any longer would show more than the stutter. */
export async function pictureReady(picture: HTMLImageElement): Promise<void> {
  await Promise.race([picture.decode().catch(() => {}), pause(LONGEST_WAIT_MS)])
}
