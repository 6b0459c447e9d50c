import type { FootballKit } from '../kitCatalogue'
import type { Formation } from '../rules/formations'
import { kickoffWorld, worldPositions } from '../rules/world'
import { PitchCanvas } from '../stage/PitchCanvas'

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
