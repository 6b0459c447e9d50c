import { Users } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { Card } from '#/ui/kit/Card'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Bone, Bones } from '#/ui/kit/screens/Bones'

export function RoomsSkeleton() {
  const t = useT()
  return (
    <Bones label={t('game.loading')}>
      <Card className="flex items-center gap-3 p-3">
        <IconTile>
          <Users size={20} />
        </IconTile>
        <span className="grid flex-1 gap-2">
          <Bone className="h-3 w-3/5" />
          <Bone className="h-2.5 w-2/5" />
        </span>
        <Bone className="h-9 w-18.5 rounded-[10px]" />
      </Card>
    </Bones>
  )
}

export function NearbySkeleton() {
  const t = useT()
  return (
    <Bones label={t('game.loading')} className="flex gap-1.5">
      {[0, 1, 2, 3, 4].map((k) => (
        <span key={k} className="grid w-16 shrink-0 justify-items-center gap-2">
          <Bone className="size-12.5 rounded-full" />
          <Bone className="h-2.5 w-10" />
          <Bone className="h-2 w-7" />
        </span>
      ))}
    </Bones>
  )
}
