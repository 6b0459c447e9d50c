import { loadOnce } from '#/lib/loadOnce'

/**
 * The first page of a build contains only the styles that it shows (`build/startStyles.ts`). The others load with the first component that
 * loads on demand.
 */
export const loadStyles = loadOnce(
  () =>
    new Promise<void>((resolve, reject) => {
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
        reject(new Error('the styles did not arrive'))
      }
      place.after(sheet)
    }),
)
