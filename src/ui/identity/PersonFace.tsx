import { memo } from 'react'
import { useLocale } from '#/ui/i18n/hooks'
import { kindOf } from '#/ui/rules/styleCatalogue'
import { Avatar, type FaceSize } from './Avatar'
import { nameOf, photoOf, type Someone, sealOfPerson } from './someone'

interface PersonFaceProps {
  person: Someone
  /** `xs` 24, `sm` 32, `md` 44, `lg` 64, `xl` 108, or px. */
  size?: FaceSize
  /** Shows whether they are online. */
  presence?: boolean
  /** Shows who vouches for them. Where the name stands beside the face, it does. */
  seal?: boolean
  /** For a face without its name beside it: says the name to those who don't see it. */
  named?: boolean
  /** A ring of this colour, apart from the picture. */
  frame?: string
  /** For the first screenful. */
  eager?: boolean
  className?: string
}

/** How a person looks everywhere: their photo or the face that stands in for it, and what they have earned and wear. */
export const PersonFace = memo(function PersonFace({ person, presence, seal, named, ...look }: PersonFaceProps) {
  const locale = useLocale()
  return (
    <Avatar
      {...look}
      src={photoOf(person)}
      fallback={person.fallback}
      name={named ? nameOf(person, locale) : undefined}
      gold={person.gold}
      aura={kindOf(person.style?.aura)}
      online={presence ? !!person.online : undefined}
      seal={seal ? sealOfPerson(person) : null}
    />
  )
})
