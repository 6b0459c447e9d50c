import { ChevronLeft } from 'lucide-react'
import { usePick, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { legalDocMeta } from './legalDocs'

export function LegalDocHeader({ id, onBack }: { id: string; onBack: () => void }) {
  const t = useT()
  const pick = usePick()
  return (
    <header className="flex items-center gap-3 px-5 pb-3">
      <PlainButton
        data-back
        aria-label={t('common.back')}
        className="hit grid size-9 shrink-0 place-items-center rounded-full bg-surface-2 text-ink transition duration-150 ease-kv active:scale-95"
        feel="light"
        onClick={onBack}
      >
        <ChevronLeft size={20} className="mirror" />
      </PlainButton>
      <h2 className="h2 min-w-0 truncate">{pick(legalDocMeta(id).title)}</h2>
    </header>
  )
}
