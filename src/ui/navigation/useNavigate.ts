import { useContext } from 'react'
import { type NavigateFunction, type NavigateOptions, UNSAFE_NavigationContext as NavigationContext, type To } from 'react-router'

/**
 * Returns the function that opens an address of the app, or goes back by a negative number of steps. The router's own hook also renders its
 * component again whenever the address changes. In the tabs, that would happen each time a screen opens above them.
 */
export function useNavigate(): NavigateFunction {
  // The React compiler skips hooks that call only `use`, and the returned function must stay the same.
  const { navigator } = useContext(NavigationContext)
  return (to: To | number, { replace, state }: NavigateOptions = {}) => {
    if (typeof to === 'number') navigator.go(to)
    else if (replace) navigator.replace(to, state)
    else navigator.push(to, state)
  }
}
