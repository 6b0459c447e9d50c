import { matchRange } from '#/core/text/match'

/** A text in which the first search word is highlighted. */
export function MatchHighlight({ text, terms }: { text: string; terms: readonly string[] }) {
  const range = matchRange(text, terms[0])
  if (!range) return text
  const [start, end] = range
  return (
    <>
      {text.slice(0, start)}
      <mark className="rounded bg-brand-soft font-bold text-brand">{text.slice(start, end)}</mark>
      {text.slice(end)}
    </>
  )
}
