import { usePushWiring } from './usePushWiring'

/** Handles pushes for as long as the app runs. Renders nothing. */
export function PushWiring() {
  usePushWiring()
  return null
}
