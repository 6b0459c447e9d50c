import { useIsMe } from '#/account/ownIdentity'
import { useNum, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { Avatar } from '#/ui/identity/Avatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { ReactionFace } from '../../platform/reactions/ReactionFace'
import { type MatchTalk, sideColor } from './useMatchTalk'

interface TalkLineProps {
  talk: MatchTalk
  /** The user can't send a phrase. */
  disabled: boolean
  onOpen: () => void
}

/** The latest phrases and reactions, newest first. A tap lets the user send one. */
export function TalkLine({ talk: { line }, disabled, onOpen }: TalkLineProps) {
  const t = useT()
  return (
    <PlainButton aria-label={t('game.say.title')} disabled={disabled} className="fm-line" feel="select" onClick={onOpen}>
      {line.length === 0 && !disabled && <span className="fm-said is-empty">{t('football.match.crowd.empty')}</span>}
      {line.map(({ n, face, name, emoji, text, side }, k) => (
        <span key={n} className="fm-said" style={{ boxShadow: text && side ? `0 0 0 1.5px ${sideColor(side)} inset` : undefined }}>
          <span className="relative">
            <Avatar src={face.src || face.fallback} fallback={face.fallback} size={24} className="block" />
            {emoji && <ReactionFace id={emoji} className="-end-1.5 -bottom-1 absolute size-4 text-[12px]" />}
          </span>
          {text ?? (k === 0 && name)}
        </span>
      ))}
    </PlainButton>
  )
}

interface SpectatorsProps {
  crowd: MatchTalk['crowd']
  onOpen: (person: Person) => void
}

/** The match's spectators. */
export function Spectators({ crowd: { count, people }, onOpen }: SpectatorsProps) {
  const t = useT()
  const num = useNum()
  const isMe = useIsMe()
  return (
    <div className="fm-crowd">
      <span className="flex -space-x-2 rtl:space-x-reverse">
        {count === 0 && [1, 2, 3].map((seat) => <i key={seat} className="size-6 rounded-full border border-white/40 border-dashed" />)}
        {people.map((person) => (
          <PlainButton
            key={person.id}
            aria-label={person.name}
            disabled={isMe(person.id)}
            className="hit rounded-full"
            feel="select"
            onClick={() => onOpen(person)}
          >
            <Avatar src={person.photos[0]} fallback={person.fallback} size={24} className="block" />
          </PlainButton>
        ))}
      </span>
      {count > people.length && <b dir="ltr">+{num(count - people.length)}</b>}
      <span className="sr-only">{t('football.match.spectators')}</span>
      {count > 0 && (
        <span className="flex items-center gap-1 text-live">
          <i className="size-1.5 rounded-full bg-live" />
          {t('football.match.online', { n: num(count) })}
        </span>
      )}
    </div>
  )
}
