import { useFlavor } from '#/core/access/flavor'
import { useT } from '#/core/i18n/hooks'
import { useBotPeople } from '#/people/loadSamplePeople'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { Rise } from '#/ui/kit/animation/Rise'
import { Button } from '#/ui/kit/buttons/Button'
import { FirstHello } from '#/ui/kit/pictures/drawings'
import { Skeleton } from '#/ui/kit/screens/Skeleton'
import './InboxStates.css'

/** The positions of the faces around the drawing, in px from its centre. */
const PLACES = [
  { x: -112, y: 34, size: 64 },
  { x: 106, y: -50, size: 72 },
  { x: 112, y: 62, size: 52 },
]

/** Shown to new users who have no messages yet: faces of people who seem to wait for a hello. */
export function InboxEmpty({ onGo }: { onGo: () => void }) {
  const t = useT()
  const { around, chat } = useFlavor()
  const people = useBotPeople()
  return (
    <Rise className="flex flex-1 flex-col items-center justify-center pb-6 text-center">
      <div aria-hidden="true" className="inbox-hello">
        <FirstHello />
        {people.length >= PLACES.length &&
          PLACES.map(({ x, y, size }, k) => (
            <span key={size} className="inbox-face" style={{ translate: `${x}px ${y}px`, animationDelay: `${160 + 130 * k}ms` }}>
              <PersonAvatar person={people[k]!} size={size} eager />
            </span>
          ))}
      </div>
      <h2 className="h1 mt-4">{t('msg.empty.title')}</h2>
      <p className="mt-1.5 max-w-72 text-balance text-ink-muted">
        {t(around && chat === 'open' ? 'msg.empty.body' : 'msg.empty.play.body')}
      </p>
      <Button variant="primary" size="lg" className="mt-6" onClick={onGo}>
        {t(around ? 'msg.empty.cta' : 'msg.empty.play.cta')}
      </Button>
    </Rise>
  )
}

const NAME_WIDTHS = [0.55, 0.4, 0.62, 0.35, 0.5, 0.45, 0.58]

export const InboxSkeleton = () => (
  <div aria-busy="true" className="pt-2">
    {NAME_WIDTHS.map((width, row) => (
      <div key={width} className="flex h-18 items-center gap-3 px-3" style={{ opacity: 1 - 0.1 * row }}>
        <Skeleton className="size-12.5 shrink-0 rounded-full" />
        <div className="flex flex-1 flex-col gap-2.5">
          <span className="flex justify-between">
            <Skeleton className="h-3.5 rounded-full" style={{ width: `${Math.round(width * 100)}%` }} />
            <Skeleton className="h-3 w-9 rounded-full" />
          </span>
          <Skeleton className="h-3 rounded-full" style={{ width: `${Math.round((1 - width) * 60 + 30)}%` }} />
        </div>
      </div>
    ))}
  </div>
)
