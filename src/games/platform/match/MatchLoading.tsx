import type { CSSProperties } from 'react'
import { useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { Card } from '#/ui/kit/Card'
import { Rise } from '#/ui/kit/Rise'
import { Spinner } from '#/ui/kit/Spinner'

/** Most matches are there before it comes. */
const LATER = { '--turn': 12 } as CSSProperties

/** Stands in for a match that is still on its way, and has a way out. */
export function MatchLoading({ onLeave }: { onLeave: () => unknown }) {
  const t = useT()
  return (
    <Rise className="relative grid min-h-0 flex-1 place-content-center p-8">
      {/* The table's own ground may be a carpet. */}
      <Card className="grid justify-items-center gap-5 px-8 py-6 text-center text-ink" style={LATER}>
        <Spinner size={28} />
        <p>{t('game.match.opening')}</p>
        <Button onClick={onLeave}>{t('common.back')}</Button>
      </Card>
    </Rise>
  )
}
