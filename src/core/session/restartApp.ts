export function restartApp(): void {
  // Going back, as closing a sheet also does, aborts the page load.
  addEventListener('popstate', restartApp)
  location.replace('/')
}
