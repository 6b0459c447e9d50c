import type { MouseEvent } from 'react'
import { firstProfilePhoto, useProfileStore } from '#/account/profileStore'
import { useFlavor } from '#/core/access/flavor'
import { useNum, useT } from '#/core/i18n/hooks'
import { avatarArt } from '#/ui/identity/avatars'
import { Photo } from '#/ui/identity/Photo'
import { cn } from '#/ui/kit/cn'
import type { Tab } from '../tabs'

/** With these keys, the browser opens the link in a new tab or window. */
export const shouldOpenInNewTab = ({ ctrlKey, metaKey, shiftKey, altKey }: MouseEvent): boolean => ctrlKey || metaKey || shiftKey || altKey

/** A tab's accessible name: its label and the number of new items. */
export function useTabNames(): (tab: Tab, count: number) => string {
  const t = useT()
  const num = useNum()
  const { around } = useFlavor()
  return (tab, count) => {
    const label = tab.path !== '/me' ? count > 0 && 'tab.unread' : around && 'tab.me.views'
    return label ? `${t(tab.label)} — ${t(label, { count: num(count) })}` : t(tab.label)
  }
}

/** A tab's icon, or the user's avatar in a ring. */
export function TabIcon({ tab: { icon: Icon }, active }: { tab: Tab; active: boolean }) {
  return Icon ? <Icon aria-hidden="true" size={22} strokeWidth={active ? 2.3 : 2} /> : <MyFace active={active} />
}

function MyFace({ active }: { active: boolean }) {
  const photo = useProfileStore(firstProfilePhoto)
  const art = useProfileStore(({ avatar }) => avatarArt(avatar))
  return (
    <span className={cn('block rounded-full border-[1.5px] p-px', active ? 'border-love' : 'border-line-strong')}>
      <Photo src={photo ?? art} fallback={art} tiny eager className="size-[22px] rounded-full" />
    </span>
  )
}

export function CountBubble({ count, mine }: { count: number; mine: boolean }) {
  const num = useNum()
  return (
    <b
      aria-hidden="true"
      className={cn(
        'tiny absolute start-full min-w-[1lh] rounded-full px-1 text-center text-white ring-2 ring-surface',
        mine ? 'bg-cosmic' : 'bg-count',
        // A long badge would cover the icon.
        count < 1000 ? 'bottom-[calc(100%-10px)] -ms-2.5' : 'bottom-[calc(100%-4px)] -ms-3.5',
      )}
    >
      {num(count)}
    </b>
  )
}
