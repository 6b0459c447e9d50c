/*
 * Lets the user fill a post from the phone's gallery, reopen a draft, or change what is already
 * picked. Drafts and picked items belong to the caller and are changed only through callbacks. The
 * running selection `chosen` is kept in `MediaRollSheet`, above both the tiles that change it and
 * the footer that confirms it. A tap hands over one item at once, while a long press starts a
 * selection that goes to `onRollPick` as a whole. The gallery comes from `useMediaRoll`, and its
 * scroll position is kept in `rollState`, outside the components.
 */
import { Camera, ChevronDown, Images, Play, Settings, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useDigits, useLocale, useNum, useT } from '#/core/i18n/hooks'
import { timerText } from '#/core/text/durations'
import { langAndDir } from '#/core/text/langAndDir'
import { Button } from '#/ui/kit/buttons/Button'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { Card } from '#/ui/kit/Card'
import { cn } from '#/ui/kit/cn'
import { InfiniteSentinel } from '#/ui/kit/lists/InfiniteSentinel'
import { EmptyAlbum } from '#/ui/kit/pictures/drawings'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { EmptyState } from '#/ui/kit/screens/EmptyState'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { scrollerOf } from '#/ui/kit/scrolling/scrollerOf'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { useBackClose } from '#/ui/navigation/backStack'
import { type ComposeDraft, isDraftVideoLost } from './draftsStore'
import type { MediaItem } from './mediaItem'
import { albumLabel, ROLL_TABS, type RollAlbum, type RollItem, rollState } from './mediaRoll'
import { picksOnlyPhotos } from './useMediaPicks'
import { useMediaRoll } from './useMediaRoll'

/**
 * A tile released after 300 ms is an ordinary tap; held for 320 ms, it counts as a long press.
 */
const LONG_PRESS_MS = 320

interface MediaRollSheetProps {
  open: boolean
  onClose: () => void
  /** Leaves the new post. `onClose` only returns to the camera. */
  onLeave: () => void
  /** The picked files are being read. */
  busy: boolean
  /**
   * Takes the place of `notice` when both are set.
   */
  error: string | null
  /** Says what is missing in the opened draft. */
  notice: string | null
  drafts: readonly ComposeDraft[]
  picked: readonly MediaItem[]
  /** How many more items the post can take. */
  room: number
  onCamera: () => void
  onGallery: () => void
  /**
   * Gets a single item from a tap, or a confirmed selection in the order in which it was chosen.
   */
  onRollPick: (items: readonly RollItem[]) => void
  onDraft: (draft: ComposeDraft) => void
  onDeleteDraft: (id: string) => void
  /**
   * Takes the index in `picked`, from 0, though the strip labels its items from 1.
   */
  onPicked: (index: number) => void
  /**
   * Called by the cross in the strip, and also by a tap on a gallery tile whose item is already in
   * the post.
   */
  onRemovePicked: (index: number) => void
  onContinue: () => void
}

/** The first step of a post: drafts, and the photos and videos on the phone. */
export function MediaRollSheet(props: MediaRollSheetProps) {
  const t = useT()
  const num = useNum()
  const { open, onClose, busy, picked, onLeave, onCamera, onRollPick, onContinue } = props
  /** Several chosen items, in their order. Null: a tap takes a single one. */
  const [chosen, setChosen] = useState<readonly RollItem[] | null>(null)
  // While a selection is running, going back gives up the selection and leaves the sheet open. A
  // closed sheet claims nothing, even if a selection is left in it.
  useBackClose(open && chosen !== null, () => setChosen(null))
  // Ends the selection before handing it over. `chosen` still holds the items here, because
  // setting the state doesn't change the value of this render.
  const confirmSelection = () => {
    if (!chosen) return
    setChosen(null)
    onRollPick(chosen)
  }
  // The footer has three states: a running selection shows its count with confirm and cancel,
  // otherwise picked items show their strip, and with neither there is no footer. Continuing waits
  // until `busy` is over, so files that are still being read aren't left behind.
  return (
    <Sheet
      open={open}
      onClose={onClose}
      detents={[0.42, 0.9]}
      openAt={1}
      claimsBack={false}
      title={t('compose.open')}
      header={
        <div className="flex items-center gap-2 px-4 pb-3">
          <IconButton label={t('common.close')} className="size-11 rounded-field bg-surface-3 text-ink" onClick={onLeave}>
            <X size={20} />
          </IconButton>
          <span className="grid flex-1 justify-items-center">
            <Button variant="tonal" icon={<Camera size={18} />} className="rounded-full" onClick={onCamera}>
              {t('compose.cam.open')}
            </Button>
          </span>
          <span className="grid size-11 place-items-center">{busy && <Spinner size={18} />}</span>
        </div>
      }
      footer={
        chosen ? (
          <div className="flex items-center gap-2">
            <span className="small flex-1 font-bold">{t('compose.picked', { n: num(chosen.length) })}</span>
            <Button variant="primary" onClick={confirmSelection}>
              {t('compose.next')}
            </Button>
            <Button onClick={() => setChosen(null)}>{t('common.cancel')}</Button>
          </div>
        ) : (
          picked.length > 0 && (
            <div className="flex items-center gap-3">
              <PickedStrip {...props} />
              <Button variant="primary" disabled={busy} onClick={onContinue}>
                {t('compose.next')}
              </Button>
            </div>
          )
        )
      }
    >
      <Roll {...props} chosen={chosen} onChosen={setChosen} />
    </Sheet>
  )
}

/**
 * Shows the picked items in the order of the post. Each cross is a sibling of its picture's button
 * and not inside it, so removing an item doesn't also open it. The keys are item ids, so after a
 * removal the remaining pictures keep their elements and only their numbers change.
 */
function PickedStrip({ picked, onPicked, onRemovePicked }: MediaRollSheetProps) {
  const t = useT()
  const digits = useDigits()
  return (
    <Scroller className="flex min-w-0 flex-1 gap-2">
      {picked.map(({ id, cover, kind }, k) => (
        <span key={id} className="relative shrink-0 pt-1 pe-1">
          <PlainButton
            aria-label={digits(k + 1)}
            className="relative block size-12 overflow-hidden rounded-xl ring-2 ring-brand"
            feel="light"
            onClick={() => onPicked(k)}
          >
            <img src={cover} alt="" className="size-full object-cover object-[50%_20%]" />
            {kind === 'video' && <Play size={11} fill="white" className="absolute start-1.5 bottom-1.5 text-white" />}
          </PlainButton>
          <PlainButton
            aria-label={t('compose.remove')}
            className="hit absolute! end-0 top-0 grid size-4.5 place-items-center rounded-full bg-ink text-surface"
            feel="warning"
            onClick={() => onRemovePicked(k)}
          >
            <X size={10} strokeWidth={3} />
          </PlainButton>
        </span>
      ))}
    </Scroller>
  )
}

interface RollProps extends MediaRollSheetProps {
  /**
   * The order counts: it decides the numbers on the tiles and the order in which the items are
   * handed over.
   */
  chosen: readonly RollItem[] | null
  /**
   * Null ends the selection. An empty list isn't passed, so a selection holds at least one item.
   */
  onChosen: (items: readonly RollItem[] | null) => void
}

/**
 * The scrolling content of the sheet. What it shows follows from `items`: undefined is still
 * loading, null means there is no gallery to show and offers the system's picker, an empty list
 * shows the empty state, and anything else fills the grid. With partial access an empty list shows
 * just the card that asks for more, since the phone may well hold other pictures.
 */
function Roll(props: RollProps) {
  const { error, notice, drafts, busy, onGallery } = props
  const t = useT()
  const num = useNum()
  const roll = useMediaRoll()
  // Tab and album are both changed through `roll.openAlbum`, and each call names only the one that
  // changes.
  const { kind, album, items, access, albums, loading, more } = roll
  // While this is true, the list of albums takes the place of the grid.
  const [picking, setPicking] = useState(false)
  useBackClose(picking, () => setPicking(false))
  const body = useRef<HTMLDivElement>(null)
  // Null stands for the recent items of all albums. An album for which `albumLabel` has a label
  // gets the translated one, and the others keep the name they have on the phone.
  const nameOf = (entry: RollAlbum | null) => {
    const label = entry && albumLabel(entry)
    return entry ? (label ? t(label) : entry.name) : t('compose.album.recent')
  }

  // Brings back the last scroll position at mount and then keeps it up to date. The element that
  // scrolls lies outside this component, so it is looked up from `body`, with the page itself as
  // fallback.
  useEffect(() => {
    const scroller = scrollerOf(body.current!) ?? document.documentElement
    // Waits a frame, because the sheet can't scroll until it has opened.
    const frame = requestAnimationFrame(() => scroller?.scrollTo({ top: rollState.scrollTop }))
    // Written to `rollState` and not to React state: scrolling needs no render, and the value must
    // outlive this component.
    const saveScrollPosition = () => {
      rollState.scrollTop = scroller?.scrollTop ?? 0
    }
    scroller?.addEventListener('scroll', saveScrollPosition, { passive: true })
    // Without cancelling the frame, a sheet that closes at once would still be scrolled
    // afterwards.
    return () => {
      cancelAnimationFrame(frame)
      scroller?.removeEventListener('scroll', saveScrollPosition)
    }
  }, [])

  // The heading of albums and the tabs appear only once `access` is known. In the list of albums,
  // the added null row comes first; having no data of its own, it borrows the cover of the first
  // album and shows the total count.
  return (
    <div ref={body} className="flex flex-col gap-3 pb-4">
      {(error || notice) && (
        <p role="alert" className={cn('small rounded-field px-4 py-3', error ? 'bg-danger-soft text-danger' : 'bg-fill')}>
          {error ?? notice}
        </p>
      )}
      {drafts.length > 0 && <Drafts {...props} />}
      {access && (
        <>
          {albums.albums.length > 0 && (
            <PlainButton
              aria-label={t('compose.album.pick')}
              aria-expanded={picking}
              className="hit h3 flex items-center gap-1.5 self-start"
              feel="select"
              onClick={() => setPicking(!picking)}
            >
              {nameOf(album)}
              <ChevronDown size={18} className={cn('transition-transform', picking && 'rotate-180')} />
            </PlainButton>
          )}
          <div className="flex items-center gap-2">
            <div className="min-w-0 flex-1">
              <Segmented
                value={kind}
                options={ROLL_TABS.map(({ value, label }) => ({ value, label: t(label) }))}
                onChange={(next) => next !== kind && roll.openAlbum({ kind: next })}
              />
            </div>
            <Button variant="ghost" size="sm" disabled={busy} onClick={onGallery}>
              {t('compose.roll.system')}
            </Button>
          </div>
        </>
      )}
      {access?.access === 'partial' && items && (
        <Card className="flex items-center gap-3 px-4 py-2.5">
          <span className="small flex-1">{t('compose.roll.partial')}</span>
          <Button variant="tonal" size="sm" onClick={roll.requestAccess}>
            {t('compose.roll.partial.more')}
          </Button>
        </Card>
      )}
      {picking ? (
        <ul>
          {[null, ...albums.albums].map((entry) => (
            <li key={entry?.id ?? ''}>
              <PlainButton
                aria-current={entry?.id === album?.id}
                className="flex min-h-15 w-full items-center gap-3 text-start aria-current:text-brand"
                feel="select"
                onClick={() => {
                  setPicking(false)
                  // The null row and a null `album` both have the id undefined, so they count as
                  // the same. Choosing what is already shown only closes the list and loads
                  // nothing.
                  if (entry?.id !== album?.id) roll.openAlbum({ album: entry })
                }}
              >
                <img src={(entry ?? albums.albums[0])?.cover} alt="" className="size-12 rounded-xl bg-fill object-cover" />
                <span {...langAndDir(nameOf(entry))} className="h3 min-w-0 flex-1 truncate [text-align:-webkit-match-parent]">
                  {nameOf(entry)}
                </span>
                <span className="small text-ink-muted">{t('compose.album.count', { n: num(entry?.count ?? albums.total) })}</span>
              </PlainButton>
            </li>
          ))}
        </ul>
      ) : (
        <>
          {items === undefined && (
            <span className="grid place-items-center py-16 text-ink-muted">
              <Spinner size={24} />
            </span>
          )}
          {items === null && (
            <>
              {access?.access === 'none' && <AskForAccess blocked={access.blocked} onAsk={roll.requestAccess} />}
              <OpenGallery busy={busy} onGallery={onGallery} />
            </>
          )}
          {items?.length === 0 && access?.access !== 'partial' && (
            <>
              <EmptyState small drawing={<EmptyAlbum />} title={t('compose.roll.empty')} />
              <OpenGallery busy={busy} onGallery={onGallery} />
            </>
          )}
          {items && items.length > 0 && (
            <div className="-mx-2 grid grid-cols-3 gap-1">
              {items.map((item, k) => (
                <RollTile key={item.id} item={item} nth={k + 1} {...props} />
              ))}
            </div>
          )}
          {items && items.length > 0 && more && <InfiniteSentinel margin={1600} loading={loading} onMore={roll.next} />}
        </>
      )}
    </div>
  )
}

/**
 * The way to the system's picker when the grid has nothing to show. While `busy`, it is disabled
 * and shows a spinner, so a second pick can't start before the first has been read.
 */
function OpenGallery({ busy, onGallery }: Pick<MediaRollSheetProps, 'busy' | 'onGallery'>) {
  const t = useT()
  return (
    <PlainButton
      disabled={busy}
      className="flex flex-col items-center gap-1 rounded-card border-[1.5px] border-line-strong border-dashed px-6 py-12 text-center transition-transform active:scale-[0.98]"
      feel="select"
      onClick={() => onGallery()}
    >
      <IconTile className="mb-3 size-16 rounded-full">{busy ? <Spinner size={24} /> : <Images size={28} />}</IconTile>
      <span className="h2">{t('compose.open')}</span>
      <span className="text-ink-muted">{t(picksOnlyPhotos() ? 'compose.roll.onlyPhotos' : 'compose.roll.none')}</span>
    </PlainButton>
  )
}

/**
 * Blocked or not, the button calls the same `onAsk`; only the texts and the settings icon differ.
 * The caller's function therefore has to deal with both cases.
 */
function AskForAccess({ blocked, onAsk }: { blocked: boolean; onAsk: () => void }) {
  const t = useT()
  return (
    <Card className="flex flex-col items-center gap-1 px-6 py-6 text-center">
      <h3 className="h2">{t('compose.roll.ask')}</h3>
      <p className="text-balance text-ink-muted">{t(blocked ? 'compose.roll.ask.blocked' : 'compose.roll.ask.sub')}</p>
      <Button variant="primary" className="mt-3" icon={blocked && <Settings size={18} />} onClick={onAsk}>
        {t(blocked ? 'compose.roll.ask.settings' : 'compose.roll.ask.cta')}
      </Button>
    </Card>
  )
}

function Drafts({ drafts, onDraft, onDeleteDraft }: MediaRollSheetProps) {
  const t = useT()
  const num = useNum()
  return (
    <section>
      <h3 className="small pb-2 font-bold text-ink-muted">{t('compose.draft.title', { n: num(drafts.length) })}</h3>
      <Scroller className="flex gap-2">
        {drafts.map((draft) => (
          <span key={draft.id} className="relative shrink-0">
            <PlainButton
              className="relative block h-28 w-22.5 overflow-hidden rounded-2xl text-start text-white transition-transform active:scale-95"
              feel="light"
              onClick={() => onDraft(draft)}
            >
              {draft.items[0] ? (
                <img src={draft.items[0].cover} alt="" className="size-full object-cover" />
              ) : (
                <span className="block size-full bg-cosmic" />
              )}
              <span className="tiny absolute inset-x-0 bottom-0 bg-linear-to-t from-black/80 to-transparent px-2 pt-6 pb-1.5">
                <span {...langAndDir(draft.caption)} className="line-clamp-2 leading-tight">
                  {draft.caption || t('compose.draft.untitled')}
                </span>
                {isDraftVideoLost(draft) && <span className="block truncate text-warning">{t('compose.draft.lost')}</span>}
              </span>
            </PlainButton>
            <PlainButton
              aria-label={t('compose.draft.delete')}
              className="hit over-photo absolute! end-1.5 top-1.5 grid size-5.5 place-items-center rounded-full"
              feel="warning"
              onClick={() => onDeleteDraft(draft.id)}
            >
              <X size={12} strokeWidth={3} />
            </PlainButton>
          </span>
        ))}
      </Scroller>
    </section>
  )
}

interface RollTileProps extends RollProps {
  item: RollItem
  /** Its position in the gallery, from 1. */
  nth: number
}

/**
 * Puts two gestures on one button. The pointer events time the long press and the click does the
 * rest, but the browser also sends a click when a long press is released. `swallow` carries that
 * knowledge from the timer to `handleTap`.
 */
function RollTile({ item, nth, picked, room, busy, chosen, onChosen, onRollPick, onRemovePicked }: RollTileProps) {
  const t = useT()
  const locale = useLocale()
  const digits = useDigits()
  // In a ref, so that a render during the press doesn't lose the timer that has to be cancelled.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  /** Ignores the tap that ends a long press. */
  const swallow = useRef(false)
  // The index in the post, or -1. Picked items have ids of their own, so they are matched by
  // `from`, which holds the id of the gallery item.
  const inPost = picked.findIndex(({ from }) => from === item.id)
  // By its id, because an album that is opened again has new items.
  const inChosen = chosen?.findIndex(({ id }) => id === item.id) ?? -1
  // Chosen items are numbered after those in the post: with 3 in the post, the second chosen one
  // has place 3 + 1 = 4 and shows a 5. A tile that is in neither gets -1, and so no ring and no
  // number.
  const place = inChosen < 0 ? inPost : picked.length + inChosen
  // May be called more than once for a press, and also without one, since clearing an undefined or
  // finished timer does nothing.
  const cancelLongPress = () => clearTimeout(timer.current)

  function startLongPress(): void {
    // Reset with each press: a long press that slides off the tile may end without a click, and
    // the next tap would then be lost.
    swallow.current = false
    timer.current = setTimeout(() => {
      // Set before the conditions below, so a long press that starts nothing isn't taken for a tap
      // either. Otherwise holding a tile that is already in the post would remove it on release.
      swallow.current = true
      haptic(room > 0 ? 'medium' : 'warning')
      // Starts a selection only if the post has room, none is running yet and the item isn't in
      // the post.
      if (room > 0 && !chosen && inPost < 0) onChosen([item])
    }, LONG_PRESS_MS)
  }
  // During a selection a tap adds or removes the item in it, and an item that is already in the
  // post only gives a warning. Without a selection, a tap removes an item that is in the post and
  // picks any other at once. The order of the cases matters, because the last two rely on `chosen`
  // being null.
  function handleTap(): void {
    cancelLongPress()
    if (swallow.current) return
    if (chosen && inChosen >= 0) {
      const rest = chosen.filter(({ id }) => id !== item.id)
      // Removing the last item ends the selection, which brings back the usual footer. Otherwise
      // the items after the removed one move up by one number.
      onChosen(rest.length ? rest : null)
    } else if (chosen && inPost >= 0) haptic('warning')
    else if (chosen) {
      haptic(chosen.length < room ? 'light' : 'warning')
      // `room` already leaves out what is in the post, so it is compared with the selection alone:
      // with room for 3, a third item is added and a fourth only gives a warning.
      if (chosen.length < room) onChosen([...chosen, item])
    } else if (inPost >= 0) {
      haptic('warning')
      onRemovePicked(inPost)
    } else onRollPick([item])
  }

  // When a touch turns into scrolling, the browser sends a pointer cancel, which stops the timer,
  // so scrolling doesn't select anything. The context menu is suppressed because a long press
  // would open it on a touch screen.
  return (
    <PlainButton
      disabled={busy}
      aria-label={t(item.kind === 'video' ? 'compose.roll.video' : 'compose.roll.photo', { n: digits(nth) })}
      aria-pressed={place >= 0}
      className="relative aspect-square overflow-hidden rounded-lg bg-fill"
      onPointerDown={startLongPress}
      onPointerUp={cancelLongPress}
      onPointerCancel={cancelLongPress}
      onPointerLeave={cancelLongPress}
      onContextMenu={(event) => event.preventDefault()}
      onClick={handleTap}
    >
      <img
        src={item.thumb}
        alt=""
        loading="lazy"
        decoding="async"
        draggable={false}
        className="absolute inset-0 size-full object-cover"
        onError={(event) => {
          // Hides a thumbnail that can't be loaded, which leaves the plain ground of the tile
          // instead of a broken image. The tile can still be tapped.
          event.currentTarget.hidden = true
        }}
      />
      {item.kind === 'video' && (
        <span className="tiny absolute inset-x-0 bottom-0 flex items-center gap-1 bg-linear-to-t from-black/70 to-transparent px-2 pt-4 pb-1 text-white">
          <Play size={10} fill="currentColor" />
          {item.duration !== undefined && timerText(Math.round(item.duration), locale)}
        </span>
      )}
      {place >= 0 && <span className="absolute inset-0 rounded-lg inset-ring-3 inset-ring-brand" />}
      {(chosen || place >= 0) && (
        <span
          className={cn(
            'tiny absolute end-1.5 top-1.5 grid size-5.5 place-items-center rounded-full font-bold',
            place >= 0 ? 'bg-brand text-on-brand' : 'border-2 border-white/80 bg-black/25',
          )}
        >
          {place >= 0 && digits(place + 1)}
        </span>
      )}
    </PlainButton>
  )
}
