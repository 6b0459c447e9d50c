import { ArrowLeft, Eye, Flag, LogOut, Settings, SmilePlus, X } from 'lucide-react'
import type { Ref } from 'react'
import { localizeDigits } from '#/core/i18n/format'
import { useNum, useT } from '#/core/i18n/hooks'
import { FacesBar } from '../../platform/reactions/FacesBar'
import { useFootballStore } from '../footballStore'
import { FootballPlayerCard } from './FootballPlayerCard'
import { FootballScoreboard } from './FootballScoreboard'
import { HudButton } from './HudButton'
import { useMatch } from './matchTools'
import { Spectators, TalkLine } from './TalkBar'

interface MatchHudProps {
  /** The two bars, above and below the pitch or beside it. */
  first: Ref<HTMLDivElement>
  second: Ref<HTMLDivElement>
  onBack: () => void
}

/** Everything around the pitch. */
export function MatchHud({ first, second, onBack }: MatchHudProps) {
  const { view, wide, small, mySide, finished, order, opponent, code, talk, openSheet } = useMatch()
  const t = useT()
  const num = useNum()
  const { facesOpen, setFacesOpen } = useFootballStore()

  const back = mySide ? (
    <HudButton label={t('football.match.leave')} icon={<LogOut size={20} className="mirror" />} onClick={onBack} />
  ) : (
    <HudButton label={t('common.back')} icon={<ArrowLeft size={20} className="mirror" />} onClick={onBack} />
  )
  const settings = (
    <HudButton label={t('football.match.settings')} icon={<Settings size={20} />} onClick={() => openSheet({ kind: 'settings' })} />
  )
  const faces = <FacesBar onSend={talk.sendFace} onShop={() => openSheet({ kind: 'shop' })} />
  const line = <TalkLine talk={talk} disabled={finished || !view.phrases.length} onOpen={() => openSheet({ kind: 'say' })} />

  /** Reactions that can be folded, to make space for messages. */
  const folding = facesOpen ? (
    <div className="fm-glass fm-faces">
      {faces}
      <HudButton label={t('football.match.faces.hide')} icon={<X size={18} />} onClick={() => setFacesOpen(false)} />
    </div>
  ) : (
    <HudButton label={t('football.match.react')} icon={<SmilePlus size={20} />} onClick={() => setFacesOpen(true)} />
  )

  if (!wide)
    return (
      <>
        <div ref={first} className="fm-top">
          <header className="fm-glass fm-bar">
            {back}
            <FootballPlayerCard side={order[0]} />
            <FootballScoreboard />
            <FootballPlayerCard side={order[1]} />
            {settings}
          </header>
        </div>
        <div ref={second} className="fm-bottom">
          {!(small && facesOpen && !finished) && (
            <div className="flex items-center gap-2">
              {line}
              <Spectators crowd={talk.crowd} onOpen={(person) => openSheet({ kind: 'player', person })} />
              {small && !finished && folding}
            </div>
          )}
          {!finished && (small ? facesOpen && folding : <div className="fm-glass fm-faces">{faces}</div>)}
        </div>
      </>
    )
  return (
    <>
      <div ref={first} className="fm-column is-left">
        {back}
        <FootballPlayerCard side="a" />
        <span className="fm-glass fm-pill" role="img" aria-label={t('football.match.spectators')}>
          <Eye size={14} aria-hidden="true" /> {num(talk.crowd.count)}
        </span>
      </div>
      <div ref={second} className="fm-column is-right">
        {settings}
        <FootballPlayerCard side="b" />
        {code && (
          <span className="fm-glass fm-pill" dir="ltr">
            #{localizeDigits(code)}
          </span>
        )}
        {opponent && (
          <HudButton label={t('football.match.report')} icon={<Flag size={18} />} onClick={() => openSheet({ kind: 'report' })} />
        )}
      </div>
      <div className="fm-middle is-top">
        <FootballScoreboard />
      </div>
      <div className="fm-middle is-bottom">
        {talk.line.length > 0 && line}
        {!finished && folding}
      </div>
    </>
  )
}
