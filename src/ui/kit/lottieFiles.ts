import { useEffect, useState } from 'react'
import { prefersReducedMotion } from '#/core/device/mediaQueries'
import { getPerfMode } from '#/core/device/perfMode'
import { fieldsOf } from '#/lib/readFields'

/** Whether emoji may be animated. They aren't on weak phones and with reduced motion. */
export const reactionsAnimate = (): boolean => getPerfMode() !== 'lite' && !prefersReducedMotion()

/** The light build, because the full player executes code from animation files. */
export const loadPlayer = () => import('lottie-web/build/player/lottie_light')

const loads = new Map<string, Promise<object>>()

/** The data of an animation, which is loaded once. After a failure, it can be loaded again. */
export function loadLottie(address: string): Promise<object> {
  const known = loads.get(address)
  if (known) return known
  const load = fetch(address, { credentials: 'omit', cache: 'force-cache' }).then(async (reply) => {
    const data: unknown = reply.ok ? await reply.json() : null
    if (!Array.isArray(fieldsOf(data).layers)) throw new Error(`animation: ${reply.status}`)
    return data as object
  })
  loads.set(address, load)
  load.catch(() => loads.delete(address))
  return load
}

/** Null until the file has loaded. Without an address, nothing is loaded. */
export function useLottieFile(address: string | null | undefined): object | null {
  const [loaded, setLoaded] = useState<{ address: string; data: object } | null>(null)
  useEffect(() => {
    if (!address) return
    let wanted = true
    loadLottie(address).then(
      (data) => wanted && setLoaded({ address, data }),
      () => {},
    )
    return () => {
      wanted = false
    }
  }, [address])
  return loaded && loaded.address === address ? loaded.data : null
}

/**
 * The part of an animation that is visible at rest, in the player's format. If the file doesn't define it, this is undefined and the whole
 * canvas is shown.
 */
export function lottieFitBox(data: object): string | undefined {
  const { fit } = fieldsOf(fieldsOf(data).kv)
  return Array.isArray(fit) && fit.length === 4 ? fit.join(' ') : undefined
}
