import { useT } from '#/ui/i18n/hooks'
import { HeaderButton } from '#/ui/kit/HeaderButton'
import { ChestArt } from '../ChestArt'
import { useWalletStore } from '../walletStore'

interface MissionsButtonProps {
  /** Missions and chests that can be collected now. */
  count?: number
  onOpen: () => void
}

/** The way to the missions, in the header of a main page. */
export function MissionsButton({ count, onOpen }: MissionsButtonProps) {
  const t = useT()
  const gold = useWalletStore((wallet) => wallet.gold)
  return (
    <HeaderButton
      label={t('missions.title')}
      count={count}
      icon={<ChestArt tier={gold ? 'gold' : 'silver'} size={26} />}
      onClick={onOpen}
    />
  )
}
