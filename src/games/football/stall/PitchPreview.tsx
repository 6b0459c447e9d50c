import type { Formation } from '../formations'
import type { FootballKit } from '../kitCatalogue'
import { PitchCanvas } from '../stage/PitchCanvas'
import { kickoffWorld, worldPositions } from '../world'

interface PitchPreviewProps {
  kit: FootballKit
  formation?: Formation
}

/** The start of a match with these items, in landscape. Ignores touches. */
export function PitchPreview({ kit: { stadium, ball, disc, club }, formation = 'classic' }: PitchPreviewProps) {
  return (
    <div className="pointer-events-none aspect-video w-full overflow-hidden">
      <PitchCanvas
        bodies={KICKOFFS[formation]}
        turn={null}
        mySide={null}
        canAim={false}
        view="wide"
        kit={{ stadium, ball, discA: disc, clubA: club, discB: 'classic', clubB: 'kivora' }}
      />
    </div>
  )
}

const KICKOFFS = {
  classic: worldPositions(kickoffWorld()),
  attack: worldPositions(kickoffWorld('attack')),
  defense: worldPositions(kickoffWorld('defense')),
}
