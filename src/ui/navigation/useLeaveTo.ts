import { useLocation } from 'react-router'
import { isAtKey, leaveTo } from './navigation'
import { useNavigate } from './useNavigate'

/**
 * `const leave = useLeaveTo('/explore')`: like `leaveTo`, for a screen that may call it late. If the user has already left the screen,
 * nothing happens.
 */
export function useLeaveTo(path: string): () => void {
  const navigate = useNavigate()
  const { key } = useLocation()
  return () => {
    if (isAtKey(key)) leaveTo(navigate, path)
  }
}
