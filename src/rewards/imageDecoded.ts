import { pause } from '#/lib/time'

const MAX_WAIT_MS = 260

/**
 * Resolves when a picture is decoded, so that an animation with it is smooth. After a timeout it resolves anyway, because a longer wait
 * would be more noticeable.
 */
export async function imageDecoded(picture: HTMLImageElement): Promise<void> {
  await Promise.race([picture.decode().catch(() => {}), pause(MAX_WAIT_MS)])
}
