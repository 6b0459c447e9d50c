import { Plus } from 'lucide-react'
import type { Person } from '#/people/person'
import { Photo } from '#/ui/identity/Photo'
import { cn } from '#/ui/kit/cn'
import type { ExploreBanner } from './useExploreBanners'

/** Place of each picture in the stack: px from the start and the top, and its rotation in degrees in the Persian layout. */
const STACK = [
  { x: 0, y: 12, turn: -12 },
  { x: 17, y: 4, turn: -3 },
  { x: 34, y: 11, turn: 9 },
]
const SEATS = 3

interface SceneProps {
  faces: readonly Person[]
}

/** The picture at the end of a banner, with the people it is about. */
export const BannerScene = ({ scene, faces }: SceneProps & { scene: ExploreBanner['key'] }) => (
  <span aria-hidden="true" className="absolute inset-y-0 end-0 w-[48%]">
    {scene === 'gold' ? <GoldFacesScene faces={faces} /> : <LudoSeatsScene faces={faces} />}
  </span>
)

const SceneArt = ({ src, className }: { src: string; className: string }) => (
  <img src={src} alt="" draggable={false} className={cn('banner-art mirror absolute max-w-none object-contain', className)} />
)

const GoldFacesScene = ({ faces }: SceneProps) => (
  <>
    <SceneArt src="/toys/crown.webp" className="-end-2 -bottom-3 size-34" />
    <span className="absolute start-0 top-4 h-15.5 w-17.5">
      {faces.map(({ id, photos, fallback }, k) => {
        const { x, y, turn } = STACK[k] ?? STACK.at(-1)!
        return (
          <span
            key={id}
            className="absolute h-11.5 w-9 overflow-hidden rounded-[10px] shadow-elev-1 ring-2 ring-white"
            style={{ insetInlineStart: x, top: y, rotate: `calc(${turn}deg * var(--kv-mirror))` }}
          >
            <Photo tiny src={photos[0]} fallback={fallback} />
          </span>
        )
      })}
    </span>
  </>
)

const LudoSeatsScene = ({ faces }: SceneProps) => (
  <>
    <SceneArt src="/toys/ludo.webp" className="-end-4.5 -bottom-5.5 size-47" />
    {/* Leaves room for the longest line next to it, even on a narrow phone. */}
    <span className="absolute start-8 top-4 grid grid-cols-[repeat(2,26px)] gap-1.5">
      {Array.from({ length: SEATS }, (_, seat) => {
        const face = faces[seat]
        return face ? (
          <Photo key={face.id} tiny src={face.photos[0]} fallback={face.fallback} className="size-6.5 rounded-full ring-2 ring-white" />
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the empty seat
          <FreeSeat key={`seat ${seat}`} />
        )
      })}
      <FreeSeat invites />
    </span>
  </>
)

const FreeSeat = ({ invites = false }: { invites?: boolean }) => (
  <span className="grid size-6.5 place-items-center rounded-full border-[1.5px] border-white/85 border-dashed bg-black/30">
    {invites && <Plus size={13} strokeWidth={2.6} />}
  </span>
)
