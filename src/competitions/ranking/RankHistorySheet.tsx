import { useT } from '#/ui/i18n/hooks'
import { Sheet } from '#/ui/kit/Sheet'
import { RankHistoryList } from './RankHistoryList'

interface RankHistorySheetProps {
  game: string
  open: boolean
  onClose: () => void
}

/** What past weeks and months have brought the person. */
export function RankHistorySheet({ game, open, onClose }: RankHistorySheetProps) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('rank.hist')} size={0.92} tone="grouped">
      {open && <RankHistoryList key={game} game={game} />}
    </Sheet>
  )
}
