import { cn } from '../cn'
import { type Block, readBlocks } from './markup'
import { type Inline, RichLine, RichText } from './RichText'

function Drawn({ block, inline }: { block: Block; inline?: Inline }) {
  if (block.kind === 'list')
    return (
      <ul className="flex flex-col gap-1.5">
        {block.items.map((item, k) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the item
          <li key={k} className="flex gap-2">
            <span className="mt-[calc(0.5lh-3px)] size-1.5 shrink-0 rounded-full bg-brand" />
            <span className="min-w-0">
              <RichLine text={item} inline={inline} />
            </span>
          </li>
        ))}
      </ul>
    )
  return block.kind === 'heading' ? (
    <h3 className="small font-bold text-ink">
      <RichLine text={block.text} inline={inline} />
    </h3>
  ) : (
    <p>
      <RichText text={block.text} inline={inline} />
    </p>
  )
}

/** A text with markup: paragraphs, lists and headings. */
export const RichBody = ({ text, className, inline }: { text: string; className?: string; inline?: Inline }) => (
  <div className={cn('flex flex-col gap-2', className ?? 'small text-ink-muted leading-[1.75]')}>
    {readBlocks(text).map((block, k) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the block
      <Drawn key={k} block={block} inline={inline} />
    ))}
  </div>
)
