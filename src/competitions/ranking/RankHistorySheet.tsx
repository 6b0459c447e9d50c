import { useT } from '#/core/i18n/hooks'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { RankHistoryList, type RankHistoryListProps } from './RankHistoryList'

interface RankHistorySheetProps extends RankHistoryListProps {
  open: boolean
  onClose: () => void
}

/** The user's results and prizes of past weeks and months. */
export function RankHistorySheet({ game, meant, open, onClose }: RankHistorySheetProps) {
  const t = useT()
  return (
    <Sheet open={open} onClose={onClose} title={t('rank.hist')} size={0.92} tone="grouped">
      {open && <RankHistoryList key={game} game={game} meant={meant} />}
    </Sheet>
  )
}
