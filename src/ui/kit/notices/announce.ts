/** Screen readers announce only what is added to a live region after they have noticed it. */
const NOTICED_MS = 100

let region: HTMLElement | undefined

function makeRegion(): HTMLElement {
  const made = document.createElement('p')
  made.role = 'status'
  made.className = 'sr-only'
  // Screen readers can hear it even while a sheet covers the page.
  made.dataset.heard = ''
  document.body.append(made)
  return made
}

/** Tells screen readers about something that is otherwise only visible, such as coins that fly to the wallet. */
export function announce(text: string): void {
  region ??= makeRegion()
  region.textContent = ''
  setTimeout(() => region!.append(text), NOTICED_MS)
}
