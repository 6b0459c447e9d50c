import { Spinner } from '#/ui/kit/screens/Spinner'
import './TabLoading.css'

/** Shows while a tab's code loads. */
export const TabLoading = () => (
  <div className="tab-loading grid h-full place-items-center text-ink-muted">
    <Spinner size={22} />
  </div>
)
