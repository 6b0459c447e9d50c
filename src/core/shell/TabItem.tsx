/*
 * Supplies the name, picture and count of a tab. The bubble and the icon are hidden from screen
 * readers, so a count reaches them through the name, and there only for `/me`.
 */
import { useFlavor } from '#/core/net/flavour'
import { useMePerson } from '#/people/ownIdentity'
import { useNum, useT } from '#/ui/i18n/hooks'
import { Photo } from '#/ui/identity/Photo'
import { cn } from '#/ui/kit/cn'
import type { Tab } from './tabs'

export function useTabName(tab: Tab, count: number): string {
  const t = useT()
  const num = useNum()
  const { around } = useFlavor()
  // Only `/me` in a flavor with `around` gets the count added, as in "label — views"; for other
  // tabs `count` is ignored.
  return tab.path === '/me' && around ? `${t(tab.label)} — ${t('tab.me.views', { count: num(count) })}` : t(tab.label)
}

/** The tab's picture: its icon, or the person's own face in a ring. */
export function TabIcon({ tab, active }: { tab: Tab; active: boolean }) {
  const { photos, fallback } = useMePerson()
  const Icon = tab.icon
  // A tab without an icon falls through to the photo, of which the first is used, with `fallback`
  // beside it for when there is none.
  if (Icon) return <Icon aria-hidden="true" size={22} strokeWidth={active ? 2.3 : 2} />
  return (
    <span className={cn('block rounded-full border-[1.5px] p-px', active ? 'border-love' : 'border-line-strong')}>
      <Photo src={photos[0]} fallback={fallback} tiny eager className="size-[22px] rounded-full" />
    </span>
  )
}

/**
 * Zero and negative counts draw nothing. A count of 999 keeps the near offset, while 1000 moves
 * the bubble further up and outwards.
 */
export function CountBubble({ count, mine }: { count: number; mine: boolean }) {
  const num = useNum()
  if (count <= 0) return null
  return (
    <b
      aria-hidden="true"
      className={cn(
        'tiny absolute start-full min-w-[17px] rounded-full px-1 text-center text-white ring-2 ring-surface',
        mine ? 'bg-cosmic' : 'bg-count',
        // A long one would cover the picture.
        count < 1000 ? '-top-1.5 -ms-2.5' : '-top-3 -ms-3.5',
      )}
    >
      {num(count)}
    </b>
  )
}
