import { useEffect } from 'react'
import { useNavigate } from 'react-router'
import { setNavigator } from './navigateTo'

/** Lends the router's way of going somewhere to `navigateTo`. */
export function Navigator() {
  const navigate = useNavigate()
  useEffect(() => {
    setNavigator(navigate)
    return () => setNavigator(null)
  }, [navigate])
  return null
}
