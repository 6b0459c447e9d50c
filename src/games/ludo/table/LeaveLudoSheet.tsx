import { useT } from '#/core/i18n/hooks'
import { LeaveSheet } from '#/games/platform/end/LeaveSheet'

interface LeaveLudoSheetProps {
  open: boolean
  /** The match is online, where the computer plays on for users who step away. */
  live: boolean
  /** The user has already finished and keeps their place, so there is nothing to resign. */
  placed: boolean
  onClose: () => void
  onPause: () => void
  onSurrender: () => void
}

/** Lets the user pause the game or resign. */
export function LeaveLudoSheet({ open, live, placed, onClose, onPause, onSurrender }: LeaveLudoSheetProps) {
  const t = useT()
  const surrender = { label: t('ludo.surrender'), loses: true, onClick: async () => onSurrender() }
  return (
    <LeaveSheet
      open={open}
      onClose={onClose}
      title={t('ludo.leave.title')}
      text={t(placed ? 'ludo.leave.placed.note' : live ? 'ludo.leave.live.note' : 'ludo.leave.pause.note')}
      stay={t('ludo.leave.stay')}
      ways={[
        { label: t(placed || live ? 'ludo.leave.out' : 'ludo.leave.pause'), onClick: async () => onPause() },
        ...(placed ? [] : [surrender]),
      ]}
    />
  )
}
