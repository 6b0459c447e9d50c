/*
 * Shows who suggested a game, by name or else by username, and opens that profile on a tap.
 */
import { useT } from '#/core/i18n/hooks'
import { isolate } from '#/core/text/isolate'
import { useIsBlocked } from '#/people/blocked'
import { Avatar } from '#/ui/identity/Avatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { useNavigate } from '#/ui/navigation/useNavigate'
import type { Proposer } from './nextGamesStore'

/** The user who suggested a game, as a link to their profile. Hidden if the user has blocked them. */
export function ProposerChip({ proposer: { id, name, username, avatar }, className }: { proposer: Proposer; className?: string }) {
  const t = useT()
  const navigate = useNavigate()
  const isBlocked = useIsBlocked()
  const shown = name ?? (username && isolate(`@${username}`))
  // Someone with neither a name nor a username gets no chip, as there would be nothing to show.
  // This return must stay below the hooks, which React needs to run in the same order on every
  // render.
  if (!shown || isBlocked(id)) return null
  return (
    <PlainButton
      className={cn('hit tiny flex min-w-0 items-center gap-1.5 text-start text-ink-muted', className)}
      feel="select"
      onClick={() => navigate(`/u/${id}`)}
    >
      <Avatar src={avatar} size="xs" />
      <span className="truncate">{t('next.by', { name: shown })}</span>
    </PlainButton>
  )
}
