/*
 * Shows how much storage the app uses, offers to clear its caches and holds the switch for
 * autoplay. The size is local state, measured once when the screen opens and again after a
 * clearing, while autoplay is read from and written to the explore settings. A tap on the clear
 * row only asks: handleClear is handed to the confirmation as `run`, and the dialog itself is
 * rendered through `question`.
 */
import { Eraser, HardDrive, Play } from 'lucide-react'
import { useEffect, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { useExploreSettings } from '#/posts/feed/exploreSettings'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { Screen } from '#/ui/kit/screens/Screen'
import { useConfirm } from '#/ui/kit/sheets/useConfirm'
import { clearCaches, formatStorageSize, isTiny, measureStorage } from './storageSize'

const ICON_SIZE = 19

/** Settings for the app's storage and data usage. */
export function StorageScreen() {
  const t = useT()
  const num = useNum()
  const { autoplay, setAutoplay } = useExploreSettings()
  const [used, setUsed] = useState<number | null>(null)
  const [ask, question] = useConfirm()
  useEffect(() => void measureStorage().then(setUsed), [])

  async function handleClear(): Promise<void> {
    const done = await clearCaches()
    // Measures again whatever the outcome, so that after a failed clearing the row shows what is
    // really left.
    setUsed(await measureStorage())
    haptic(done ? 'success' : 'error')
    pushAlert({ id: 'cache-cleared', tone: done ? 'success' : 'warning', title: t(done ? 'storage.cleared' : 'storage.clear.failed') })
  }
  // Null stands for a size that isn't known, as before the first measurement. It is compared
  // explicitly because 0 is a real size: a plain truthiness test would show an empty storage as
  // unknown.
  const size =
    used === null ? t('storage.unknown') : isTiny(used) ? t('storage.tiny') : formatStorageSize(used, num, t('storage.mb'), t('storage.gb'))

  return (
    <Screen title={t('settings.storage.title')}>
      <ListGroup title={t('storage.data')}>
        <ListRow
          id="autoplay"
          icon={<Play size={ICON_SIZE} />}
          title={t('storage.autoplay')}
          hint={t('storage.autoplay.hint')}
          wrap
          checked={autoplay}
          onChange={setAutoplay}
        />
      </ListGroup>
      <ListGroup title={t('storage.space')} hint={t('storage.keeps')}>
        <ListRow icon={<HardDrive size={ICON_SIZE} />} title={t('storage.used')} hint={t('storage.used.hint')} value={size} />
        <ListRow
          id="clearCache"
          icon={<Eraser size={ICON_SIZE} />}
          tone="warning"
          title={t('storage.clear')}
          hint={t('storage.clear.hint')}
          wrap
          onClick={() =>
            void ask({
              title: t('storage.clear'),
              text: t('storage.clear.body'),
              confirm: t('storage.clear.do'),
              icon: <Eraser size={28} />,
              run: handleClear,
            })
          }
        />
      </ListGroup>
      {question}
    </Screen>
  )
}
