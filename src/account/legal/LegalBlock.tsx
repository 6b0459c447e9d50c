import type { Bilingual } from '#/core/i18n/locale'
import type { DocBlock } from '#/core/text/docBlocks'
import { type Inline, RichLine } from '#/ui/kit/text/RichText'

export function LegalBlock({ block, pick }: { block: DocBlock; pick: (text: Bilingual) => string }) {
  if (block.k === 'row')
    return (
      <div className="border-line border-b py-3 sm:flex sm:items-baseline sm:gap-4">
        <p className="h3 sm:w-40 sm:shrink-0">{pick(block.a)}</p>
        <p className="small text-pretty text-ink-muted">{pick(block.b)}</p>
      </div>
    )
  const text = pick(block.text)
  switch (block.k) {
    case 'h':
      return <h3 className="h2 mt-8 text-balance">{text}</h3>
    case 'p':
      return (
        <p className="mt-2 text-pretty text-ink-muted">
          <InlineText text={text} />
        </p>
      )
    case 'li':
      return (
        <div className="mt-2 flex gap-3 text-ink-muted">
          <span aria-hidden="true" className="mt-2.25 size-1.5 shrink-0 rounded-full bg-brand" />
          <p className="text-pretty">
            <InlineText text={text} />
          </p>
        </div>
      )
    case 'note':
      return (
        <p className="my-4 text-pretty rounded-field bg-surface-2 p-4 text-ink-muted">
          <InlineText text={text} />
        </p>
      )
    case 'warn':
      return (
        <p className="my-4 text-pretty rounded-field bg-warning-soft p-4 text-ink">
          <InlineText text={text} />
        </p>
      )
  }
}

/** An e-mail address. Lines must not break at its hyphens, because it could be misread. */
const ADDRESS = /([\w-]+@[\w.]+\w)/
const inOneLine: Inline = (piece) =>
  piece.split(ADDRESS).map((part, k) =>
    k % 2 ? (
      // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the part
      <bdi key={k} className="whitespace-nowrap">
        {part}
      </bdi>
    ) : (
      part
    ),
  )

/** Text between `**` is bold. */
const InlineText = ({ text }: { text: string }) => <RichLine text={text} inline={inOneLine} />
