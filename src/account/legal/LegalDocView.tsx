import { CalendarCheck } from 'lucide-react'
import type { ReactNode } from 'react'
import { localizeDigits } from '#/core/i18n/format'
import { useLocale, usePick, useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { formatIsoDay } from '#/core/text/dates'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { LegalBlock } from './LegalBlock'
import { legalDocMeta } from './legalDocs'
import { loadLegalDoc } from './loadLegalDoc'

/** One document. A different `id` needs a different `key`, so that the old text never shows under the new title. */
export function LegalDocView({ id, header }: { id: string; header: ReactNode }) {
  const pick = usePick()
  const { data: doc, failed, reload } = useLoad(() => loadLegalDoc(id), [id])

  if (!doc && failed) return <OfflineState onRetry={reload} />
  if (!doc)
    return (
      <div className="grid min-h-60 place-items-center text-brand">
        <Spinner size={22} />
      </div>
    )
  return (
    <article className="pb-4">
      {header}
      <p className="mt-3 text-pretty rounded-card bg-brand-soft p-4 text-ink">{pick(doc.summary)}</p>
      {doc.blocks.map((block, k) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the block
        <LegalBlock key={k} block={block} pick={pick} />
      ))}
    </article>
  )
}

export function LegalVersionLine({ id }: { id: string }) {
  const t = useT()
  const locale = useLocale()
  const { version, effective } = legalDocMeta(id)
  return (
    <p className="tiny flex items-center gap-1.5 text-ink-faint">
      <CalendarCheck size={14} aria-hidden="true" />
      {t('legal.version', { v: localizeDigits(version, locale), d: formatIsoDay(effective, locale) })}
    </p>
  )
}
