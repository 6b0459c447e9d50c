import { PercentRing } from '#/ui/kit/screens/PercentRing'
import { useDownloadStore } from './downloadStore'
import { UpdateArt } from './UpdateArt'

/** The icon of a native update, in a ring that shows the download's progress. */
export function UpdateProgressIcon() {
  const progress = useDownloadStore((download) => download.progress)
  const state = progress?.state
  if (state !== 'downloading' && state !== 'paused' && state !== 'ready') return <UpdateArt kind="shell" />
  return (
    <PercentRing size={108} pct={state === 'ready' ? 100 : (progress?.pct ?? -1)}>
      <UpdateArt kind="shell" size={84} />
    </PercentRing>
  )
}
