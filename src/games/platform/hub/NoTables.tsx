import { Users } from 'lucide-react'
import { useT } from '#/core/i18n/hooks'
import { Button } from '#/ui/kit/buttons/Button'
import { Card } from '#/ui/kit/Card'
import { IconTile } from '#/ui/kit/pictures/IconTile'

/** Shown if no table is open. The user can open the first one. */
export function NoTables({ onOpen }: { onOpen: () => unknown }) {
  const t = useT()
  return (
    <Card className="flex items-center gap-3 p-3">
      <IconTile>
        <Users size={20} />
      </IconTile>
      <p className="small min-w-0 flex-1 text-ink-muted">{t('game.rooms.none')}</p>
      <Button size="sm" onClick={onOpen}>
        {t('game.rooms.open')}
      </Button>
    </Card>
  )
}
