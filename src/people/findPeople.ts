import { type FoldedField, matchFolded, searchTokens } from '#/core/text/match'
import { normalizeText } from '#/core/text/normalize'
import type { Person } from './person'

/** Names are normalized once, not again for every typed letter. */
const known = new WeakMap<Person, readonly FoldedField[]>()

function namesOf(person: Person): readonly FoldedField[] {
  const names = known.get(person) ?? [person.name, person.username].map((name): FoldedField => [normalizeText(name ?? ''), 1])
  known.set(person, names)
  return names
}

/** Returns whether somebody else in the list has the same name, however it is spelled. Their usernames tell such people apart. */
export function findNamesakes(people: readonly Person[]): (person: Person) => boolean {
  const nameOf = (person: Person) => namesOf(person)[0]![0]
  const names = people.map(nameOf)
  return (person) => names.indexOf(nameOf(person)) < names.lastIndexOf(nameOf(person))
}

/** The people whose names contain every word of the query, whatever keyboard it was typed on. Keeps their order. */
export function findPeople(people: readonly Person[], query: string): readonly Person[] {
  const words = searchTokens(query)
  return words.length ? people.filter((person) => matchFolded(namesOf(person), words) > 0) : people
}
