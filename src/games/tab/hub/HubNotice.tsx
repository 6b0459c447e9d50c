import { CloudOff, Gamepad2 } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import type { HubSheet } from '#/games/platform/hub/hubSheet'
import { pickGame } from '#/games/platform/hub/hubSheet'
import { Button } from '#/ui/kit/buttons/Button'
import { IconTile } from '#/ui/kit/pictures/IconTile'
import { Sheet } from '#/ui/kit/sheets/Sheet'

type Notice = Extract<HubSheet, { kind: 'trouble' }>

/** Says why something didn't open, and offers another game. Without a connection it offers none. */
export function HubNotice({ sheet, onClose }: { sheet: Notice | null; onClose: () => unknown }) {
  return (
    <Sheet open={sheet !== null} onClose={onClose} title="" header={null}>
      {sheet && <Words text={sheet.text} onClose={onClose} />}
    </Sheet>
  )
}

function Words({ text, onClose }: Pick<Notice, 'text'> & { onClose: () => unknown }) {
  const t = useT()
  const isCutOff = text === 'failure.offline'
  return (
    <div className="flex flex-col items-center pt-2 text-center">
      <IconTile className="size-16 rounded-card">{isCutOff ? <CloudOff size={30} /> : <Gamepad2 size={30} />}</IconTile>
      <p className="mt-4 max-w-80 text-balance">{t(text)}</p>
      <div className="mt-5 grid w-full auto-cols-fr grid-flow-col gap-2">
        {!isCutOff && (
          <Button variant="primary" size="lg" onClick={pickGame}>
            {t('game.quick.cta')}
          </Button>
        )}
        <Button variant={isCutOff ? 'primary' : 'ghost'} size="lg" onClick={onClose}>
          {t('common.close')}
        </Button>
      </div>
    </div>
  )
}
