import { Check, ChevronRight, Globe } from 'lucide-react'
import { WEBSITE } from '#/core/build/addresses'
import { usePick, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Badge } from '#/ui/kit/text/Badge'
import { useProfileStore } from '../profileStore'
import { LEGAL_DOCS, type LegalDocMeta } from './legalDocs'
import { useLegalSheet } from './legalSheetStore'

export function LegalIndex() {
  const t = useT()
  return (
    <>
      <p className="small text-pretty px-1 text-ink-muted">{t('legal.intro')}</p>
      <div className="my-4 divide-y divide-line overflow-hidden rounded-card bg-surface shadow-elev-1">
        {LEGAL_DOCS.map((doc) => (
          <DocRow key={doc.id} doc={doc} />
        ))}
      </div>
      <p className="tiny flex items-center gap-1.5 px-1 text-ink-faint">
        <Globe size={14} aria-hidden="true" />
        {t('legal.web', { site: WEBSITE })}
      </p>
    </>
  )
}

function DocRow({ doc }: { doc: LegalDocMeta }) {
  const t = useT()
  const pick = usePick()
  const push = useLegalSheet((sheet) => sheet.push)
  const accepted = useProfileStore((profile) => profile.consent?.version)
  return (
    <PlainButton
      className="flex w-full items-center gap-3 px-4 py-3 text-start active:bg-surface-2"
      feel="select"
      onClick={() => push(doc.id)}
    >
      <span className="min-w-0 flex-1">
        <span className="flex flex-wrap items-center gap-x-2">
          <span className="h3">{pick(doc.title)}</span>
          {doc.consented && doc.version === accepted && (
            <Badge tone="live" icon={<Check size={12} strokeWidth={3} />}>
              {t('legal.accepted')}
            </Badge>
          )}
        </span>
        <span className="small block text-ink-muted">{pick(doc.blurb)}</span>
      </span>
      <ChevronRight size={18} className="mirror shrink-0 text-ink-faint" />
    </PlainButton>
  )
}
