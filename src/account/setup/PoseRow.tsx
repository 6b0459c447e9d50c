import { useNum, useT } from '#/ui/i18n/hooks'
import type { VERIFY_POSES } from './setupSteps'

export function PoseRow({ pose, index }: { pose: (typeof VERIFY_POSES)[number]; index: number }) {
  const t = useT()
  const num = useNum()
  return (
    <li className="flex items-center gap-3 px-3.5 py-2.5">
      <span className="tiny grid size-6 shrink-0 place-items-center rounded-full bg-brand-soft font-bold text-brand">{num(index + 1)}</span>
      <span className="body flex-1">{t(pose.label)}</span>
      <span aria-hidden="true" className="text-xl leading-none">
        {pose.emoji}
      </span>
    </li>
  )
}
