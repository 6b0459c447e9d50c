import { usePushWiring } from './usePushWiring'

/** Draws nothing: it runs with the app. */
export function PushWiring() {
  usePushWiring()
  return null
}
