import { Check } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { Rise } from '#/ui/kit/animation/Rise'
import { Button } from '#/ui/kit/buttons/Button'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { useEndOnLeave } from '#/ui/navigation/visits'

/** Shown in a sheet after a report or a block. */
export function ReportDone({ title, text, onClose }: { title: string; text: string; onClose: () => void }) {
  const t = useT()
  useEndOnLeave(onClose)
  return (
    <Rise role="status" className="flex flex-col items-center gap-2 pt-2 text-center">
      <IconTile tone="success" className="mb-2 size-18 rounded-full">
        <Check size={34} strokeWidth={2.5} />
      </IconTile>
      <h2 className="h1">{title}</h2>
      <p className="max-w-72 text-balance text-ink-muted">{text}</p>
      <Button size="lg" block className="mt-5" onClick={onClose}>
        {t('common.close')}
      </Button>
    </Rise>
  )
}
