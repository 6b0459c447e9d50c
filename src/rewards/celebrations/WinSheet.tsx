import { Check, Eye, Layers, type LucideIcon, Megaphone, MessageCircleHeart } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useFlavor } from '#/core/access/flavor'
import { haptic } from '#/core/device/haptics'
import { type Translate, useLocale, useNum, useT } from '#/core/i18n/hooks'
import type { Locale } from '#/core/i18n/locale'
import type { TextKey } from '#/core/i18n/translate'
import { formatHourMinute } from '#/core/text/dates'
import { Button } from '#/ui/kit/buttons/Button'
import { CoinsArt } from '#/ui/kit/currency/CurrencyArt'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { Badge } from '#/ui/kit/text/Badge'
import type { Tone } from '#/ui/kit/tones'
import { useWhenFree } from '#/ui/navigation/interruptions/whenFree'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { CrownArt } from '../CrownArt'
import { ToyArt } from '../ToyArt'
import { TOY_ART } from '../toys'
import { useBalances } from '../walletStore'
import { BalanceRow } from './BalanceRow'
import { PrizeArt } from './PrizeArt'
import { noteWelcomeSeen, useWinStore, type WinRecord } from './winStore'

const GOLD_PERK_ROWS: readonly { perk: 'viewers' | 'cards' | 'messages'; icon: LucideIcon; tone: Tone }[] = [
  { perk: 'viewers', icon: Eye, tone: 'info' },
  { perk: 'cards', icon: Layers, tone: 'love' },
  { perk: 'messages', icon: MessageCircleHeart, tone: 'brand' },
]

function GoldPerks() {
  const t = useT()
  const { around } = useFlavor()
  return (
    <ul className="flex flex-col gap-3">
      {GOLD_PERK_ROWS.filter(({ perk }) => around || perk === 'messages').map(({ perk, icon: Icon, tone }) => (
        <li key={perk} className="flex items-center gap-3">
          <IconTile tone={tone}>
            <Icon size={20} />
          </IconTile>
          <span className="min-w-0 flex-1">
            <span className="h3 block">{t(`win.gift.gold.${perk}`)}</span>
            <span className="tiny block text-ink-muted">{t(`win.gift.gold.${perk}.sub`)}</span>
          </span>
          <Check size={20} strokeWidth={2.5} aria-hidden="true" className="shrink-0 text-gold" />
        </li>
      ))}
    </ul>
  )
}

function PromotedPost({ hours, art }: { hours: number; art: string | null }) {
  const t = useT()
  const num = useNum()
  return (
    <div className="flex items-center gap-3 rounded-card bg-fill p-3">
      {art && <img src={art} alt="" className="size-14 shrink-0 rounded-field object-cover" />}
      <span className="min-w-0 flex-1">
        <span className="h3 block">{t('win.promote.hours', { n: num(hours) })}</span>
        <span className="tiny block text-ink-muted">{t('win.promote.note')}</span>
      </span>
      <Badge tone="live">{t('win.promote.live')}</Badge>
    </div>
  )
}

/** The present balance, because it may change while the sheet waits or is open. `added`: shows the balance before it, too. */
function CoinBalance({ added }: { added?: number }) {
  const t = useT()
  const coins = useBalances().coin
  return <BalanceRow label={t('win.balance')} before={added && Math.max(0, coins - added)} after={coins} unit={t('win.unit.coins')} />
}
function GemsLeft() {
  const t = useT()
  const num = useNum()
  return t('win.coins.sub', { n: num(useBalances().gem) })
}

interface Look {
  art: ReactNode
  tone: Tone
  title: string
  sub: ReactNode
  body: ReactNode
  cta: TextKey
  /** The destination of the main button. Without one, it only closes the sheet. */
  to?: string
}

const dayAndMonth = (time: number, locale: Locale) =>
  new Date(time).toLocaleDateString(locale === 'fa' ? 'fa-IR' : 'en-GB', { day: 'numeric', month: 'long' })

const COINS = <ToyArt src={TOY_ART.coins} size={132} eager fallback={<CoinsArt size={96} />} />

function getLook(win: WinRecord, t: Translate, num: (value: number) => string, locale: Locale): Look {
  switch (win.kind) {
    case 'gift-gold':
      return {
        art: <CrownArt size={148} />,
        tone: 'gold',
        title: t('win.gift.gold.title', { n: num(win.days) }),
        sub: t('win.gift.gold.sub', { date: dayAndMonth(win.until, locale) }),
        body: <GoldPerks />,
        cta: 'win.gift.cta',
      }
    case 'gift-coins':
      return {
        art: COINS,
        tone: 'gold',
        title: t('win.gift.coins.title', { n: num(win.coins) }),
        sub: t('win.gift.coins.sub'),
        body: <CoinBalance />,
        cta: 'win.coins.cta',
        to: '/game',
      }
    case 'coins':
      return {
        art: COINS,
        tone: 'gold',
        title: t('win.coins.title', { n: num(win.amount) }),
        sub: <GemsLeft />,
        body: <CoinBalance added={win.amount} />,
        cta: 'win.coins.cta',
        to: '/game',
      }
    case 'promote':
      return {
        art: <ToyArt src={TOY_ART.promote} size={132} eager fallback={<Megaphone size={64} className="text-brand" />} />,
        tone: 'brand',
        title: t('win.promote.title'),
        sub: t('win.promote.sub', { date: dayAndMonth(win.until, locale), time: formatHourMinute(win.until, locale) }),
        body: <PromotedPost hours={win.hours} art={win.art} />,
        cta: 'win.promote.cta',
        to: '/me/posts',
      }
  }
}

/** Celebrates something that the user got. Welcome gifts wait for other interruptions; results of the user's own actions show at once. */
export function WinSheet() {
  const t = useT()
  const num = useNum()
  const locale = useLocale()
  const navigate = useNavigate()
  const win = useWinStore((store) => store.win)
  /** Keeps the content while the sheet closes. */
  const [shown, setShown] = useState(win)
  if (win && win !== shown) setShown(win)
  const isWelcome = win?.kind === 'gift-gold' || win?.kind === 'gift-coins'
  const isTurn = useWhenFree('win', isWelcome)
  const open = win !== null && (!isWelcome || isTurn)
  if (!shown) return null

  const { art, tone, title, sub, body, cta, to } = getLook(shown, t, num, locale)
  function closeSheet(): void {
    if (isWelcome) noteWelcomeSeen()
    useWinStore.getState().hide()
  }
  function openTarget(): void {
    if (to) haptic('select')
    closeSheet()
    if (to) navigate(to)
  }
  return (
    <Sheet
      open={open}
      onClose={closeSheet}
      title={title}
      header={
        <PrizeArt tone={tone} confetti={shown.kind === 'gift-gold' ? 'gold' : 'pop'}>
          {art}
        </PrizeArt>
      }
    >
      <h2 className="h1 text-center">{title}</h2>
      <p className="mt-1 mb-5 text-center text-ink-muted">{sub}</p>
      {body}
      <Button variant="gold" size="lg" block className="mt-6" onClick={openTarget}>
        {t(cta)}
      </Button>
      <Button variant="ghost" size="lg" block className="mt-1" onClick={closeSheet}>
        {t('win.later')}
      </Button>
    </Sheet>
  )
}
