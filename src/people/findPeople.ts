import { type FoldedField, matchFolded, searchTokens } from '#/ui/text/match'
import { normalizeText } from '#/ui/text/normalize'
import type { Person } from './person'

/** A name is folded once, and not with every letter that is typed. */
const known = new WeakMap<Person, readonly FoldedField[]>()

function namesOf(person: Person): readonly FoldedField[] {
  const names =
    known.get(person) ?? [person.name.fa, person.name.en, person.username].map((name): FoldedField => [normalizeText(name ?? ''), 1])
  known.set(person, names)
  return names
}

/** Those whose names hold every word of the query, on whatever keyboard it was typed. They keep their order. */
export function findPeople(people: readonly Person[], query: string): readonly Person[] {
  const words = searchTokens(query)
  return words.length ? people.filter((person) => matchFolded(namesOf(person), words) > 0) : people
}
