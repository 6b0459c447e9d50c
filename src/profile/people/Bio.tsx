import { langAndDir } from '#/core/text/langAndDir'
import type { Person } from '#/people/person'

export function Bio({ person }: { person: Person }) {
  const text = person.bio.trim()
  return (
    text && (
      <p className="body select-text whitespace-pre-line leading-[1.75]">
        <bdi {...langAndDir(text)}>{text}</bdi>
      </p>
    )
  )
}
