let coming: Promise<void> | undefined

/**
 * The first page of a build contains only the styles that it shows (`dev/startStyles.ts`). The others load with the first component that
 * loads on demand.
 */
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
