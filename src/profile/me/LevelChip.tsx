import { useNum, useT } from '#/core/i18n/hooks'

export function LevelChip({ level }: { level: number }) {
  const t = useT()
  const num = useNum()
  return <span className="tiny shrink-0 rounded-full bg-cosmic px-2 py-0.5 font-bold text-white">{t('me.level', { n: num(level) })}</span>
}
