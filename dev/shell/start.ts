// On the development server a page opened with `?shell` has a native shell, and keeps it over reloads. `?shell=off` takes it away.
import { gallery } from './gallery.ts'
import { installShell } from './installShell.ts'
import { phone } from './plugins.ts'

const KEY = 'dev.shell'
const asked = new URLSearchParams(location.search).get('shell')
if (asked !== null) sessionStorage.setItem(KEY, asked)

if ((sessionStorage.getItem(KEY) ?? 'off') !== 'off' && !('Capacitor' in window)) installShell(phone({ MediaRoll: gallery }))
