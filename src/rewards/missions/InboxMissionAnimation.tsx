import { useSyncExternalStore } from 'react'
import { useT } from '#/core/i18n/hooks'
import { isInBackground, onVisibilityChange } from '#/lib/foreground'
import { Lottie } from '#/ui/kit/pictures/Lottie'
import { INBOX_ANIMATION, MISSION_LOTTIE_COLORS } from './inboxAnimation'

/** Explains how to find the e-mail in the spam folder and move it to the inbox. */
export function InboxMissionAnimation() {
  const t = useT()
  const visible = !useSyncExternalStore(onVisibilityChange, isInBackground)
  return (
    <Lottie
      data={INBOX_ANIMATION}
      colors={MISSION_LOTTIE_COLORS}
      renderer="canvas"
      fps={30}
      playing={visible}
      label={t('missions.inbox.step2')}
      className="aspect-square w-full overflow-hidden rounded-card bg-surface-2"
    />
  )
}
