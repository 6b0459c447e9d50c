/*
 * Lists what an invited friend has to do, what is paid for it, and the general limits. Everything
 * comes from the invite store: conditions are turned into translated lines first, and the numbered
 * list and the payment box appear if at least one line results. Otherwise a retry state takes
 * their place, while the limits below stay visible in both cases.
 */
import { CalendarClock, ShieldAlert, Smartphone, Timer } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { ruleText } from './inviteConditions'
import { hydrateInvite, useInviteStore } from './inviteStore'

/** The conditions that an invited friend must meet before both are rewarded, and the amounts. */
export function InviteRulesSheet({ open, onClose }: { open: boolean; onClose: () => void }) {
  const t = useT()
  const num = useNum()
  // `hydratedAt` tells an empty answer from no answer. While it is null, an empty list stays empty
  // and leads to the retry state. Once it is set, an empty list is replaced by the two basic
  // conditions, so a `minLevel` of 6 gives the profile rule and a level rule with 6.
  const { conditions, minLevel, hydratedAt, windowDays, capPerDay, referrerDiamonds, inviteeDiamonds } = useInviteStore()
  // A server may list no conditions. These two always apply.
  const needs = conditions.length || hydratedAt === null ? conditions : [{ key: 'profile' }, { key: 'level', level: minLevel }]
  // A condition without a level gets 0, which matters only to texts that show a level.
  const rules = needs.flatMap(({ key, level = 0 }: (typeof conditions)[number]) => {
    const text = ruleText(key)
    // A key for which `ruleText` has no text yields an empty array, which flatMap drops, so the
    // numbering has no gaps.
    return text ? t(text, { level: num(level) }) : []
  })
  // With `referrerDiamonds` at 0, the payment text names only the friend's amount, and a further
  // line about the ladder is added. A `capPerDay` of 0 means that no daily limit is shown.
  return (
    <Sheet open={open} onClose={onClose} title={t('invite.rules.title')}>
      {rules.length ? (
        <>
          <p className="small pb-3 text-ink-muted">{t('invite.rules.lead')}</p>
          <ol className="relative flex flex-col gap-3.5 before:absolute before:inset-y-3 before:start-3.25 before:w-0.5 before:bg-line-strong">
            {rules.map((rule, k) => (
              <li key={rule} className="relative flex items-center gap-3">
                <span
                  aria-hidden="true"
                  className="small grid size-7 shrink-0 place-items-center rounded-full bg-brand font-bold text-on-brand"
                >
                  {num(k + 1)}
                </span>
                {rule}
              </li>
            ))}
          </ol>
          <div className="tone-diamond mt-5 rounded-card bg-tone-soft p-4">
            <h3 className="h3 text-tone">{t('invite.rules.pay.title')}</h3>
            <p className="flex items-center gap-2">
              <span className="text-pretty">
                {referrerDiamonds > 0
                  ? t('invite.rules.pay', { a: num(referrerDiamonds), b: num(inviteeDiamonds) })
                  : t('invite.rules.pay.them', { b: num(inviteeDiamonds) })}
              </span>
              <DiamondArt size={26} />
            </p>
            {!referrerDiamonds && <p className="tiny mt-1 text-ink-muted">{t('invite.rules.pay.ladder')}</p>}
          </div>
        </>
      ) : (
        <OfflineState title={t('invite.rules.unknown')} onRetry={hydrateInvite} />
      )}
      <ul className="mt-4 flex flex-col gap-3 rounded-card border border-line p-4">
        <Rule icon={<CalendarClock size={18} />}>{t('invite.rule.window', { n: num(windowDays) })}</Rule>
        <Rule icon={<Smartphone size={18} />}>{t('invite.rules.fine.device')}</Rule>
        {capPerDay > 0 && <Rule icon={<Timer size={18} />}>{t('invite.rules.fine.cap', { n: num(capPerDay) })}</Rule>}
        <Rule icon={<ShieldAlert size={18} />}>{t('invite.rules.fine.ban')}</Rule>
      </ul>
    </Sheet>
  )
}

/**
 * The icon is hidden from screen readers, so the text has to make sense without it.
 */
const Rule = ({ icon, children }: { icon: ReactNode; children: ReactNode }) => (
  <li className="small flex gap-2.5 text-ink-muted">
    <span aria-hidden="true" className="mt-0.5 shrink-0 text-ink-faint">
      {icon}
    </span>
    <span className="text-pretty">{children}</span>
  </li>
)
