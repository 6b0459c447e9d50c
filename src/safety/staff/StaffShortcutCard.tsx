/*
 * Shows what a staff command is about to do, and lets the user run it, choose its object or
 * cancel. The card's `mode` selects one of three views: a list of codes, a choice between items,
 * or a single command with its button. Nothing here keeps state or sends requests: `busy`, `done`
 * and `error` come from the parent, and clicks go back to it through the callbacks. The views
 * share the helpers for action names, the target person and item rows.
 */
import { ImageOff } from 'lucide-react'
import type { ReactNode } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { Avatar } from '#/ui/identity/Avatar'
import { Photo } from '#/ui/identity/Photo'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Card } from '#/ui/kit/Card'
import { ListGroup } from '#/ui/kit/lists/ListGroup'
import { NothingFound } from '#/ui/kit/pictures/drawings'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { Badge } from '#/ui/kit/text/Badge'
import type { ShortcutCard, ShortcutFile, ShortcutItem } from './shortcut'
import { isDangerAction, shortcutActionKey, shortcutErrorKey } from './shortcutTexts'

interface StaffShortcutCardProps {
  card: ShortcutCard
  /**
   * While set, the items can't be picked and the run button shows that it is loading.
   */
  busy: boolean
  /**
   * Replaces the run button with a message about the outcome, so the command can't be started
   * twice from the same card.
   */
  done: boolean
  /**
   * A code that `shortcutErrorKey` turns into a text. The card stays visible above it, so the user
   * can try again.
   */
  error: string | null
  onRun: () => void
  onPick: (id: ShortcutItem['id']) => void
  onDismiss: () => void
}

/** Shows what a staff command would do. It replaces the search results. */
export function StaffShortcutCard({ onDismiss, ...props }: StaffShortcutCardProps) {
  const t = useT()
  const { card, error } = props
  const { mode, target } = card
  // Only the list works without a target. The other views are rendered only if there is one, which
  // is why `Choice` and `Command` may use `card.target!`. Without a target, just the error and the
  // cancel button remain.
  return (
    <div className="flex flex-col gap-4">
      {mode === 'list' ? <Codes card={card} /> : target && (mode === 'pick' ? <Choice {...props} /> : <Command {...props} />)}
      {error && (
        <p role="alert" className="text-center text-danger">
          {t(shortcutErrorKey(error))}
        </p>
      )}
      <Button variant="ghost" size="lg" block onClick={onDismiss}>
        {t('shortcut.cancel')}
      </Button>
    </div>
  )
}

/**
 * Returns a function instead of a name, so that a list can name each of its items without calling
 * a hook in a loop. An action without a text of its own is shown by the `label` that came with it.
 */
function useActionName() {
  const t = useT()
  return ({ action, label }: Pick<ShortcutCard, 'action' | 'label'>) => {
    const key = shortcutActionKey(action)
    return key ? t(key) : label
  }
}

/**
 * The code is also the React key, so it has to be unique in the list. Hours are compared with
 * null, so 0 would still be shown.
 */
function Codes({ card: { items } }: Pick<StaffShortcutCardProps, 'card'>) {
  const t = useT()
  const num = useNum()
  const nameOf = useActionName()
  return (
    <ListGroup title={t('shortcut.list.title')} hint={t('shortcut.list.hint')}>
      {items.map((item) => (
        <div key={item.code} className="flex flex-wrap items-baseline justify-between gap-x-3 px-4 py-3">
          <code dir="ltr" className="font-medium font-mono">
            {item.code}
          </code>
          <span className="small text-ink-muted">
            {nameOf(item)}
            {item.hours !== null && ` · ${t('shortcut.hours', { n: num(item.hours) })}`}
          </span>
        </div>
      ))}
    </ListGroup>
  )
}

function Target({ target }: { target: NonNullable<ShortcutCard['target']> }) {
  // `||` also replaces an empty name, not just a missing one, so the heading and the avatar have
  // something to show.
  const name = target.name || target.username
  return (
    <div className="flex flex-col items-center gap-1 text-center">
      <Avatar src={target.avatar} name={name} size="xl" className="mb-2" />
      <p className="h2">{name}</p>
      <p dir="ltr" className="small text-ink-muted">
        @{target.username}
      </p>
    </div>
  )
}

/**
 * Items that are no longer live get a badge but can still be picked. Only `busy` disables them.
 */
function Choice({ card, busy, onPick }: Omit<StaffShortcutCardProps, 'onDismiss'>) {
  const t = useT()
  const nameOf = useActionName()
  return (
    <>
      <h2 className="h1 text-center">{nameOf(card)}</h2>
      <Target target={card.target!} />
      <ListGroup title={t('shortcut.pick.title')}>
        {card.picks.map((item) => (
          <PlainButton
            key={item.id}
            disabled={busy}
            className="block w-full text-start disabled:opacity-45"
            feel="select"
            onClick={() => onPick(item.id)}
          >
            <ShortcutItemRow item={item}>{item.state !== 'live' && <Badge>{t('shortcut.pick.gone')}</Badge>}</ShortcutItemRow>
          </PlainButton>
        ))}
        {!card.picks.length && <EmptyState small drawing={<NothingFound />} title={t('shortcut.pick.none')} className="py-6" />}
      </ListGroup>
    </>
  )
}

function Command({ card, busy, done, onRun }: Omit<StaffShortcutCardProps, 'onDismiss'>) {
  const t = useT()
  const num = useNum()
  const nameOf = useActionName()
  // With `readonly`, the card only informs: it has neither a run button nor a message about the
  // outcome.
  const { action, hours, ref, file, readonly } = card
  const target = card.target!
  const danger = isDangerAction(action)
  // 24 hours are shown as a duration. Null hours mean “permanent” for a ban, and for other actions
  // `span` is false, so nothing is added to the badge.
  const span = hours !== null ? t('shortcut.hours', { n: num(hours) }) : action === 'ban' && t('shortcut.permanent')
  // A ban is also over if the person was banned before. There is nothing left to run then, even
  // though `done` is false.
  const isOver = done || (action === 'ban' && target.banned)
  // Used only when `isOver` is true, so `!done` can only mean that the person was already banned.
  const outcome = !done ? 'shortcut.already' : action === 'ban' ? 'shortcut.done' : 'shortcut.ok'
  return (
    <>
      <h2 className="h1 text-center">{t('shortcut.title')}</h2>
      <Target target={target} />
      <Badge tone={danger ? 'danger' : 'brand'} className="self-center">
        {nameOf(card)}
        {span && ` · ${span}`}
      </Badge>
      {ref && (
        <Card>
          <ShortcutItemRow item={ref} />
        </Card>
      )}
      {file && <ShortcutFileBlock file={file} />}
      {!readonly &&
        (isOver ? (
          <p role="status" className="h3 text-center text-success">
            {t(outcome)}
          </p>
        ) : (
          <Button
            variant="primary"
            tone={danger ? 'danger' : 'brand'}
            size="lg"
            block
            loading={busy}
            onClick={() => {
              // Only dangerous actions give a warning vibration, at the moment of the tap and
              // before the parent starts the work.
              if (danger) haptic('warning')
              onRun()
            }}
          >
            {nameOf(card)}
          </Button>
        ))}
    </>
  )
}

/**
 * Used both for the items to pick and for the item a command refers to. A missing picture gets a
 * placeholder of the same size, so the texts stay aligned, and an empty text becomes a dash.
 * `children` go at the end of the row.
 */
export const ShortcutItemRow = ({ item, children }: { item: ShortcutItem; children?: ReactNode }) => (
  <div className="flex items-center gap-3 px-3 py-2.5">
    {item.thumb ? (
      <Photo src={item.thumb} className="size-12 shrink-0 rounded-[10px]" />
    ) : (
      <span aria-hidden="true" className="grid size-12 shrink-0 place-items-center rounded-[10px] bg-fill text-ink-faint">
        <ImageOff size={18} />
      </span>
    )}
    <span {...langAndDir(item.text)} className="line-clamp-2 min-w-0 flex-1">
      {item.text || '—'}
    </span>
    {children}
  </div>
)

/**
 * The number of reports appears only above zero. The “clean” line depends on limits and bans
 * alone, so it can stand next to open reports.
 */
export function ShortcutFileBlock({ file: { posts, reportsOpen, limits, banned } }: { file: ShortcutFile }) {
  const t = useT()
  const num = useNum()
  return (
    <Card className="flex flex-col gap-1.5 px-4 py-3">
      <p>{t('shortcut.file.posts', { n: num(posts) })}</p>
      {reportsOpen > 0 && <p className="text-danger">{t('shortcut.file.reports', { n: num(reportsOpen) })}</p>}
      {!limits.length && !banned && <p className="text-success">{t('shortcut.file.clean')}</p>}
      {limits.map((scope, k) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a scope may be listed twice
        <code key={k} dir="ltr" className="self-start font-mono text-danger">
          {scope}
        </code>
      ))}
    </Card>
  )
}
