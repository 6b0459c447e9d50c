import { ArrowLeft, Eye, Flag, LogOut, Settings, SmilePlus, X } from 'lucide-react'
import type { ReactNode, Ref } from 'react'
import { localizeDigits } from '#/core/i18n/format'
import { useNum, useT } from '#/core/i18n/hooks'
import type { Person } from '#/people/person'
import { FacesBar } from '../../platform/reactions/FacesBar'
import { useFootballStore } from '../footballStore'
import type { FootballSide } from '../world'
import { HudButton } from './HudButton'
import type { OpenSheet } from './MatchSheets'
import { Spectators, TalkLine } from './TalkBar'
import type { MatchTalk } from './useMatchTalk'

interface MatchHudProps {
  wide: boolean
  /** There is space for only one line below a portrait pitch. */
  small: boolean
  plays: boolean
  finished: boolean
  /** The sides in the order on the screen, in reading direction. */
  order: readonly [FootballSide, FootballSide]
  card: (side: FootballSide) => ReactNode
  board: ReactNode
  code: string
  /** There is an opponent whom the user can report. */
  canReport: boolean
  /** The match has phrases that the user can send. */
  canSay: boolean
  talk: MatchTalk
  /** The two bars, above and below the pitch or beside it. */
  first: Ref<HTMLDivElement>
  second: Ref<HTMLDivElement>
  onBack: () => void
  onSheet: (sheet: OpenSheet) => void
  onPerson: (person: Person) => void
}

/** Everything around the pitch. */
export function MatchHud(props: MatchHudProps) {
  const { wide, small, plays, finished, order, card, board, code, canReport, canSay, talk, first, second, onBack, onSheet, onPerson } =
    props
  const t = useT()
  const num = useNum()
  const { facesOpen, setFacesOpen } = useFootballStore()

  const back = plays ? (
    <HudButton label={t('football.match.leave')} icon={<LogOut size={20} className="mirror" />} onClick={onBack} />
  ) : (
    <HudButton label={t('common.back')} icon={<ArrowLeft size={20} className="mirror" />} onClick={onBack} />
  )
  const settings = <HudButton label={t('football.match.settings')} icon={<Settings size={20} />} onClick={() => onSheet('settings')} />
  const faces = <FacesBar onSend={talk.sendFace} onShop={() => onSheet('shop')} />
  const line = <TalkLine talk={talk} disabled={finished || !canSay} onOpen={() => onSheet('say')} />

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
            {card(order[0])}
            {board}
            {card(order[1])}
            {settings}
          </header>
        </div>
        <div ref={second} className="fm-bottom">
          {!(small && facesOpen && !finished) && (
            <div className="flex items-center gap-2">
              {line}
              <Spectators crowd={talk.crowd} onOpen={onPerson} />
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
        {card('a')}
        <span className="fm-glass fm-pill" role="img" aria-label={t('football.match.spectators')}>
          <Eye size={14} aria-hidden="true" /> {num(talk.crowd.count)}
        </span>
      </div>
      <div ref={second} className="fm-column is-right">
        {settings}
        {card('b')}
        {code && (
          <span className="fm-glass fm-pill" dir="ltr">
            #{localizeDigits(code)}
          </span>
        )}
        {canReport && <HudButton label={t('football.match.report')} icon={<Flag size={18} />} onClick={() => onSheet('report')} />}
      </div>
      <div className="fm-middle is-top">{board}</div>
      <div className="fm-middle is-bottom">
        {talk.line.length > 0 && line}
        {!finished && folding}
      </div>
    </>
  )
}
