import { memo, type ReactNode } from 'react'
import { useLocale } from '#/ui/i18n/hooks'
import { cn } from '#/ui/kit/cn'
import { StyledName } from './StyledName'
import { nameOf, type Someone, sealOfPerson } from './someone'
import { VerifiedBadge } from './VerifiedBadge'

interface PersonNameProps {
  person: Someone
  /** Who vouches for them, behind the name. */
  seal?: boolean
  /** The text style, and the room that it has. */
  className?: string
  /** What follows the name and stays whole: an age, a level. */
  children?: ReactNode
}

/** A person's name on one line, in the style that they wear, with their seal. A long one is cut, its seal is not. */
export const PersonName = memo(function PersonName({ person, seal = true, className, children }: PersonNameProps) {
  const locale = useLocale()
  const kind = seal && sealOfPerson(person)
  return (
    <span className={cn('inline-flex min-w-0 max-w-full items-center gap-[0.3em] align-bottom', className)}>
      <StyledName gold={person.gold} look={person.style ?? undefined} className="min-w-0 truncate">
        {nameOf(person, locale)}
      </StyledName>
      {kind && <VerifiedBadge kind={kind} size="1.2em" />}
      {children}
    </span>
  )
})
