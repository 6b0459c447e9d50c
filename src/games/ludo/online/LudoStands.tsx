/*
 * Shows how many people watch a match. The button holds the first few spectators' avatars with the
 * faces they have just thrown, and a tap opens a sheet that names everybody in `stands`. `count`
 * and `stands` come in separately, so the total can be larger than the list.
 */
import { Eye } from 'lucide-react'
import { useState } from 'react'
import { useNum, useT } from '#/core/i18n/hooks'
import { ReactionFace } from '#/games/platform/reactions/ReactionFace'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import type { Spectator } from './useLudoCrowd'

const SHOWN = 5

/** The spectators, as a row of avatars above the board. */
export function LudoStands({ stands, count }: { stands: readonly Spectator[]; count: number | null }) {
  const t = useT()
  const num = useNum()
  const [open, setOpen] = useState(false)
  // Null means that the number isn't known, so nothing is shown, while zero gets its own text.
  // Both returns come after the hooks, which React needs in the same order on each render.
  if (count === null) return null
  if (!count) return <span className="tiny">{t('ludo.stands.empty')}</span>
  const title = t('ludo.crowd.count', { n: num(count) })
  // The rest is counted from what is really drawn: with a count of 12 and five avatars it says +7,
  // and with only three spectators listed +9.
  const shown = stands.slice(0, SHOWN)
  return (
    <>
      <PlainButton aria-label={title} className="hit tiny flex items-center gap-1 font-bold" feel="select" onClick={() => setOpen(true)}>
        <Eye size={14} />
        {num(count)}
        {shown.map(({ person, thrown }) => (
          <span key={person.id} className="relative">
            <PersonAvatar person={person} size={22} />
            {thrown.map(({ emoji, n }) => (
              <ReactionFace key={n} id={emoji} className="ludo-cheer passes" />
            ))}
          </span>
        ))}
        {count > shown.length && <span dir="ltr">+{num(count - shown.length)}</span>}
      </PlainButton>
      <Sheet open={open} onClose={() => setOpen(false)} title={t('ludo.crowd.title')}>
        <p className="text-ink-muted">{title}</p>
        <ul className="mt-3 grid gap-3">
          {stands.map(({ person }) => (
            <li key={person.id} className="flex items-center gap-3">
              <PersonAvatar person={person} size="md" />
              <PersonName person={person} className="h3" />
            </li>
          ))}
        </ul>
      </Sheet>
    </>
  )
}
