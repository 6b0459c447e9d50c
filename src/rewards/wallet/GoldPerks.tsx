import { useT } from '#/ui/i18n/hooks'
import { GOLD_PERKS } from './goldPerks'

/** A short list of the benefits of gold membership. */
export function GoldPerks() {
  const t = useT()
  return (
    <ul className="grid grid-cols-3 gap-x-2 gap-y-4">
      {GOLD_PERKS.map(({ label, icon: Icon }) => (
        <li key={label} className="flex flex-col items-center gap-1.5 text-center">
          <span className="grid size-11 place-items-center rounded-full bg-gold-soft text-gold">
            <Icon size={20} aria-hidden="true" />
          </span>
          <span className="tiny text-balance font-medium text-ink">{t(label)}</span>
        </li>
      ))}
    </ul>
  )
}
