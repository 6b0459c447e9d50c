import { Eye, EyeOff } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { useBlocksStore } from '#/people/blocksStore'
import type { Person } from '#/people/person'
import { muteUser, unmuteUser } from '#/safety/blocks/blockUser'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import type { Action } from '#/ui/kit/sheets/ActionSheet'

/** The menu's entry that hides a person's card and posts, or shows them again. */
export function useMuteAction({ id }: Pick<Person, 'id'>): Action {
  const t = useT()
  const muted = useBlocksStore((blocks) => blocks.muted.includes(id))
  const unmute = () => unmuteUser(id)
  if (muted) return { label: t('mute.undo'), icon: <Eye size={19} />, tone: 'neutral', onPress: unmute }
  return {
    label: t('mute.cta'),
    icon: <EyeOff size={19} />,
    tone: 'neutral',
    onPress: () => {
      muteUser(id)
      pushAlert({ id: 'mute', title: t('mute.done'), body: t('mute.body'), ms: 6000, action: { label: t('mute.undo'), onPress: unmute } })
    },
  }
}
