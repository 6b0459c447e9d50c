import { Eye, Heart, Users } from 'lucide-react'
import { useCounts, useCountsLoaded } from '#/account/countsStore'
import { useCount, useT } from '#/core/i18n/hooks'
import { useHasSession } from '#/core/session/tokens'
import { useFollowStore } from '#/people/followStore'
import { useSamplePeople } from '#/people/loadSamplePeople'
import { type PeopleList, type PeopleListKind, usePeopleList } from '#/people/peopleListsStore'
import { type PeopleSheetKind, usePeopleSheetKinds } from '#/profile/people/PeopleListsSheet'
import { Photo } from '#/ui/identity/Photo'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { type Stat, StatRow } from '#/ui/kit/lists/StatRow'

const FACES = 3

/** The counts of views, likes and friends. Each opens the list of these people. */
export function MeStats({ onOpen }: { onOpen: (kind: PeopleSheetKind) => void }) {
  const t = useT()
  const count = useCount()
  const { views, viewsToday = 0, likes, friends } = useCounts()
  const isKnown = useCountsLoaded()
  const stats: Record<PeopleSheetKind, Stat> = {
    views: {
      label: t('me.stat.views.today'),
      value: isKnown ? viewsToday || '·' : '–',
      icon: <Eye size={17} />,
      tone: 'info',
      more: (
        <>
          {viewsToday > 0 && <Faces list="views_today" total={viewsToday} />}
          {views > 0 && <span className="mt-1 block text-ink-faint">{t('me.stat.views.all', { n: count(views) })}</span>}
        </>
      ),
    },
    likes: {
      label: t('me.stat.likes'),
      value: isKnown ? likes : '–',
      icon: <Heart size={17} />,
      tone: 'love',
      more: <Faces list="likes" total={likes} />,
    },
    friends: {
      label: t('me.stat.friends'),
      value: isKnown ? friends : '–',
      icon: <Users size={17} />,
      tone: 'live',
      more: <Faces list="friends" total={friends} sharp />,
    },
  }
  const kinds = usePeopleSheetKinds()
  return (
    <Card className="rounded-3xl pt-3.5 pb-3">
      <StatRow large className="items-stretch" stats={kinds.map((kind) => ({ ...stats[kind], onClick: () => onOpen(kind) }))} />
    </Card>
  )
}

const facesOf = ({ people, faces = [] }: PeopleList) =>
  people.length ? people.map(({ photos, fallback }) => ({ src: photos[0], avatar: fallback })) : faces

/** The first few people and the number of the others. Only friends aren't blurred. */
function Faces({ list, total, sharp = false }: { list: PeopleListKind; total: number; sharp?: boolean }) {
  const count = useCount()
  const read = usePeopleList(list)
  // Without an account there is nothing to request, so sample people are shown.
  const isSample = !useHasSession()
  const samples = useSamplePeople()
  const following = useFollowStore((follows) => follows.following)
  const people = isSample ? [...samples] : list === 'friends' ? read.people.filter(({ id }) => following.includes(id)) : read.people
  const faces = facesOf({ ...read, people }).slice(0, FACES)
  const more = total - faces.length
  if (!faces.length) return null
  return (
    <span className="flex h-6 items-center justify-center gap-1">
      <span className="isolate flex">
        {faces.map(({ src, avatar }, k) => (
          <span
            // biome-ignore lint/suspicious/noArrayIndexKey: faces have no ids
            key={k}
            className="-ms-2 size-6 overflow-hidden rounded-full border-2 border-ground first:ms-0"
            style={{ zIndex: FACES - k }}
          >
            <Photo src={src} fallback={avatar} tiny className={cn(!sharp && 'scale-125 blur-[2.5px]')} />
          </span>
        ))}
      </span>
      {more > 0 && (
        <b dir="ltr" className="tabular-nums">
          +{count(more)}
        </b>
      )}
    </span>
  )
}
