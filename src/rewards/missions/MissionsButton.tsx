import { useT } from '#/core/i18n/hooks'
import { HeaderButton } from '#/ui/kit/buttons/HeaderButton'
import { ChestArt } from '../ChestArt'
import { useWalletStore } from '../walletStore'
import { useTodaysMissions } from './todaysMissions'

/** Opens the missions from the header of a main page, and shows how many rewards can be claimed. */
export function MissionsButton({ onOpen }: { onOpen: () => void }) {
  const t = useT()
  const gold = useWalletStore((wallet) => wallet.gold)
  const { ready } = useTodaysMissions()
  return (
    <HeaderButton
      label={t('missions.title')}
      count={ready}
      icon={<ChestArt tier={gold ? 'gold' : 'silver'} size={26} />}
      onClick={onOpen}
    />
  )
}
