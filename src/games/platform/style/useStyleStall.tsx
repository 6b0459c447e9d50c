import { useMyAvatar, useMyName } from '#/account/ownIdentity'
import { firstProfilePhoto, useProfileStore } from '#/account/profileStore'
import { useDigits, useT } from '#/core/i18n/hooks'
import { isLive, SLOT_GROUP, type StyleItem, type StyleSlot, slotsIn, stylesIn } from '#/core/rules/styleCatalogue'
import { useStyleStore, wornIn } from '#/rewards/style/styleStore'
import { useWalletStore } from '#/rewards/walletStore'
import { AVATARS, avatarAllowed } from '#/ui/identity/avatars'
import type { PickableGame, PickableItem, PickableShelf } from '../market/picker/picker'
import { StyleFaceTile, StylePreview } from './stylePreviews'

/** Everything that changes the user's look, in the picker's format. Faces are bought once, everything else is rented. */
export function useStyleStall(): PickableGame {
  const t = useT()
  const digits = useDigits()
  const { grants, worn, now, wear, rent } = useStyleStore()
  const { avatars, buyAvatar } = useWalletStore()
  const { avatar, setAvatar } = useProfileStore()
  const hasPhoto = useProfileStore(firstProfilePhoto) !== null
  const whereShownText = (slot: StyleSlot) => t(slot === 'face' && hasPhoto ? 'style.where.face.photo' : `style.where.${slot}`)
  const wearer = { ...useMyAvatar(), name: useMyName() }

  const toShelf = (slot: StyleSlot, items: PickableItem[], onTake: PickableShelf['onTake']): PickableShelf => ({
    id: slot,
    label: t(`style.slot.${slot}`),
    note: whereShownText(slot),
    group: t(`style.group.${SLOT_GROUP[slot]}`),
    groupNote: t(`style.group.${SLOT_GROUP[slot]}.sub`),
    items,
    onTake,
  })
  const faces = AVATARS.map(
    ({ id, price, currency }, place): PickableItem => ({
      id,
      name: t('style.face.n', { n: digits(place + 1) }),
      hint: whereShownText('face'),
      art: <StyleFaceTile id={id} />,
      price,
      currency,
      owned: avatarAllowed(id, avatars),
      equipped: id === avatar,
    }),
  )
  const toRentalItem = (item: StyleItem): PickableItem => {
    const owned = isLive(grants, item.id, now)
    return {
      id: item.id,
      name: t(`style.item.${item.id}`),
      hint: whereShownText(item.slot),
      art: <StylePreview item={item} wearer={wearer} />,
      price: item.price,
      currency: item.currency,
      days: item.days,
      owned,
      equipped: wornIn({ grants, worn }, item.slot, now) === item.id,
      until: owned ? grants[item.id] : undefined,
    }
  }

  const rentals = [...slotsIn('always'), ...slotsIn('moment')].filter((slot) => slot !== 'face')
  return {
    id: 'style',
    name: t('style.title'),
    shelves: [
      toShelf('face', faces, ({ id, price, currency, owned }) => {
        const takeOffAvatar = () => {
          if (useProfileStore.getState().avatar === id) setAvatar(avatar)
        }
        if (!owned && !buyAvatar(id, price, currency, takeOffAvatar)) return false
        setAvatar(id)
        return true
      }),
      ...rentals.map((slot) =>
        toShelf(slot, stylesIn(slot).map(toRentalItem), ({ id, name, owned, renew }) => {
          if (!owned || renew) return rent(id, t('style.ledger', { name }))
          wear(slot, id)
          return true
        }),
      ),
    ],
  }
}
