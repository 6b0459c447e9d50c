import { useNum } from '#/core/i18n/hooks'

export function RuleList({ rules }: { rules: readonly string[] }) {
  const num = useNum()
  return (
    <ol className="flex flex-col gap-3.5">
      {rules.map((rule, k) => (
        <li key={rule} className="flex gap-3">
          <span aria-hidden="true" className="tiny grid size-6 shrink-0 place-items-center rounded-full bg-brand-soft font-bold text-brand">
            {num(k + 1)}
          </span>
          <span className="min-w-0 flex-1 text-pretty">{rule}</span>
        </li>
      ))}
    </ol>
  )
}
