import { History, Plus, Settings } from 'lucide-react'
import { useRef, useState } from 'react'
import { useMePerson, useMySeal } from '#/account/ownIdentity'
import { serverWeekStart } from '#/core/clock/serverDay'
import { useNow } from '#/core/clock/useNow'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { hasAllSince, useGameHistory, weekWins } from '#/games/platform/historyStore'
import { openHubSheet } from '#/games/platform/hub/hubSheet'
import { useHubList } from '#/games/platform/sampleGames'
import { HOUR } from '#/lib/time'
import { levelOf, TOP_LEVEL, useProgressStore } from '#/rewards/level/progressStore'
import { MyStyledName } from '#/rewards/style/MyStyledName'
import { ToyArt } from '#/rewards/ToyArt'
import { TOY_ART } from '#/rewards/toys'
import { openStoreSheet } from '#/rewards/wallet/storeSheet'
import { useBalances } from '#/rewards/walletStore'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { VerifiedBadge } from '#/ui/identity/VerifiedBadge'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CoinArt, DiamondArt } from '#/ui/kit/currency/CurrencyArt'
import { LevelBadge } from '#/ui/kit/pictures/LevelBadge'
import { useScrollProgress } from '#/ui/kit/scrolling/useScrollProgress'

/** The user's face, level and balances. Once the page has scrolled `under` it, a bar shows the essentials. */
export function GamesHeader() {
  /** Only this element has the scroll progress. On the whole page, each change would recalculate all styles. */
  const folds = useRef<HTMLDivElement>(null)
  const [under, setUnder] = useState(false)
  useScrollProgress(folds, 56, '--kv-game-p', setUnder)
  const t = useT()
  const me = useMePerson()
  return (
    <div ref={folds} className="contents">
      <header className="hub-bar">
        <div className="hub-folded" inert={!under}>
          <PersonAvatar person={me} size={36} />
          {/* If there is little room, a name that doesn't fit wraps to a second line, which is hidden. */}
          <span className="@container h3 min-w-0 flex-1">
            <span className="flex h-[1lh] flex-wrap overflow-hidden before:h-full before:content-['']">
              <MyStyledName className="@min-[72px]:max-w-full truncate">{me.name}</MyStyledName>
            </span>
          </span>
          <Balances bare />
        </div>
        <HeaderButton
          round
          label={t('game.settings.title')}
          icon={<Settings size={20} />}
          onClick={() => openHubSheet({ kind: 'settings' })}
        />
        <HeaderButton round label={t('game.history')} icon={<History size={20} />} onClick={() => openHubSheet({ kind: 'history' })} />
      </header>
      <Player under={under} />
      <div className="relative mt-4.5 flex items-center gap-2">
        <Balances />
        <WeekWins />
      </div>
    </div>
  )
}

function Player({ under }: { under: boolean }) {
  const t = useT()
  const num = useNum()
  const me = useMePerson()
  const seal = useMySeal()
  const { level, into, need } = levelOf(useProgressStore(({ xp }) => xp))
  const openLevel = () => {
    haptic('select')
    openHubSheet({ kind: 'level', up: null })
  }
  return (
    <section className="hub-player relative flex gap-4 pt-[calc(var(--kv-safe-top)+8px)]" inert={under}>
      <div className="relative shrink-0 self-start">
        <span className={cn('hub-ring', !me.style?.aura && 'is-own')}>
          <PersonAvatar person={me} size={me.style?.aura ? 96 : 88} eager />
        </span>
        <PlainButton
          aria-label={t('game.level', { n: num(level) })}
          className="hit -bottom-4 absolute! inset-x-0 mx-auto w-fit transition-transform active:scale-90"
          onClick={openLevel}
        >
          <LevelBadge level={level} size={34} />
        </PlainButton>
      </div>
      <div className="min-w-0 flex-1">
        <h1 className="h1 max-[374px]:h2 flex min-h-11 items-center gap-1.5 pe-26">
          <MyStyledName className="wrap-anywhere line-clamp-2 min-w-0 leading-tight">{me.name}</MyStyledName>
          {seal && <VerifiedBadge kind={seal} size={20} />}
        </h1>
        <PlainButton aria-description={t('level.open')} className="block min-h-11 w-full pt-1.5" onClick={openLevel}>
          <span className="tiny mb-1.5 flex font-bold">
            <span className="flex-1 text-start text-ink-muted">{t('game.level', { n: num(level) })}</span>
            {level === TOP_LEVEL ? (
              t('level.top')
            ) : (
              <bdi dir="ltr" className="tabular-nums">
                {num(into)}
                <span className="text-ink-muted"> / {num(need)}</span>
              </bdi>
            )}
          </span>
          <span className="hub-xp">
            <i style={{ transform: `translateX(calc(${Math.min(1, into / need) * 100 - 100}% * var(--kv-mirror)))` }} />
          </span>
        </PlainButton>
      </div>
    </section>
  )
}

const CURRENCIES = [
  { currency: 'gem', Art: DiamondArt },
  { currency: 'coin', Art: CoinArt },
] as const

/** Both balances, each a button to get more. `bare`: without a background. */
function Balances({ bare = false }: { bare?: boolean }) {
  const t = useT()
  const num = useNum()
  const balances = useBalances()
  return CURRENCIES.map(({ currency, Art }) => (
    <PlainButton
      key={currency}
      aria-label={`${t(`me.wallet.buy.${currency}`)}: ${num(balances[currency])}`}
      className={cn(
        'hit small inline-flex min-h-9 shrink-0 items-center gap-1.5 rounded-full font-bold tabular-nums transition-transform active:scale-95',
        bare ? 'px-0.5' : 'bg-surface px-2.5 shadow-elev-1',
      )}
      feel="select"
      onClick={() => openStoreSheet(currency)}
    >
      <Art size={18} />
      {num(balances[currency])}
      {!bare && (
        <span className="grid size-4 place-items-center rounded-full bg-brand text-on-brand">
          <Plus size={11} strokeWidth={3.4} aria-hidden="true" />
        </span>
      )}
    </PlainButton>
  ))
}

function WeekWins() {
  const t = useT()
  const num = useNum()
  const now = useNow(HOUR / 2)
  const history = useGameHistory()
  const wins = num(weekWins(history, now))
  const isUnread = useHubList('history') === null
  return (
    <span className="tiny ms-auto flex min-h-9 min-w-0 items-center gap-1.5 rounded-full bg-surface px-2.5 shadow-elev-1">
      <ToyArt src={TOY_ART.trophy} size={20} fallback={null} eager />
      <b className="tabular-nums">{isUnread ? '–' : hasAllSince(history, serverWeekStart(now)) ? wins : `${wins}+`}</b>
      {/* Hidden if it doesn't fit. */}
      <span className="flex h-[1lh] flex-wrap overflow-hidden text-ink-muted before:h-full before:content-['']">{t('game.weekWins')}</span>
    </span>
  )
}
