/*
 * Shows two short lists under the wheel, the latest winners and the user's own spins, with a
 * switch between them. The parent owns the choice and passes the state of the matching request,
 * while the rows come from the wheel store and the winners hook. From the request a single
 * placeholder is built and handed down, and each list decides whether it still needs it. Sockets
 * are looked up in the current wheel tables, and a row whose socket or prize can't be found is
 * left out. The prize frame is exported because the odds sheet uses it too.
 */
import type { CSSProperties, ReactNode } from 'react'
import { useNow } from '#/core/clock/useNow'
import { usePerfMode } from '#/core/device/perfMode'
import { useNum, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { MINUTE } from '#/lib/time'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { cn } from '#/ui/kit/cn'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { ListSkeleton } from '#/ui/kit/screens/ListSkeleton'
import { OfflineState } from '#/ui/kit/screens/OfflineState'
import { Skeleton } from '#/ui/kit/screens/Skeleton'
import { socketArt, usePrizeLabel, usePrizeText } from './prizeText'
import { useWheelWinners } from './useWheelWinners'
import { WheelPrizeArt } from './WheelPrizeArt'
import { recordPrize, type SpinRecord, useWheelStore } from './wheelStore'
import { socketAt, stakeTone, useWheelTables } from './wheelTables'

/**
 * The number of rows in either list, and of the placeholder rows, so the section hardly changes
 * its height when the data arrives.
 */
const SHOWN = 3

export type SpinList = 'winners' | 'mine'

/**
 * The parent must pass the `loading` that belongs to `list`, because one placeholder serves
 * whichever list is shown.
 */
interface SpinListsProps {
  list: SpinList
  onList: (list: SpinList) => void
  /** The request that brings the shown list. */
  loading: { data?: boolean; failed: boolean; reload: () => unknown }
  /** The colour of the chosen stake. */
  tone: string
  /**
   * Called with the pressed row of the user's own spins. Rows of winners can't be pressed.
   */
  onOpen: (record: SpinRecord) => void
}

/** The latest winners, and the results of the user's own spins. */
export function SpinLists({ list, onList, loading, tone, onOpen }: SpinListsProps) {
  const t = useT()
  // Loaded data is checked before failure, so a refresh that fails later doesn't replace a list
  // that has already arrived. Null means that nothing has to be waited for.
  const waiting = loading.data ? null : loading.failed ? <OfflineState inline onRetry={loading.reload} /> : <ListSkeleton rows={SHOWN} />
  return (
    <section>
      <Segmented
        value={list}
        onChange={onList}
        options={[
          { value: 'winners', label: t('wheel.tab.winners'), tone },
          { value: 'mine', label: t('wheel.tab.mine'), tone },
        ]}
      />
      <div className="min-h-[156px] pt-1">
        {list === 'winners' ? <Winners waiting={waiting} /> : <OwnSpins waiting={waiting} onOpen={onOpen} />}
      </div>
    </section>
  )
}

/**
 * Returns a function that puts an age in minutes into words, with the unit chosen by size. 90
 * minutes give 1.5 hours, rounded to 2 hours. 2000 minutes give 33 hours, which is over the limit
 * of 24 and becomes 1 day.
 */
function useAgo(): (minutes: number) => string {
  const t = useT()
  const num = useNum()
  return (minutes) => {
    // At least 1, so a spin made seconds ago doesn't read as 0 minutes.
    if (minutes < 60) return t('wheel.ago.min', { n: num(Math.max(1, Math.round(minutes))) })
    const hours = Math.round(minutes / 60)
    // The limit is checked on the rounded hours: 1420 minutes are 23.67 hours, rounded to 24, and
    // so appear as 1 day and not as 24 hours.
    return hours < 24 ? t('wheel.ago.hour', { n: num(hours) }) : t('time.ago.day', { n: num(Math.round(hours / 24)) })
  }
}

/** `waiting`: shown until the list has loaded. */
function Winners({ waiting }: { waiting: ReactNode }) {
  const label = usePrizeLabel()
  const tables = useWheelTables()
  const winners = useWheelWinners()
  const t = useT()
  // No list at all means that it hasn't loaded. An empty list is a real answer and gets the empty
  // state below.
  if (!winners) return waiting
  if (!winners.length)
    return (
      <EmptyState
        small
        drawing={<WheelPrizeArt art="box.legendary" size={170} />}
        title={t('wheel.winners.empty')}
        text={t('wheel.winners.empty.sub')}
      />
    )
  return (
    <ul className="divide-y divide-line">
      {winners.slice(0, SHOWN).map(({ name, socket, level, ago }, k) => {
        // The list is cut before the lookup, so an entry with an unknown socket makes the list
        // shorter and no later winner moves up.
        const place = socketAt(socket, tables)
        return (
          place && (
            // biome-ignore lint/suspicious/noArrayIndexKey: somebody may win twice
            <li key={k} className="spin-row">
              <Letter name={name} />
              <RowText name={name} prize={label(place, level).title} />
              <Ago minutes={ago} />
              <PrizeFrame level={level}>
                <WheelPrizeArt art={socketArt(place, level, tables)} size={38} />
              </PrizeFrame>
            </li>
          )
        )
      })}
    </ul>
  )
}

/**
 * Takes its rows from the store's history, newest first, so earlier results are visible before any
 * request has finished.
 */
function OwnSpins({ waiting, onOpen }: { waiting: ReactNode; onOpen: (record: SpinRecord) => void }) {
  const t = useT()
  const text = usePrizeText()
  const tables = useWheelTables()
  const history = useWheelStore((wheel) => wheel.history)
  // A pending result is already in the history as its first entry, although the wheel hasn't shown
  // it yet.
  const isTurning = useWheelStore((wheel) => wheel.pending !== null)
  // Renders the ages again as the minutes pass. `now` can be older than a spin made since its last
  // update, so the age is counted from the later of the two times: it is then 0 and not negative,
  // and useAgo shows it as 1 minute.
  const now = useNow(MINUTE)
  const live = useWheelStore((wheel) => wheel.live)
  // The placeholder is only for an empty history that nothing has confirmed yet. With a live wheel
  // an empty history is final, and with entries there is something to show even if the request
  // failed.
  if (!history.length && !live && waiting) return waiting
  if (!history.length)
    return (
      <EmptyState
        small
        drawing={<WheelPrizeArt art="box.legendary" size={170} />}
        title={t('wheel.mine.empty')}
        text={t('wheel.mine.empty.sub')}
      />
    )
  return (
    <ul className="divide-y divide-line">
      {history.slice(0, SHOWN).map((record, k) => {
        const { at, level, socket } = record
        // Hides the result of the current spin until the wheel has stopped.
        if (isTurning && k === 0) return <RowSkeleton key={at} level={level} />
        const place = socketAt(socket, tables)
        // Worked out from the record and the tables, and may be missing like the socket. The row
        // needs both, the socket for its picture and the prize for its text.
        const prize = recordPrize(record, tables)
        return (
          place &&
          prize && (
            <li key={at}>
              <PlainButton className="spin-row w-full text-start" onClick={() => onOpen(record)}>
                <PrizeFrame level={level}>
                  <WheelPrizeArt art={socketArt(place, level, tables)} size={38} />
                </PrizeFrame>
                <RowText name={t('wheel.mine.one')} prize={text(prize).title} />
                <Ago minutes={(Math.max(now, at) - at) / MINUTE} />
              </PlainButton>
            </li>
          )
        )
      })}
    </ul>
  )
}

/**
 * Stands in for the newest row while the wheel turns. It shows the stake's colour, which the user
 * already knows, but neither picture nor prize. The dot doesn't pulse in lite mode.
 */
function RowSkeleton({ level }: { level: number }) {
  const t = useT()
  const lite = usePerfMode() === 'lite'
  return (
    <li className="spin-row">
      <PrizeFrame level={level}>
        <span className={cn('size-3 rounded-full bg-line-strong', !lite && 'animate-pulse')} />
      </PrizeFrame>
      <span className="flex-1">
        <b className="small block">{t('wheel.mine.one')}</b>
        <Skeleton className="h-2.5 w-24" />
      </span>
      <Skeleton className="h-2.5 w-14" />
    </li>
  )
}

/**
 * The name is a user's own text and may be in another script than the interface, so it gets its
 * own language and direction. The prize below follows the interface.
 */
const RowText = ({ name, prize }: { name: string; prize: string }) => (
  <span className="min-w-0 flex-1">
    <b {...langAndDir(name)} className="small block w-fit max-w-full truncate">
      {name}
    </b>
    <span className="tiny block truncate text-ink-muted">{prize}</span>
  </span>
)

function Ago({ minutes }: { minutes: number }) {
  const ago = useAgo()
  return <span className="tiny shrink-0 text-ink-muted">{ago(minutes)}</span>
}

/** People without a picture are told apart by the colour behind their initial. */
const GROUNDS = ['#6a3df0', '#1652f0', '#d42049', '#0b7f86', '#a5401a', '#8b2bd0']

/**
 * The colour depends on the name alone, so a person keeps it in every render. For "Ali" it is 65 +
 * 3 = 68, and 68 % 6 = 2 picks the third colour.
 */
function Letter({ name }: { name: string }) {
  // Destructuring a string takes a whole code point, so an emoji at the start isn't cut in half as
  // it would be with name[0].
  const [first = ''] = name
  return (
    <span
      aria-hidden="true"
      className="small grid size-9 shrink-0 place-items-center rounded-full bg-sheen font-bold text-white"
      style={{ backgroundColor: GROUNDS[(name.charCodeAt(0) + name.length) % GROUNDS.length] }}
    >
      {first}
    </span>
  )
}

/** A prize framed in the colour of its stake. */
export const PrizeFrame = ({ level, children }: { level: number; children: ReactNode }) => (
  <span className="wheel-frame" style={{ '--tone': stakeTone(level) } as CSSProperties}>
    {children}
  </span>
)
