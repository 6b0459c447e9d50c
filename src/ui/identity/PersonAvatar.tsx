import { memo } from 'react'
import { kindOf } from '#/core/rules/styleCatalogue'
import { Avatar, type AvatarSize } from './Avatar'
import { photoOf, type Someone, sealOfPerson } from './someone'

interface PersonFaceProps {
  person: Someone
  /** `xs` is 24, `sm` 32, `md` 44, `lg` 64 and `xl` 108 px. Or a number in px. */
  size?: AvatarSize
  /** Shows a green dot if the person is online. */
  presence?: boolean
  /** Shows the verification badge. Not needed beside the person's name, which has one. */
  seal?: boolean
  /** Adds the person's name for screen readers. For avatars without the name beside them. */
  named?: boolean
  /** The colour of a ring with a gap around the picture. */
  frame?: string
  /** Loads the picture at once. For avatars that are visible from the start. */
  eager?: boolean
  className?: string
}

/** A person's avatar, the same everywhere: their photo or drawn avatar, with their badges and styles. */
export const PersonAvatar = memo(function PersonAvatar({ person, presence, seal, named, ...look }: PersonFaceProps) {
  return (
    <Avatar
      {...look}
      src={photoOf(person)}
      fallback={person.fallback}
      name={(named && person.name) || undefined}
      gold={person.gold}
      aura={kindOf(person.style?.aura)}
      online={presence && person.online}
      seal={seal ? sealOfPerson(person) : null}
    />
  )
})
