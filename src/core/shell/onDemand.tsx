import { type ComponentType, lazy } from 'react'
import { loadTexts } from '#/ui/i18n/dictionaries'

const PAUSES_MS = [300, 1200]
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

/** Code that didn't arrive is asked for twice more. */
export async function patiently<T>(load: () => Promise<T>): Promise<T> {
  for (const ms of PAUSES_MS) {
    try {
      return await load()
    } catch {
      await pause(ms)
    }
  }
  return load()
}

/** React keeps a failed import for good. These replace it. */
const renewals = new Set<() => void>()

/** What couldn't be loaded is asked for again when it is next drawn. */
export function renewFailedParts(): void {
  for (const renew of renewals) renew()
  renewals.clear()
}

/** What every part relies on besides its own code, and the first paint does without. */
const loadGround = async () => (await Promise.all([import('./MotionSettings'), loadTexts()]))[0]

/** A component whose code is fetched when it is first drawn: the start waits for nothing that it doesn't show. */
export function onDemand<Props extends object>(load: () => Promise<ComponentType<Props>>): ComponentType<Props> {
  const begin = () =>
    lazy(async () => {
      try {
        const [Content, { MotionSettings }] = await Promise.all([patiently(load), patiently(loadGround)])
        return {
          default: (props: Props) => (
            <MotionSettings>
              <Content {...props} />
            </MotionSettings>
          ),
        }
      } catch (error) {
        renewals.add(renew)
        throw error
      }
    })
  let Part = begin()
  const renew = () => {
    Part = begin()
  }
  return (props) => <Part {...props} />
}
