import { useServerNow } from '#/core/clock/useNow'
import { useT } from '#/core/i18n/hooks'
import { useLoad } from '#/core/net/reading/useLoad'
import { freshSavedMatch, useLudoMatchStore } from '#/games/ludo/bot/ludoMatchStore'
import { ActiveMatchesList } from '#/games/platform/hub/ActiveMatchesList'
import { playMatch } from '#/games/platform/hub/hubRoutes'
import { openHubSheet } from '#/games/platform/hub/hubSheet'
import { refreshGamesHub } from '#/games/platform/hub/refreshHub'
import { useHubList } from '#/games/platform/sampleGames'
import { SHOWN_MATCHES, stillRunning } from '#/games/platform/tables'
import { SECOND } from '#/lib/time'
import { SectionHeader } from '#/ui/kit/lists/SectionHeader'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { ResumeLudoCard } from './ResumeLudoCard'

const OVERDUE_MS = 5 * SECOND

const openAllMatches = () => openHubSheet({ kind: 'matches' })

/** The matches that wait for the user, and a saved game against the built-in opponent. */
export function RunningGames({ active }: { active: boolean }) {
  const t = useT()
  const navigate = useNavigate()
  const matches = useHubList('active') ?? []
  const saved = useLudoMatchStore((ludo) => ludo.saved)
  const now = useServerNow(active && (matches.length > 0 || saved !== null))
  const running = stillRunning(matches, now)
  const resumable = freshSavedMatch(saved, now)

  // When a turn's time is up, only the server knows whose turn it is now, or that the match is over. It may need some seconds.
  const overdue = matches.filter(({ expiresAt }) => expiresAt <= now).length
  useLoad(active && overdue > 0 && refreshGamesHub, [overdue], { every: OVERDUE_MS })

  if (!running.length && !resumable) return null
  return (
    <section className="grid grid-cols-1 gap-2.5">
      {resumable && (
        <div>
          <SectionHeader title={t('game.active')} onAll={running.length ? openAllMatches : undefined} />
          <ResumeLudoCard match={resumable} now={now} onResume={() => navigate('/ludo')} />
        </div>
      )}
      <ActiveMatchesList
        matches={running.slice(0, SHOWN_MATCHES)}
        hidden={running.length - SHOWN_MATCHES}
        now={now}
        bare={resumable !== null}
        onOpen={(match) => playMatch(match, navigate)}
        onAll={openAllMatches}
      />
    </section>
  )
}
