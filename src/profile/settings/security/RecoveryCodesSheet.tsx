import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { CopyButton } from '#/ui/kit/buttons/CopyButton'
import { Sheet } from '#/ui/kit/sheets/Sheet'

interface RecoveryCodesSheetProps {
  /** The sheet is open while this is set. The codes aren't stored, so they can't be shown again. */
  codes: string[] | null
  onClose: () => void
}

export function RecoveryCodesSheet({ codes, onClose }: RecoveryCodesSheetProps) {
  const t = useT()
  return (
    <Sheet
      open={codes !== null}
      // Only the button closes it, because the earlier codes no longer work.
      onClose={() => {}}
      title={t('security.recovery.title')}
      footer={
        <Button variant="primary" size="lg" block onClick={onClose}>
          {t('security.recovery.saved')}
        </Button>
      }
    >
      {codes && <Codes codes={codes} />}
    </Sheet>
  )
}

function Codes({ codes }: { codes: string[] }) {
  const t = useT()
  return (
    <div className="flex flex-col gap-4">
      <p className="text-ink-muted">{t('security.recovery.intro')}</p>
      <ul
        dir="ltr"
        className="grid select-text grid-cols-2 gap-x-4 gap-y-2 rounded-card bg-surface-2 p-4 text-center font-bold tabular-nums"
      >
        {codes.map((code) => (
          <li key={code}>{code}</li>
        ))}
      </ul>
      <CopyButton variant="tonal" label={t('security.recovery.copy')} text={codes.join('\n')} />
      <p className="small text-ink-muted">{t('security.recovery.once')}</p>
    </div>
  )
}
