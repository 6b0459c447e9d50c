import { useT } from '#/ui/i18n/hooks'
import { Bone, Bones } from '#/ui/kit/Bones'
import './bento.css'

/** Columns by rows. */
const CELLS = ['1 3', '2 2', '1 1', '1 1', '2 1', '1 1']

const areaOf = (cell: string) => {
  const [columns, rows] = cell.split(' ')
  return `span ${rows} / span ${columns}`
}

export function BentoSkeleton() {
  const t = useT()
  return (
    <Bones label={t('explore.loading')} className="flex flex-col gap-6">
      {['first', 'second'].map((block) => (
        <div key={block}>
          <div className="flex items-center gap-2 px-1 pb-3">
            <Bone className="h-4 w-28 rounded-full" />
            <Bone className="h-3 w-16 rounded-full" />
          </div>
          <div className="bento-box">
            <div className="bento">
              {CELLS.map((cell, k) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: they never change
                <Bone key={k} className="rounded-2xl" style={{ gridArea: areaOf(cell) }} />
              ))}
            </div>
          </div>
        </div>
      ))}
    </Bones>
  )
}
