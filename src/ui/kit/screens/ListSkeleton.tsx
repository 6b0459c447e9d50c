import { useT } from '#/core/i18n/hooks'
import { cn } from '../cn'
import { Bone, Bones } from './Bones'

interface ListBonesProps {
  rows?: number
  /** Round placeholders, for lists of people. */
  faces?: boolean
  className?: string
}

/** The skeleton of a list that is loading. */
export function ListSkeleton({ rows = 6, faces = false, className }: ListBonesProps) {
  const t = useT()
  return (
    <Bones label={t('common.loading')} className={className}>
      {Array.from({ length: rows }, (_, row) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the outline
        <div key={row} className="flex min-h-18 items-center gap-3 px-3">
          <Bone className={faces ? 'size-12 rounded-full' : 'size-9.5 rounded-[13px]'} />
          <div className="grid flex-1 gap-2">
            <Bone className={cn('h-3.5 rounded-full', row % 2 ? 'w-2/5' : 'w-1/3')} />
            <Bone className={cn('h-2.5 rounded-full', row % 3 ? 'w-3/5' : 'w-4/5')} />
          </div>
        </div>
      ))}
    </Bones>
  )
}
