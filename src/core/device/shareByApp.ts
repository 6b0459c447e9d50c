import { openExternally } from './openExternal'

type ShareApp = 'telegram' | 'whatsapp' | 'sms'

/** Opens another app with a text and a link. Returns false if it isn't installed. */
export function shareByApp(app: ShareApp, text: string, link: string): Promise<boolean> {
  const both = encodeURIComponent(`${text} ${link}`)
  const address = {
    telegram: `https://t.me/share/url?url=${encodeURIComponent(link)}&text=${encodeURIComponent(text)}`,
    whatsapp: `https://wa.me/?text=${both}`,
    sms: `sms:?body=${both}`,
  }[app]
  return openExternally(address)
}
