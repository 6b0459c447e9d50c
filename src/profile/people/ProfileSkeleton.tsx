import type { ReactNode } from 'react'
import { useT } from '#/core/i18n/hooks'
import { Card } from '#/ui/kit/Card'
import { Bone, Bones } from '#/ui/kit/screens/Bones'
import { Screen } from '#/ui/kit/screens/Screen'

const Block = ({ children }: { children: ReactNode }) => <Card className="flex flex-wrap gap-2 p-4">{children}</Card>

/** The skeleton of a profile that is loading. Its back button already works. */
export function ProfileSkeleton() {
  const t = useT()
  return (
    <Screen picture={<Bone className="h-93 rounded-none" />}>
      <Bones label={t('profile.loading')} className="flex flex-col gap-3">
        <div className="flex gap-3 py-2">
          {['views', 'friends', 'likes'].map((stat) => (
            <Bone key={stat} className="h-10 flex-1 rounded-field" />
          ))}
        </div>
        <div className="flex gap-2.5">
          <Bone className="h-12.5 flex-1 rounded-field" />
          <Bone className="h-12.5 flex-1 rounded-field" />
        </div>
        <Block>
          <Bone className="h-4 w-full rounded-full" />
          <Bone className="h-4 w-[88%] rounded-full" />
          <Bone className="h-4 w-[52%] rounded-full" />
        </Block>
        <Block>
          {[72, 54, 96, 62, 80].map((width) => (
            <Bone key={width} className="h-8.5 rounded-full" style={{ width }} />
          ))}
        </Block>
        <Block>
          {['a', 'b', 'c'].map((tile) => (
            <Bone key={tile} className="aspect-square flex-1 rounded-2xl" />
          ))}
        </Block>
      </Bones>
    </Screen>
  )
}
