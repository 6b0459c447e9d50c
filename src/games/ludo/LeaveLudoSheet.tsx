import { LeaveSheet } from '#/games/platform/end/LeaveSheet'
import { useT } from '#/ui/i18n/hooks'

interface LeaveLudoSheetProps {
  open: boolean
  /** Somebody sits at the table who would wait. */
  live: boolean
  /** The person has their place, which nothing takes from them: there is nothing to give up. */
  placed: boolean
  onClose: () => void
  onPause: () => void
  onSurrender: () => void
}

/** A game can wait, or be given up. */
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
