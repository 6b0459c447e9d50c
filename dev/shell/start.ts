// On the development server, every browser gets notifications like a phone. A page opened with `?shell` has the whole native shell and
// keeps it after reloads; `?shell=off` removes it.
import { gallery } from './gallery.ts'
import { installShell } from './installShell.ts'
import { phonePlugins } from './plugins.ts'
import { pushes } from './pushes.ts'

const KEY = 'dev.shell'
const asked = new URLSearchParams(location.search).get('shell')
if (asked !== null) sessionStorage.setItem(KEY, asked)

/** Each browser is its own phone, so that notifications for one don't reach the others. */
function ownNumber(): string {
  const number = localStorage.getItem('dev.phone') ?? crypto.randomUUID()
  localStorage.setItem('dev.phone', number)
  return number
}

const isPhone = (sessionStorage.getItem(KEY) ?? 'off') !== 'off'
const asPhone = () =>
  phonePlugins({ MediaRoll: gallery, PushNotifications: pushes, Device: { getId: { answer: { identifier: ownNumber() } } } })
if (!('Capacitor' in window)) installShell(isPhone ? asPhone() : { PushNotifications: pushes }, isPhone)
