import type { Person } from '#/people/person'
import { asWritten } from '#/ui/text/asWritten'

export function Bio({ person }: { person: Person }) {
  const text = person.bio.trim()
  return (
    text && (
      <p className="body select-text leading-[1.75]">
        <bdi {...asWritten(text)}>{text}</bdi>
      </p>
    )
  )
}
