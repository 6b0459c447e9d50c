/*
 * Shows the perks of gold as a grid of icons with labels, leaving out those marked `around` for
 * users whose flavor lacks it.
 */
import { useFlavor } from '#/core/access/flavor'
import { useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { GOLD_PERKS } from './perkList'

/** A short list of the benefits of gold membership. */
export function GoldPerks() {
  const t = useT()
  const flavor = useFlavor()
  const perks = GOLD_PERKS.filter(({ around }) => flavor.around || !around)
  // The column count follows the filtered list: with 2 perks left there are two columns, from 3 on
  // there are three.
  return (
    <ul className={cn('grid gap-x-2 gap-y-4', perks.length < 3 ? 'grid-cols-2' : 'grid-cols-3')}>
      {perks.map(({ label, icon: Icon }) => (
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
