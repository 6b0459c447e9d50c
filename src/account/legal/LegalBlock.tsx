import type { Bilingual } from '#/ui/i18n/locale'
import { RichLine } from '#/ui/kit/RichText'
import type { DocBlock } from '#/ui/text/docBlocks'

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
          <InlineBold text={text} />
        </p>
      )
    case 'li':
      return (
        <div className="mt-2 flex gap-3 text-ink-muted">
          <span aria-hidden="true" className="mt-2.25 size-1.5 shrink-0 rounded-full bg-brand" />
          <p className="text-pretty">
            <InlineBold text={text} />
          </p>
        </div>
      )
    case 'note':
      return (
        <p className="my-4 text-pretty rounded-field bg-surface-2 p-4 text-ink-muted">
          <InlineBold text={text} />
        </p>
      )
    case 'warn':
      return (
        <p className="my-4 text-pretty rounded-field bg-warning-soft p-4 text-ink">
          <InlineBold text={text} />
        </p>
      )
  }
}

/** Text between `**` is bold. */
const InlineBold = ({ text }: { text: string }) => (text.includes('**') ? <RichLine text={text} /> : text)
