/** The header of every setup step. */
export const StepHeader = ({ title, sub }: { title: string; sub?: string }) => (
  <header className="mb-5">
    <h1 className="h1">{title}</h1>
    {sub && <p className="body mt-1.5 text-ink-muted">{sub}</p>}
  </header>
)
