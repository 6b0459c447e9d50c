/*
 * Fills the time while an opponent is being found, with a turning reel of faces, the elapsed
 * seconds and a ball game. The parent owns the search and its starting time; this sheet only
 * displays them and reports folding or cancelling. Closing the sheet folds it and does not end the
 * search. The reel, the counter and the game are all told whether the sheet is open, so they can
 * rest while it is folded.
 */
import { useState } from 'react'
import { useServerNow } from '#/core/net/useServerNow'
import { OpponentReel } from '#/games/platform/match/OpponentReel'
import { ReelFrame } from '#/games/platform/match/ReelFrame'
import { useMePerson } from '#/people/ownIdentity'
import { useNum, useT } from '#/ui/i18n/hooks'
import { PersonFace } from '#/ui/identity/PersonFace'
import { Button } from '#/ui/kit/Button'
import { Sheet } from '#/ui/kit/Sheet'
import { KeepyUppy } from './KeepyUppy'
import './lobby.css'

/**
 * Handed to the reel as its spin time, in milliseconds.
 */
const LAP_MS = 2600

interface SearchSheetProps {
  open: boolean
  /** When the search began. */
  since: number
  /**
   * Puts the offline message in place of the elapsed time. The reel, the game and both buttons
   * stay, so the user can still cancel.
   */
  cutOff: boolean
  ball: string
  /**
   * Called both by the fold button and when the sheet is closed in its own way.
   */
  onFold: () => void
  onCancel: () => void
}

/** While an opponent is looked for: faces go by, and there is a ball to play with. */
export function SearchSheet({ open, since, cutOff, ball, onFold, onCancel }: SearchSheetProps) {
  const t = useT()
  const me = useMePerson()
  // The initializer runs once per mount and gives a whole number from 0 to 999. Keeping it in
  // state holds the reel's seed steady when the sheet redraws; a number drawn during render would
  // change each time.
  const [seed] = useState(() => Math.floor(Math.random() * 1000))
  return (
    <Sheet
      open={open}
      onClose={onFold}
      title={t('football.lobby.searching')}
      footer={
        <div className="flex gap-2.5">
          <Button size="lg" className="min-w-0 flex-1 px-2" onClick={onFold}>
            {t('football.lobby.searching.min')}
          </Button>
          <Button variant="ghost" size="lg" className="min-w-0 flex-1 px-2" onClick={onCancel}>
            {t('football.lobby.cancel')}
          </Button>
        </div>
      }
    >
      <div className="grid justify-items-center gap-4">
        {cutOff ? (
          <p role="alert" className="small text-balance text-center font-medium text-danger">
            {t('football.lobby.offline')}
          </p>
        ) : (
          <SearchTime since={since} active={open} />
        )}
        <div data-theme="dark" className="fb-night fb-seek text-ink">
          <div className="grid justify-items-center gap-2">
            <ReelFrame>
              <PersonFace person={me} size="xl" eager className="block" />
            </ReelFrame>
            <span className="small font-bold">{t('football.room.you')}</span>
          </div>
          <div className="grid justify-items-center gap-2">
            <OpponentReel opponent={null} seed={seed} spinMs={LAP_MS} waiting halted={!open} />
            <span className="small text-ink-muted">{t('football.room.waiting')}</span>
          </div>
        </div>
        <div className="w-full">
          <KeepyUppy active={open} ball={ball} />
        </div>
      </div>
    </Sheet>
  )
}

/** Apart, so that the seconds draw nothing else anew. */
export function SearchTime({ since, active }: { since: number; active: boolean }) {
  const t = useT()
  const num = useNum()
  // Called for its redraws, and its value is not used. Without this call the seconds below would
  // stand still until a parent redrew.
  useServerNow(active)
  // Counted afresh from the start on each draw, so missed redraws cause no drift. After 3,700 ms
  // this gives 3, and a start that lies ahead of the clock gives 0 instead of a negative number.
  const seconds = Math.max(0, Math.floor((Date.now() - since) / 1000))
  return <span className="small text-ink-muted tabular-nums">{t('football.lobby.searching.for', { n: num(seconds) })}</span>
}
