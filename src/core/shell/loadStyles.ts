let coming: Promise<void> | undefined

/** A built start has only the styles that it shows (`dev/startStyles.ts`). The others come with the first part that is loaded on demand. */
export function loadStyles(): Promise<void> {
  coming ??= new Promise<void>((resolve, reject) => {
    const place = document.querySelector<HTMLLinkElement>('link[data-styles]')
    if (!place) {
      resolve()
      return
    }
    const sheet = document.createElement('link')
    sheet.rel = 'stylesheet'
    sheet.href = place.href
    sheet.onload = () => resolve()
    sheet.onerror = () => {
      sheet.remove()
      coming = undefined
      reject(new Error('the styles did not arrive'))
    }
    place.after(sheet)
  })
  return coming
}
