import { ChevronRight } from 'lucide-react'
import { useNum, useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'

/** How many entries the list doesn't show, as a link to all of them. */
export function MoreLink({ hidden, onAll }: { hidden: number; onAll: () => unknown }) {
  const t = useT()
  const num = useNum()
  if (hidden <= 0) return null
  return (
    <PlainButton
      className="small -mb-2.5 flex h-11 w-full items-center justify-center gap-1 rounded-field font-medium text-brand"
      feel="select"
      onClick={() => onAll()}
    >
      {t('game.more', { n: num(hidden) })}
      <ChevronRight aria-hidden="true" size={16} className="mirror" />
    </PlainButton>
  )
}
