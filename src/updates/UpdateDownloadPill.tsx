import { useEffect } from 'react'
import { haptic } from '#/core/device/haptics'
import { onUpdateProgress } from '#/core/device/updater'
import { usePercent, useT } from '#/core/i18n/hooks'
import { AnimatePresence } from '#/ui/kit/animation/AnimatePresence'
import { motion } from '#/ui/kit/animation/motion'
import { EASE_KV } from '#/ui/kit/animation/transitions'
import { PercentRing } from '#/ui/kit/screens/PercentRing'
import { useDownloadStore } from './downloadStore'

const AWAY = { opacity: 0, y: 10, scale: 0.9 }

/** Shows a download in the background. Also copies the shell's progress events into the store. */
export function UpdateDownloadPill() {
  const t = useT()
  const percent = usePercent()
  const { progress, minimised, minimise } = useDownloadStore()
  useEffect(() => onUpdateProgress(useDownloadStore.getState().set), [])

  const state = progress?.state ?? 'idle'
  const isOver = state === 'ready' || state === 'failed' || state === 'bad-signature'
  const pct = progress?.pct ?? -1
  const getLabel = () => {
    if (state === 'ready') return t('update.dl.ready')
    if (isOver) return t('update.dl.failed')
    return state === 'paused' ? t('update.dl.paused') : t('update.dl.downloading')
  }

  return (
    <AnimatePresence>
      {minimised && state !== 'idle' && (
        <motion.button
          type="button"
          initial={AWAY}
          animate={{ opacity: 1, y: 0, scale: 1 }}
          exit={AWAY}
          transition={{ duration: 0.22, ease: EASE_KV }}
          className="glass small pointer-events-auto mx-auto flex min-h-11 w-fit max-w-full items-center gap-2.5 rounded-full ps-3 pe-4 font-medium"
          onClick={() => {
            haptic('select')
            minimise(false)
          }}
        >
          <PercentRing size={22} width={2.5} pct={isOver ? 100 : pct} />
          <span className="truncate">{getLabel()}</span>
          {!isOver && pct >= 0 && (
            <bdi dir="ltr" className="text-ink-muted">
              {percent(pct)}
            </bdi>
          )}
        </motion.button>
      )}
    </AnimatePresence>
  )
}
