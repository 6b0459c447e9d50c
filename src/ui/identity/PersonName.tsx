import { memo, type ReactNode } from 'react'
import { cn } from '#/ui/kit/cn'
import { GoldCrown } from './GoldCrown'
import { StyledName } from './StyledName'
import { type Someone, sealOfPerson } from './someone'
import { VerifiedBadge } from './VerifiedBadge'

interface PersonNameProps {
  person: Someone
  /** Shows the verification badge after the name. */
  seal?: boolean
  /** For names over a photo: the width of the crown after a Gold member's name. */
  crown?: number
  /** Classes for the text style and the available width. */
  className?: string
  /** Content after the name that isn't truncated, such as the age or level. */
  children?: ReactNode
}

/** A person's name in one line, in their style and with the verification badge. A long name is truncated, the badge isn't. */
export const PersonName = memo(function PersonName({ person, seal = true, crown, className, children }: PersonNameProps) {
  const kind = seal && sealOfPerson(person)
  return (
    <span className={cn('inline-flex min-w-0 max-w-full items-center gap-[0.3em] align-bottom', className)}>
      <StyledName gold={person.gold} look={person.style ?? undefined} className="min-w-0 truncate">
        {person.name}
      </StyledName>
      {crown && person.gold && <GoldCrown width={crown} className="shrink-0" />}
      {kind && <VerifiedBadge kind={kind} size="1.2em" />}
      {children}
    </span>
  )
})
