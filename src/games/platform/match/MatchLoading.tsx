import type { CSSProperties } from 'react'
import { useT } from '#/core/i18n/hooks'
import { Rise } from '#/ui/kit/animation/Rise'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { Spinner } from '#/ui/kit/screens/Spinner'

/** Most matches have loaded before this appears. */
const LATER = { '--turn': 12 } as CSSProperties

/** Shown while a match is loading, with a button to leave. */
export function MatchLoading({ onLeave }: { onLeave: () => unknown }) {
  const t = useT()
  return (
    <Rise className="relative grid min-h-0 flex-1 place-content-center p-8">
      {/* The table's own background may be a carpet, on which text is hard to read. */}
      <Card className="grid justify-items-center gap-5 px-8 py-6 text-center text-ink" style={LATER}>
        <Spinner size={28} />
        <p>{t('game.match.opening')}</p>
        <Button onClick={onLeave}>{t('common.back')}</Button>
      </Card>
    </Rise>
  )
}
