import { useT } from '#/core/i18n/hooks'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'

interface PlayerButtonProps {
  name: string
  className?: string
  onClick: () => void
}

/** Covers a player's card, whose texts stay readable for screen readers. Opens `PlayerSheet`, or the person's sheet after a match. */
export function PlayerButton({ name, className, onClick }: PlayerButtonProps) {
  const t = useT()
  return (
    <PlainButton
      aria-label={t('ludo.player.openActions', { name })}
      className={cn('absolute inset-0', className)}
      feel="select"
      onClick={() => onClick()}
    />
  )
}
