import { useT } from '#/core/i18n/hooks'
import { Card } from '#/ui/kit/Card'
import { Bone, Bones } from '#/ui/kit/screens/Bones'
import { HonourFrameSkeleton } from './HonourFrame'
import './ranking.css'

const STEPS = [
  { place: 2, face: 44, step: 40 },
  { place: 1, face: 64, step: 68 },
  { place: 3, face: 44, step: 28 },
] as const

/** Placeholder of a leaderboard that is loading. */
export function RankSkeleton() {
  const t = useT()
  return (
    <Bones label={t('rank.loading')} className="flex flex-col gap-5">
      <div dir="ltr" className="rank-podium">
        {STEPS.map(({ place, face, step }) => (
          <div key={place} className="flex flex-1 flex-col items-center gap-2">
            <HonourFrameSkeleton place={place} size={face} />
            <Bone className="h-4 w-16" />
            <Bone className="w-full rounded-b-none" style={{ height: step }} />
          </div>
        ))}
      </div>
      <Card className="divide-y divide-line">
        {[62, 48, 70, 54, 60].map((width) => (
          <div key={width} className="flex h-15 items-center gap-3 px-4">
            <Bone className="size-4" />
            <Bone className="size-11 rounded-full" />
            <Bone className="h-4" style={{ width: `${width - 20}%` }} />
          </div>
        ))}
      </Card>
    </Bones>
  )
}
