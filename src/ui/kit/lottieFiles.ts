import { useEffect, useState } from 'react'
import { prefersReducedMotion } from '#/core/device/mediaQueries'
import { getPerfMode } from '#/core/device/perfMode'
import { fieldsOf } from '#/lib/readFields'

/** Whether faces may move here: not on a weak phone, nor for who wants it calm. */
export const reactionsAnimate = (): boolean => getPerfMode() !== 'lite' && !prefersReducedMotion()

/** The light build: the full player runs code that animation files bring along. */
export const loadPlayer = () => import('lottie-web/build/player/lottie_light')

const loads = new Map<string, Promise<object>>()

/** An animation's data, fetched once. A load that failed may be tried again. */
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

/** Null until it has come; without an address nothing is fetched. */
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

/** The part of a drawing that shows at rest, as the player takes it. Without a word in the file it is the whole canvas. */
export function lottieFitBox(data: object): string | undefined {
  const { fit } = fieldsOf(fieldsOf(data).kv)
  return Array.isArray(fit) && fit.length === 4 ? fit.join(' ') : undefined
}
