import { useT } from '#/core/i18n/hooks'
import type { Faq } from './faqEntries'

/** A question from the FAQ that may solve the user's problem, with its answer. */
export function FaqAnswerCard({ entry }: { entry: Faq }) {
  const t = useT()
  return (
    <div className="rounded-card bg-brand-soft p-4">
      <h3 className="h3 text-brand">{t(entry.q)}</h3>
      <p className="mt-1 text-pretty">{t(entry.a)}</p>
    </div>
  )
}
