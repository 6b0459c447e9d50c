import { useNum, useT } from '#/core/i18n/hooks'
import { cn } from '#/ui/kit/cn'

/** The position in a series of items that show one after another. */
export function PageDots({ index, count }: { index: number; count: number }) {
  const t = useT()
  const num = useNum()
  return (
    <div className="flex flex-col items-center gap-1.5">
      <span className="tiny text-ink-muted tabular-nums">{t('badge.new.count', { a: num(index + 1), b: num(count) })}</span>
      <span aria-hidden="true" className="flex flex-wrap justify-center gap-1">
        {Array.from({ length: count }, (_, k) => (
          <span
            // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the dot
            key={k}
            className={cn(
              'h-1.5 rounded-full',
              k === index ? 'w-4 bg-brand' : 'w-1.5',
              k < index && 'bg-brand/50',
              k > index && 'bg-line-strong',
            )}
          />
        ))}
      </span>
    </div>
  )
}
