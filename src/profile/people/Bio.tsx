import type { Person } from '#/people/person'
import { langAndDir } from '#/ui/text/langAndDir'

export function Bio({ person }: { person: Person }) {
  const text = person.bio.trim()
  return (
    text && (
      <p className="body select-text leading-[1.75]">
        <bdi {...langAndDir(text)}>{text}</bdi>
      </p>
    )
  )
}
