import type { Person } from '#/people/person'
import { usePick } from '#/ui/i18n/hooks'
import { asWritten } from '#/ui/text/asWritten'

export function Bio({ person }: { person: Person }) {
  const text = usePick()(person.bio).trim()
  return (
    text && (
      <p className="body select-text leading-[1.75]">
        <bdi {...asWritten(text)}>{text}</bdi>
      </p>
    )
  )
}
