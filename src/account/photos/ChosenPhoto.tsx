import { useT } from '#/core/i18n/hooks'
import { useCheckingText } from '#/safety/screening/useCheckingText'
import { Spinner } from '#/ui/kit/screens/Spinner'
import '#/ui/identity/photo.css'

/** A photo that was just chosen, while it is being checked. It fills its frame. */
export function ChosenPhoto({ src }: { src: string }) {
  const t = useT()
  const status = useCheckingText('me.photo.checking')
  return (
    <span role="status" className="absolute inset-0">
      <img src={src} alt="" className="own-photo size-full object-cover" />
      <span className="tiny over-photo absolute inset-x-0 bottom-0 flex items-center justify-center gap-1.5 py-1.5">
        <Spinner size={13} />
        {t(status)}
      </span>
    </span>
  )
}
