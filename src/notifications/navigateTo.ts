type Navigate = (path: string) => unknown

let navigate: Navigate | null = null
export const setNavigator = (given: Navigate | null): void => {
  navigate = given
}

/** Goes to a place of the app from outside its screens. */
export function navigateTo(path: string): void {
  if (navigate) navigate(path)
  else location.assign(path)
}
