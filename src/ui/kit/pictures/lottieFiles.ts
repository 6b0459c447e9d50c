import { useLoad } from '#/core/net/reading/useLoad'
import { loadOnce } from '#/lib/loadOnce'
import { fieldsOf, itemsOf } from '#/lib/readFields'
import { hasReducedMotion } from '../animation/useReducedMotion'

/** Whether emoji may be animated. They aren't on weak phones and with reduced motion. */
export const reactionsAnimate = (): boolean => !hasReducedMotion()

/** The light build, because the full player executes code from animation files. */
export const loadPlayer = () => import('lottie-web/build/player/lottie_light')

/** The data of an animation. */
export const loadLottie = loadOnce(async (address: string): Promise<object> => {
  const reply = await fetch(address, { credentials: 'omit', cache: 'force-cache' })
  const data = fieldsOf(reply.ok ? await reply.json() : null)
  if (!Array.isArray(data.layers)) throw new Error(`animation: ${reply.status}`)
  // Anyone can send a sticker. The player would copy the addresses of its fonts into the page's styles as they are.
  for (const font of itemsOf(fieldsOf(data.fonts).list)) delete fieldsOf(font).fPath
  return data
})

/** Null until the file has loaded. Without an address, nothing is loaded. */
export const useLottieFile = (address: string | null | undefined): object | null =>
  useLoad(address && (() => loadLottie(address)), [address]).data ?? null

/**
 * The part of an animation that is visible at rest, in the player's format. If the file doesn't define it, this is undefined and the whole
 * canvas is shown.
 */
export function lottieFitBox(data: object): string | undefined {
  const { fit } = fieldsOf(fieldsOf(data).kv)
  return Array.isArray(fit) && fit.length === 4 ? fit.join(' ') : undefined
}
