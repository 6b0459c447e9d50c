/*
 * Tells the user whether they have gold and how to get more of it. The screen reads `gold` from
 * the wallet store and the end from `useGoldEnd`, and these two values decide which card is shown
 * and whether the ways to earn gold appear. Those ways come from the invite ladder, the ranking
 * and the missions that are still open. The perks are shown in either state.
 */
import { Star, Trophy, UserPlus } from 'lucide-react'
import { useNow } from '#/core/clock/useNow'
import { useLocale, useNum, usePick, useT } from '#/core/i18n/hooks'
import { formatDay } from '#/core/text/dates'
import { daysUntil, HOUR } from '#/lib/time'
import { Card } from '#/ui/kit/Card'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { ListRow } from '#/ui/kit/lists/ListRow'
import { Screen } from '#/ui/kit/screens/Screen'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { CrownArt } from '../CrownArt'
import { openInviteSheet } from '../invites/inviteSheetStore'
import { useInviteStore } from '../invites/inviteStore'
import { missionStatus, useMissionsStore } from '../missions/missionsStore'
import { useOwnMissions } from '../missions/useMissionSheet'
import { useWalletStore } from '../walletStore'
import { GoldPerks } from './GoldPerks'
import { useGoldEnd } from './useGoldEnd'

function GoldStatusCard({ until }: { until: number | null }) {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  // The hourly clock lets the day count go down while the screen stays open.
  const now = useNow(HOUR, until)
  // The 0 is never displayed: without an end, the card shows the text for gold that doesn't
  // expire.
  const days = until ? daysUntil(until, now) : 0
  return (
    <div className="relative mt-8 rounded-card bg-gold-fill px-5 pt-20 pb-5 text-center text-on-gold inset-shadow-lit shadow-glow-gold">
      <span className="absolute inset-x-0 -top-9 grid place-items-center">
        <CrownArt size={116} />
      </span>
      <h2 className="h1">{t('sgold.active')}</h2>
      <p className="font-medium">{until ? t('sgold.until', { n: num(days), date: formatDay(until, locale) }) : t('sgold.noExpiry')}</p>
    </div>
  )
}

function GoldOffCard() {
  const t = useT()
  return (
    <Card className="mt-8 bg-gold-soft px-5 pt-20 pb-5 text-center inset-ring inset-ring-gold-metal/40">
      <span className="absolute inset-x-0 -top-9 grid place-items-center">
        <CrownArt size={116} />
      </span>
      <h2 className="h1">{t('sgold.off')}</h2>
      <p className="mt-1 text-ink-muted">{t('sgold.off.body')}</p>
    </Card>
  )
}

/** Gold membership can't be bought here, only earned. */
function WaysToGold() {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  const navigate = useNavigate()
  const now = useNow(HOUR)
  const state = useMissionsStore()
  const own = useOwnMissions()
  // The server's one-time missions win over the phone's own. An empty list from the server also
  // counts, because `??` falls back only on null or undefined.
  const missions = (state.server?.once ?? own.once).flatMap((mission) => {
    // Only missions that pay gold days and are still open stay. The amount is kept as `days` for
    // the row's hint, so a mission with a reward of 3 `goldDays` passes 3 on. A missing or zero
    // amount drops the mission.
    const days = mission.reward.find(({ kind }) => kind === 'goldDays')?.amount
    return days && missionStatus(mission, state, now) === 'open' ? [{ ...mission, days }] : []
  })
  // The tail is kept apart from the ladder and may be absent, hence `rung?.`. The invite row
  // appears only if at least one rung gives gold.
  const isInvited = useInviteStore(({ ladder, ladderTail }) => [...ladder, ladderTail].some((rung) => rung?.kind === 'gold'))
  return (
    <ListGroup title={t('sgold.ways')}>
      {isInvited && (
        <ListRow icon={<UserPlus size={19} />} title={t('sgold.way.invite')} hint={t('sgold.way.invite.hint')} onClick={openInviteSheet} />
      )}
      <ListRow
        icon={<Trophy size={19} />}
        tone="gold"
        title={t('sgold.way.ranking')}
        hint={t('sgold.way.ranking.hint')}
        onClick={() => navigate('/ranking')}
      />
      {missions.map(({ id, title, days }) => (
        <ListRow
          key={id}
          icon={<Star size={19} />}
          tone="gold"
          title={pick(title)}
          hint={t('reward.goldDays', { n: num(days) })}
          onClick={() => navigate(`/missions?open=${id}`)}
        />
      ))}
    </ListGroup>
  )
}

/** Whether the user has gold membership, until when, and its benefits. */
export function GoldStatusScreen() {
  const t = useT()
  const gold = useWalletStore((wallet) => wallet.gold)
  const until = useGoldEnd()
  // Gold without an end leaves nothing to earn, so the ways are hidden then. Gold that runs out
  // still shows them, because it can be extended.
  return (
    <Screen title={t('gold.word')}>
      {gold ? <GoldStatusCard until={until} /> : <GoldOffCard />}
      {(!gold || until) && <WaysToGold />}
      <section>
        <h2 className="small px-1 pb-2 font-bold text-ink-muted">{t('sgold.perks')}</h2>
        <Card className="bg-linear-to-b from-gold-soft to-45% to-surface px-3 py-5 inset-ring inset-ring-gold-metal/25">
          <GoldPerks />
        </Card>
      </section>
    </Screen>
  )
}
