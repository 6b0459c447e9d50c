import { ShieldAlert } from 'lucide-react'
import { useEffect } from 'react'
import { useSanctionSheet } from '#/core/access/sanctionSheet'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useWhenFree } from '#/ui/navigation/interruptions/whenFree'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { canAppeal } from './notices'
import { useSanctionText } from './useSanctionText'

/** Explains a restriction when the user tries something that is blocked: for how long, and why. */
export function SanctionSheet() {
  const t = useT()
  const describe = useSanctionText()
  const navigate = useNavigate()
  const { scope, sanction, by, close } = useSanctionSheet()
  const isTurn = useWhenFree('restriction', sanction !== null && by === 'app')
  const isOpen = sanction !== null && (by === 'user' || isTurn)
  useEffect(() => {
    if (isOpen) haptic('warning')
  }, [isOpen])
  if (!scope || !isOpen) return <Sheet open={false} onClose={close} title={undefined} />

  const { id, appeal } = sanction
  const { title, reason } = describe(scope, sanction)
  return (
    <Sheet
      open
      onClose={close}
      title={title}
      header={null}
      footer={
        <div className="flex flex-col gap-2">
          <Button variant="primary" size="lg" block onClick={close}>
            {t('sanction.ok')}
          </Button>
          {canAppeal(sanction) && (
            <Button
              size="lg"
              block
              onClick={() => {
                close()
                navigate(`/settings/account?appeal=${id}`)
              }}
            >
              {t('sanction.appeal')}
            </Button>
          )}
        </div>
      }
    >
      <div className="flex flex-col items-center gap-2 pt-1 text-center">
        <IconTile tone="warning" className="mb-1 size-16 rounded-full">
          <ShieldAlert size={30} />
        </IconTile>
        <h2 className="h2 text-balance">{title}</h2>
        <p className="text-ink-muted">{reason}</p>
        {appeal && <p className="small text-ink-muted">{t(`sanction.appeal.${appeal.status}`)}</p>}
      </div>
    </Sheet>
  )
}
