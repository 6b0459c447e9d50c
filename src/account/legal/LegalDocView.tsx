import { CalendarCheck } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { localizeDigits } from '#/ui/i18n/format'
import { useLocale, usePick, useT } from '#/ui/i18n/hooks'
import { Spinner } from '#/ui/kit/Spinner'
import { formatIsoDay } from '#/ui/text/dates'
import { LegalBlock } from './LegalBlock'
import { type LegalDoc, legalDocMeta } from './legalDocs'
import { loadLegalDoc } from './loadLegalDoc'

/** One document. A different `id` needs a different `key`, so that the old text never shows under the new title. */
export function LegalDocView({ id, header }: { id: string; header: ReactNode }) {
  const pick = usePick()
  const [doc, setDoc] = useState<LegalDoc>()
  useEffect(() => {
    let gone = false
    void loadLegalDoc(id).then((loaded) => gone || setDoc(loaded))
    return () => {
      gone = true
    }
  }, [id])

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
        // biome-ignore lint/suspicious/noArrayIndexKey: a block is its place in the document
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
