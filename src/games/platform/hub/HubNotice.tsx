import { CloudOff, Gamepad2 } from 'lucide-react'
import { useNavigate } from 'react-router'
import { ToyArt } from '#/rewards/ToyArt'
import { usePick, useT } from '#/ui/i18n/hooks'
import { Button } from '#/ui/kit/Button'
import { IconTile } from '#/ui/kit/IconTile'
import { Sheet } from '#/ui/kit/Sheet'
import { GAME_CATALOGUE } from '../gameCatalogue'
import { toComeOf } from '../toCome'
import type { HubSheet } from './hubSheet'
import { pickGame } from './hubSheet'

type Notice = Extract<HubSheet, { kind: 'soon' | 'trouble' }>

/** Says why something didn't open, and what can be played instead. */
export function HubNotice({ sheet, onClose }: { sheet: Notice | null; onClose: () => unknown }) {
  const t = useT()
  const soon = sheet?.kind === 'soon'
  return (
    <Sheet open={sheet !== null} onClose={onClose} title={soon ? t('game.soon.title') : ''} header={soon ? undefined : null}>
      {sheet && <Words notice={sheet} onClose={onClose} />}
    </Sheet>
  )
}

function Words({ notice, onClose }: { notice: Notice; onClose: () => unknown }) {
  const t = useT()
  const pick = usePick()
  const navigate = useNavigate()
  const words = notice.kind === 'soon' ? notice.what.name : notice.text
  const name = typeof words === 'string' ? t(words) : pick(words)
  const playable = GAME_CATALOGUE.some(({ id }) => !toComeOf(id))
  return (
    <div className="flex flex-col items-center pt-2 text-center">
      {notice.kind === 'soon' && notice.what.picture ? (
        <ToyArt src={notice.what.picture} size={168} fallback={null} eager className="rounded-card" />
      ) : (
        <IconTile className="size-16 rounded-card">
          {words === 'quiz.error.offline' ? <CloudOff size={30} /> : <Gamepad2 size={30} />}
        </IconTile>
      )}
      <p className="mt-4 max-w-80 text-balance">{notice.kind === 'soon' ? t('game.soon.body', { what: name }) : name}</p>
      <div className="mt-5 grid w-full grid-cols-2 gap-2">
        <Button variant="ghost" size="lg" onClick={onClose}>
          {t('common.close')}
        </Button>
        {playable ? (
          <Button variant="primary" size="lg" onClick={pickGame}>
            {t('game.quick.cta')}
          </Button>
        ) : (
          <Button
            variant="primary"
            size="lg"
            onClick={() => {
              onClose()
              navigate('/wheel')
            }}
          >
            {t('wheel.title')}
          </Button>
        )}
      </div>
    </div>
  )
}
