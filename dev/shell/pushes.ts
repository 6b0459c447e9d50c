import type { Reply } from './installShell.ts'

/** A push message from the stand-in server. */
interface Pushed {
  id: number
  type: string
  params: object
  at: number
}

/** The message as the app gets it: all values are strings. */
interface Message {
  id: string
  title: string
  body: string
  data: Record<string, string>
}

const KEY = 'dev.phone.push'
const { allowed, token }: { allowed?: boolean; token?: string } = JSON.parse(localStorage.getItem(KEY) ?? '{}')
const phone = { allowed, token }
const savePhone = (change: Partial<typeof phone>) => localStorage.setItem(KEY, JSON.stringify(Object.assign(phone, change)))

const emitPushEvent = (event: string, data: object) => window.kvShell.emit('PushNotifications', event, data)

/** Notifications in the phone's tray, outside the app. */
let tray: { message: Message; shown?: Notification }[] = []

function putIntoTray(message: Message, isQuiet: boolean): void {
  const { tag } = message.data
  tray = tray.filter((push) => push.message.data.tag !== tag)
  const entry: (typeof tray)[number] = { message }
  tray.push(entry)
  if (!('Notification' in window) || Notification.permission !== 'granted') return
  entry.shown = new Notification(message.title, { body: message.body, icon: '/icons/icon-192.png', tag, silent: isQuiet })
  entry.shown.onclick = () => {
    window.focus()
    removeFromTray([tag])
    emitPushEvent('pushNotificationActionPerformed', { actionId: 'tap', notification: message })
  }
}

function removeFromTray(tags: readonly (string | undefined)[]): void {
  for (const { message, shown } of tray) if (tags.includes(message.data.tag)) shown?.close()
  tray = tray.filter(({ message }) => !tags.includes(message.data.tag))
}

async function receivePush({ id, type, params, at }: Pushed): Promise<void> {
  const [
    { isKnownType, notificationSpec },
    { notificationText, translateLine },
    { NOTIFICATION_CHANNELS },
    { useNotificationsStore },
    texts,
    locale,
  ] = await Promise.all([
    import('#/notifications/registry'),
    import('#/notifications/notificationText'),
    import('#/notifications/channels'),
    import('#/notifications/notificationsStore'),
    import('#/core/i18n/dictionaries'),
    import('#/core/i18n/locale'),
  ])
  if (!phone.allowed || !isKnownType(type)) return
  const { link, collapse, tier, channel } = notificationSpec(type)
  // The server sends nothing that the user has switched off.
  if (tier === 'silent' || !useNotificationsStore.getState().channels[channel]) return
  await texts.loadTexts()
  const item = { id: String(id), type, params: { ...params }, at, seen: false }
  const { title, body, vars } = notificationText(item, locale.getLocale())
  const translateText = (key: typeof title) => translateLine(locale.getLocale(), key, vars)
  const message = {
    id: item.id,
    title: translateText(title),
    body: body ? translateText(body) : '',
    data: { id: item.id, type, params: JSON.stringify(params), at: String(at), link: link(item.params) ?? '', tag: collapse(item.params) },
  }
  if (document.hidden) putIntoTray(message, !NOTIFICATION_CHANNELS[channel].sound)
  else emitPushEvent('pushNotificationReceived', message)
}

let line: WebSocket | undefined

/** The phone's own connection to the push service. It reconnects by itself. */
function connectPhone(): void {
  if (line) return
  line = new WebSocket(`${location.origin.replace('http', 'ws')}/app/phone`)
  line.onopen = () => line?.send(JSON.stringify({ event: 'pusher:subscribe', data: { channel: `push.${phone.token}` } }))
  line.onmessage = ({ data }) => {
    const frame = JSON.parse(data)
    if (frame.event === 'push') void receivePush(JSON.parse(frame.data))
  }
  line.onclose = () => {
    line = undefined
    if (phone.token) setTimeout(connectPhone, 3000)
  }
}

const QUESTION = {
  en: { dir: 'ltr', ask: 'Allow Kivora to send you notifications?', yes: 'Allow', no: 'Don’t allow' },
  fa: { dir: 'rtl', ask: 'کیورا اجازه دارد برایتان اعلان بفرستد؟', yes: 'اجازه می‌دهم', no: 'اجازه نمی‌دهم' },
}

/** The phone's own permission dialog, above the app. */
function askPermission(): Promise<boolean> {
  const words = QUESTION[document.documentElement.lang === 'fa' ? 'fa' : 'en']
  const host = document.body.appendChild(document.createElement('div'))
  const root = host.attachShadow({ mode: 'open' })
  root.innerHTML = `
    <style>
      :host { all: initial }
      * { box-sizing: border-box }
      div { position: fixed; inset: 0; z-index: 9999; display: grid; place-items: end center; padding: 16px; background: #0006 }
      section { width: 100%; max-width: 360px; padding: 24px; border-radius: 28px; background: #fdfbff; color: #1b1b1f; font: 500 17px/1.5 Shabnam, system-ui; text-align: center }
      button { display: block; width: 100%; margin-top: 8px; padding: 12px; border: 0; border-radius: 14px; background: #dfe1f9; color: #1a1b2e; font: inherit; font-size: 15px; cursor: pointer }
      p { margin: 0 0 16px }
    </style>
    <div><section role="alertdialog" dir="${words.dir}" aria-label="${words.ask}"><p>${words.ask}</p><button>${words.yes}</button><button>${words.no}</button></section></div>`
  const [yes, no] = root.querySelectorAll('button')
  yes!.focus()
  return new Promise((resolve) => {
    const answer = (allowed: boolean) => () => {
      host.remove()
      resolve(allowed)
    }
    yes!.onclick = answer(true)
    no!.onclick = answer(false)
  })
}

const permissionState = () => ({ receive: phone.allowed === undefined ? 'prompt' : phone.allowed ? 'granted' : 'denied' })

/**
 * The phone's notifications, according to this browser's permission: inside the open app, and outside it as notifications of the browser.
 */
export const pushes: Record<string, Reply> = {
  checkPermissions: { answer: permissionState },
  requestPermissions: {
    answer: async () => {
      // After a refusal, the dialog doesn't appear again.
      if (phone.allowed === undefined) savePhone({ allowed: await askPermission() })
      if (phone.allowed && 'Notification' in window) void Notification.requestPermission()
      return permissionState()
    },
  },
  register: {
    answer: () => {
      if (!phone.token) savePhone({ token: crypto.randomUUID() })
      connectPhone()
      emitPushEvent('registration', { value: phone.token })
    },
  },
  unregister: {
    answer: () => {
      savePhone({ token: undefined })
      line?.close()
    },
  },
  // Android returns what it shows, without the data. Only the tag tells two notifications apart.
  getDeliveredNotifications: {
    answer: () => ({ notifications: tray.map(({ message: { title, body, data } }) => ({ id: '0', tag: data.tag, title, body })) }),
  },
  removeDeliveredNotifications: {
    answer: ({ notifications }: { notifications: { tag?: string }[] }) => removeFromTray(notifications.map(({ tag }) => tag)),
  },
}
