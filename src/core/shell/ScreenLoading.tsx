import { Spinner } from '#/ui/kit/Spinner'

export const ScreenLoading = () => (
  <div className="grid h-full place-items-center bg-bg text-ink-muted">
    <Spinner size={22} />
  </div>
)
