import { Gamepad2, Pencil } from 'lucide-react'
import { sharedInterests } from '#/account/sharedInterests'
import { haptic } from '#/core/device/haptics'
import { usePercent, usePick, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PersonName } from '#/ui/identity/PersonName'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { MatchRing } from './MatchRing'
import { useThreadView } from './threadTools'

const MAX_SUGGESTIONS = 3

interface FirstMessageProps {
  person: Person
  /** If false, the user can only send a game invitation today. */
  mayWrite: boolean
  /** Receives the suggested text, which the user can still edit. */
  onPick: (text: string) => void
  onPlay: () => void
}

/** Shown in an empty conversation: the other person, a game, and suggested first messages. */
export function FirstMessage({ person, mayWrite, onPick, onPlay }: FirstMessageProps) {
  const t = useT()
  const pick = usePick()
  const p = usePercent()(person.match)
  const shared = sharedInterests(person)
  const fits = person.match > 0
  const suggestions = [
    ...(shared[0] ? [t('msg.opener.s.interest', { x: pick(shared[0]) })] : []),
    ...(fits ? [t('msg.opener.s.match', { p })] : []),
    ...(person.area ? [t('msg.opener.s.area', { area: pick(person.area) })] : []),
    t('msg.opener.s.hello'),
  ]
  // A suggestion replaces another one, but never the user's own words.
  const isFree = useThreadView(({ text }) => !text.trim() || suggestions.includes(text))
  return (
    <div className="flex w-full shrink-0 grow flex-col items-center justify-evenly gap-6 px-5 py-4 text-center">
      <div className="flex flex-col items-center">
        {/* Smaller on low screens, to leave room for the suggestions. */}
        <span className="[@media(max-height:700px)]:[zoom:0.6]">
          <MatchRing percent={person.match} size={128} stroke={5}>
            <PersonAvatar person={person} size={108} eager />
          </MatchRing>
        </span>
        <h1 className="h1 mt-2 max-w-full">
          <PersonName person={person} />
        </h1>
        {fits && <b className="small text-brand">{t('msg.opener.match', { p })}</b>}
        {shared.length > 0 && (
          <ul aria-label={t('msg.opener.shared')} className="mt-2.5 flex flex-wrap justify-center gap-1.5">
            {shared.map((interest) => (
              <li key={interest.fa} className="small rounded-full bg-love-soft px-3 py-1.5 font-bold text-love">
                {pick(interest)}
              </li>
            ))}
          </ul>
        )}
      </div>
      <div className="w-full">
        <Button
          variant="primary"
          size="lg"
          block
          icon={<Gamepad2 size={22} />}
          onClick={() => {
            haptic('medium')
            onPlay()
          }}
        >
          {t('msg.opener.play')}
        </Button>
        <p className="tiny mt-1.5 text-ink-muted">{t('msg.opener.playWhy')}</p>
      </div>
      {mayWrite && isFree && (
        <div className="grid w-full gap-2">
          <p className="tiny flex items-center gap-2.5 text-ink-faint before:h-px before:flex-1 before:bg-line-strong after:h-px after:flex-1 after:bg-line-strong">
            {t('msg.opener.or')}
          </p>
          {suggestions.slice(0, MAX_SUGGESTIONS).map((text) => (
            <PlainButton
              key={text}
              className="small flex min-h-11.5 items-center gap-2.5 rounded-[23px] bg-surface px-4 py-2 text-start shadow-elev-1 inset-ring inset-ring-line transition active:scale-[0.98]"
              feel="select"
              onClick={() => onPick(text)}
            >
              <span className="min-w-0 flex-1">{text}</span>
              <Pencil size={16} className="shrink-0 text-brand" />
            </PlainButton>
          ))}
        </div>
      )}
    </div>
  )
}
