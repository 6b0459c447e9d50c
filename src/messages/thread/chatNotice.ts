import { openAppSettings } from '#/core/device/appSettings'
import { isNative } from '#/core/device/nativeShell'
import { loadTexts } from '#/core/i18n/dictionaries'
import { getLocale } from '#/core/i18n/locale'
import { type TextKey, translate } from '#/core/i18n/translate'
import { pushAlert } from '#/ui/kit/notices/alertStore'

const NOTICE_MS = 2600
const GOOD: readonly TextKey[] = ['chat.act.copied', 'chat.act.forwarded', 'upload.pill.offline']
/** Problems that can only be solved in the phone's settings. */
const NEEDS_SETTINGS: readonly string[] = ['chat.voice.blocked', 'chat.voice.denied', 'chat.photo.denied', 'chat.photo.denied.gallery']

/** Shows a short notice above the text field. */
export function chatNotice(key: TextKey): void {
  const showNotice = () =>
    pushAlert({
      id: 'chat.notice',
      title: translate(getLocale(), key),
      tone: GOOD.includes(key) ? 'success' : 'danger',
      place: 'bottom',
      ms: NOTICE_MS,
      action:
        isNative && NEEDS_SETTINGS.includes(key)
          ? { label: translate(getLocale(), 'common.settings'), onPress: openAppSettings }
          : undefined,
    })
  loadTexts().then(showNotice, () => {})
}
