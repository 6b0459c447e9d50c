import { Lock, RotateCcw, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { submitVerification } from '#/account/verification'
import { haptic } from '#/core/device/haptics'
import { useNum, useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { ApiError } from '#/core/net/request/apiErrors'
import { FAILURE_TEXTS, failureOf } from '#/core/net/request/failure'
import { Button } from '#/ui/kit/buttons/Button'
import { IconButton } from '#/ui/kit/buttons/IconButton'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { keepBottomClear } from '#/ui/kit/notices/alertStore'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { useOverlay } from '#/ui/kit/sheets/useOverlay'
import { useOverlayActivity } from '#/ui/navigation/interruptions/whenFree'
import { VERIFY_POSES } from './setupSteps'
import { useSelfieCamera } from './useSelfieCamera'

function getErrorText(error: unknown): TextKey {
  if (error instanceof ApiError && error.code === 'no_photo') return 'setup.verify.needsPhoto'
  const why = failureOf(error)
  return why === 'offline' ? 'setup.verify.sendFailed' : FAILURE_TEXTS[why]
}

/** Takes one picture per pose and sends them. Closing it discards them. */
export function SelfieCamera({ onClose }: { onClose: () => void }) {
  const t = useT()
  const num = useNum()
  const layer = useRef<HTMLDivElement>(null)
  const preview = useRef<HTMLVideoElement>(null)
  const { ready, error, takePicture, stop } = useSelfieCamera(preview)
  const [shots, setShots] = useState<string[]>([])
  const [sending, setSending] = useState(false)
  const [failure, setFailure] = useState<TextKey | null>(null)
  useOverlay(layer, onClose)
  useEffect(keepBottomClear, [])
  useOverlayActivity('make')
  const closing = useRef<AbortController | null>(null)
  useEffect(() => {
    const end = new AbortController()
    closing.current = end
    return () => end.abort()
  }, [])
  const of = VERIFY_POSES.length
  const pose = VERIFY_POSES[shots.length]

  async function sendSelfies() {
    setSending(true)
    setFailure(null)
    const { signal } = closing.current!
    try {
      await submitVerification(shots, signal)
    } catch (error) {
      setSending(false)
      setFailure(getErrorText(error))
      return
    }
    if (signal.aborted) return
    stop()
    haptic('success')
    onClose()
  }

  return (
    <div
      ref={layer}
      data-layer
      role="dialog"
      aria-modal="true"
      tabIndex={-1}
      aria-label={t('setup.verify.title')}
      data-theme="dark"
      className="fixed inset-0 z-50 flex flex-col bg-black text-white outline-none"
    >
      <header className="flex items-center justify-between px-3 pt-[calc(8px+var(--kv-safe-top))] pb-2">
        <IconButton label={t('common.close')} className="size-11 rounded-full text-white" onClick={onClose}>
          <X size={22} />
        </IconButton>
        <span className="small px-3 font-bold tabular-nums">
          {t('setup.verify.step', { n: num(Math.min(shots.length + 1, of)), of: num(of) })}
        </span>
      </header>

      <div className="relative min-h-0 flex-1 overflow-hidden rounded-sheet">
        <video ref={preview} muted playsInline className={cn('size-full -scale-x-100 object-cover', !ready && 'opacity-0')} />
        {ready && <Guide />}
        {ready && pose && (
          <p className="h1 absolute inset-x-4 bottom-5 text-center" aria-live="polite">
            {t(pose.label)}
          </p>
        )}
        {!ready && (
          <div className="absolute inset-0 grid place-items-center px-10 text-center">
            {error ? (
              <p role="alert" className="body">
                {t(error)}
              </p>
            ) : (
              <Spinner size={28} />
            )}
          </div>
        )}
      </div>

      <footer data-fresh={shots.length} className="flex flex-col items-center gap-4 px-5 pt-4 pb-[calc(12px+var(--kv-safe-bottom))]">
        <div aria-hidden="true" className="flex gap-2.5">
          {VERIFY_POSES.map(({ label }, k) => (
            <span
              key={label}
              className={cn(
                'size-2 rounded-full transition duration-200',
                k < shots.length ? 'bg-success' : 'bg-white/35',
                k === shots.length && 'scale-150',
              )}
            />
          ))}
        </div>
        {pose ? (
          <PlainButton
            aria-label={t('setup.verify.shoot')}
            disabled={!ready}
            className="size-18 rounded-full border-4 border-white/50 bg-white bg-clip-content p-1 transition duration-150 active:scale-90 disabled:opacity-35"
            feel="medium"
            onClick={() => setShots([...shots, takePicture()])}
          />
        ) : (
          <>
            <div className="flex gap-2.5">
              {shots.map((shot, k) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: their order never changes
                <img key={k} src={shot} alt="" className="size-16 -scale-x-100 rounded-field object-cover" />
              ))}
            </div>
            {failure && (
              <p role="alert" className="small text-center text-danger">
                {t(failure)}
              </p>
            )}
            <Button variant="primary" size="lg" block loading={sending} onClick={sendSelfies}>
              {t('setup.verify.send')}
            </Button>
            <Button
              variant="ghost"
              size="sm"
              icon={<RotateCcw size={15} />}
              disabled={sending}
              onClick={() => {
                setShots([])
                setFailure(null)
              }}
            >
              {t('setup.verify.again')}
            </Button>
          </>
        )}
        <p className="tiny flex items-center gap-1.5 text-white/60">
          <Lock size={12} aria-hidden="true" />
          {t('setup.verify.private')}
        </p>
      </footer>
    </div>
  )
}

/** An oval that shows where the face belongs, as large as the picture allows, with the rest darkened. */
const Guide = () => (
  <span
    aria-hidden="true"
    className="absolute inset-x-0 top-[5%] mx-auto aspect-[3/4] h-[min(74%,104vw)] rounded-[50%] border-2 border-white/75 shadow-[0_0_0_100vmax_rgb(0_0_0/0.55)]"
  />
)
