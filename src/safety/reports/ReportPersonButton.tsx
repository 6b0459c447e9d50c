import { useState } from 'react'
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { ReportSheet } from './ReportSheet'

interface ReportPersonButtonProps {
  person: { id: number; name: string }
  size?: 'sm' | 'lg'
}

/** Reports a person whom the user has already blocked, so its sheet has no button to block. */
export function ReportPersonButton({ person: { id, name }, size }: ReportPersonButtonProps) {
  const t = useT()
  const [open, setOpen] = useState(false)
  return (
    <>
      <Button size={size} variant="ghost" className="px-2.5" onClick={() => setOpen(true)}>
        {t('profile.report')}
      </Button>
      <ReportSheet target={open ? { key: `u${id}`, name, kind: 'person' } : null} onClose={() => setOpen(false)} />
    </>
  )
}
