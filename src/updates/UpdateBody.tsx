import { ArrowRight, Sparkles } from 'lucide-react'
import { APP_VERSION } from '#/core/build/appVersion'
import { localizeDigits } from '#/core/i18n/format'
import { useLocale, useT } from '#/core/i18n/hooks'
import { motion } from '#/ui/kit/animation/motion'
import { riseIn, stagger } from '#/ui/kit/animation/transitions'
import { UpdateProgressIcon } from './UpdateProgressIcon'
import type { UpdateOffer } from './updateOffer'

function VersionLine({ name }: { name: string }) {
  const t = useT()
  const locale = useLocale()
  const [now, next] = [localizeDigits(APP_VERSION, locale), localizeDigits(name, locale)]
  return (
    <p className="small mt-3">
      <span className="sr-only">{`${t('update.current')} ${now} – ${t('update.next')} ${next}`}</span>
      <span aria-hidden="true" className="flex max-w-80 items-center justify-center gap-2 text-ink-muted">
        <bdi dir="ltr">{now}</bdi>
        <ArrowRight size={16} className="mirror shrink-0 text-ink-faint" />
        <bdi dir="ltr" className="min-w-0 truncate rounded-full bg-brand-soft px-2.5 py-0.5 font-bold text-brand">
          {next}
        </bdi>
      </span>
    </p>
  )
}

/** The new version and its release notes. */
export function UpdateBody({ offer }: { offer: UpdateOffer }) {
  const t = useT()
  const locale = useLocale()
  const notes = offer.notes[locale]
  const lead = offer.forced
    ? t('update.lead.forced')
    : !notes.length && t('update.lead.soft', { version: localizeDigits(offer.name, locale) })
  return (
    <div className="flex flex-col items-center text-center">
      <UpdateProgressIcon />
      <h2 className="h1 mt-4">{offer.forced ? t('update.title.forced') : t('update.title.soft')}</h2>
      {offer.name && <VersionLine name={offer.name} />}
      {lead && <p className="wrap-anywhere mt-3 max-w-80 text-balance text-ink-muted">{lead}</p>}
      {notes.length > 0 && (
        <section className="mt-5 w-full rounded-card bg-surface-2 p-4 text-start">
          <h3 className="h3 flex items-center gap-2">
            <Sparkles aria-hidden="true" size={16} className="text-brand" />
            {t('update.whatsNew')}
          </h3>
          <motion.ul variants={stagger(0.045)} initial="hidden" animate="show" className="mt-2 flex flex-col gap-1.5">
            {notes.map((line) => (
              <motion.li key={line} variants={riseIn} className="flex gap-2.5">
                <span aria-hidden="true" className="mt-[9px] size-1.5 shrink-0 rounded-full bg-brand" />
                <span className="min-w-0 flex-1">
                  <bdi>{line}</bdi>
                </span>
              </motion.li>
            ))}
          </motion.ul>
        </section>
      )}
    </div>
  )
}
