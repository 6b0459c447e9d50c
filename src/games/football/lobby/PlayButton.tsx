/*
 * Draws the large button that starts the search for an opponent. The cup flag changes its colour,
 * icon and title but not what a tap does, so the caller's handler has to know which cup the match
 * counts for.
 */
import { Trophy } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import './lobby.css'

/** Starts a match against any opponent. `cup`: the match counts for a cup. */
export function PlayButton({ cup, onPlay }: { cup: boolean; onPlay: () => void }) {
  // The height is a minimum and the subtitle may take two lines, so longer translations make the
  // button grow.
  const t = useT()
  return (
    <Button
      variant="primary"
      tone={cup ? 'gold' : 'brand'}
      size="lg"
      block
      className="min-h-16 justify-start px-4 text-start"
      icon={
        cup ? (
          <Trophy aria-hidden="true" size={30} className="mx-2" />
        ) : (
          <img src="/gifts/football.webp" alt="" width={46} height={46} draggable={false} className="fb-breath" />
        )
      }
      onClick={onPlay}
    >
      <span className="min-w-0">
        <span className="h2 block leading-6">{t(cup ? 'football.lobby.cup.play' : 'football.lobby.find')}</span>
        <span className="small line-clamp-2 font-normal leading-5">{t('football.lobby.find.sub')}</span>
      </span>
    </Button>
  )
}
