/*
 * Picks a preview by kind: a crowd has its own, a stadium is shown as a pitch with the rest of the
 * user's kit, and other items stand on the stage, with a strip of discs below unless the item is a
 * ball.
 */
import type { FootballKind, FootballKit } from '../kitCatalogue'
import { CrowdPreview } from '../stall/CrowdPreview'
import { PitchPreview } from '../stall/PitchPreview'
import { DiscStrip } from './DiscStrip'
import { KitOnStage } from './KitStage'

interface KitPreviewProps {
  kind: FootballKind
  id: string
  /** The user's equipped items. */
  kit: FootballKit
}

/** Previews a shop item together with the user's equipped ones. */
export function KitPreview({ kind, id, kit }: KitPreviewProps) {
  if (kind === 'crowd') return <CrowdPreview id={id} />
  if (kind === 'stadium')
    return (
      <div className="overflow-hidden rounded-card">
        <PitchPreview kit={{ ...kit, stadium: id }} />
      </div>
    )
  // A previewed club puts its crest on the user's equipped disc, while a previewed disc carries
  // the crest of the equipped club.
  const club = kind === 'club' ? id : kit.club
  return (
    <div className="overflow-hidden rounded-card bg-surface">
      <KitOnStage kind={kind} id={id} size={kind === 'ball' ? 96 : 104} club={club} />
      {kind !== 'ball' && (
        <div className="py-2">
          <DiscStrip skin={kind === 'disc' ? id : kit.disc} club={club} height={52} />
        </div>
      )}
    </div>
  )
}
