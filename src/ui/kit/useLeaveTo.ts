import { useLocation, useNavigate } from 'react-router'
import { isAtKey, leaveTo } from './navigation'

/** `const leave = useLeaveTo('/explore')`: as `leaveTo`, for a screen that may come to it late. Whoever has left it already stays where they are. */
export function useLeaveTo(path: string): () => void {
  const navigate = useNavigate()
  const { key } = useLocation()
  return () => {
    if (isAtKey(key)) leaveTo(navigate, path)
  }
}
