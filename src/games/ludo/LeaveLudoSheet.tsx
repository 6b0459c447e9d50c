import { haptic } from '#/core/device/haptics'
import { useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { Sheet } from '#/ui/kit/Sheet'

interface LeaveLudoSheetProps {
  open: boolean
  /** Somebody sits at the table who would wait. */
  live: boolean
  onClose: () => void
  onPause: () => void
  onSurrender: () => void
}

/** A game can wait, or be given up. */
export function LeaveLudoSheet({ open, live, onClose, onPause, onSurrender }: LeaveLudoSheetProps) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('ludo.leave.title')}>
      <p className="text-ink-muted">{t(live ? 'ludo.leave.live.note' : 'ludo.leave.pause.note')}</p>
      <div className="mt-5 flex flex-col gap-2.5">
        <Button variant="primary" size="lg" block onClick={onClose}>
          {t('ludo.leave.stay')}
        </Button>
        <Button size="lg" block onClick={onPause}>
          {t(live ? 'ludo.leave.out' : 'ludo.leave.pause')}
        </Button>
        <Button
          variant="danger"
          size="lg"
          block
          onClick={() => {
            haptic('warning')
            onSurrender()
          }}
        >
          {t('ludo.surrender')}
        </Button>
      </div>
    </Sheet>
  )
}
