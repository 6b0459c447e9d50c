import { useT } from '#/core/i18n/hooks'
import { Bone, Bones } from '#/ui/kit/screens/Bones'
import { boxOf, lengthOf, packBento } from './bento'
import './bento.css'

const { places, rows } = packBento([
  { columns: 1, rows: 3 },
  { columns: 2, rows: 2 },
  { columns: 1, rows: 1 },
  { columns: 1, rows: 1 },
  { columns: 2, rows: 1 },
  { columns: 1, rows: 1 },
])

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
            <div className="bento" style={{ height: lengthOf(rows) }}>
              {places.map((place) => (
                <Bone key={`${place.row} ${place.column}`} className="absolute rounded-2xl" style={boxOf(place)} />
              ))}
            </div>
          </div>
        </div>
      ))}
    </Bones>
  )
}
