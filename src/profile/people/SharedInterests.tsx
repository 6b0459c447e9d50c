import { sharedInterests } from '#/account/sharedInterests'
import { usePick } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { cn } from '#/ui/kit/cn'

/** A person's interests. Those that the user shares come first and are highlighted. */
export function SharedInterests({ person }: { person: Person }) {
  const pick = usePick()
  const shared = sharedInterests(person)
  const others = person.interests.filter((interest) => !shared.includes(interest))
  return (
    <ul className="flex flex-wrap gap-2">
      {[...shared, ...others].map((interest, k) => (
        <li
          key={interest.en}
          className={cn(
            'small inline-flex h-8.5 items-center gap-1.5 rounded-full px-3',
            k < shared.length ? 'bg-love-soft font-bold text-love' : 'text-ink-muted inset-ring inset-ring-line-strong',
          )}
        >
          {k < shared.length && <span aria-hidden="true" className="size-1.5 rounded-full bg-current" />}
          {pick(interest)}
        </li>
      ))}
    </ul>
  )
}
