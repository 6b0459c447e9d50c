import { CameraOff, Settings } from 'lucide-react'
import { type Ref, useEffect, useEffectEvent, useImperativeHandle, useRef, useState } from 'react'
import { openAppSettings } from '#/core/device/appSettings'
import { openCamera, wasCameraDenied } from '#/core/device/camera'
import { haptic } from '#/core/device/haptics'
import { isNative } from '#/core/device/nativeShell'
import { mediaErrorToPermission, requestPermission } from '#/core/device/permissions'
import { useT } from '#/core/i18n/hooks'
import { onVisibilityChange } from '#/lib/foreground'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { Spinner } from '#/ui/kit/screens/Spinner'

const MAX_WIDTH = 1080
const QUALITY = 0.86

/** `denied`: the app can ask again. `blocked`: only the system settings can change it. */
export type CameraPhase = 'starting' | 'live' | 'denied' | 'blocked' | 'unavailable'

export interface CameraHandle {
  /** Returns a JPEG as a `data:` URL; null if there is no picture. */
  shoot: () => string | null
  flip: () => void
}

interface CameraViewProps {
  ref: Ref<CameraHandle>
  onPhase: (phase: CameraPhase) => void
  /** Something covers the camera, so it needn't explain its state. */
  covered: boolean
}

export function CameraView({ ref, onPhase, covered }: CameraViewProps) {
  const video = useRef<HTMLVideoElement>(null)
  const [phase, setPhase] = useState<CameraPhase>('starting')
  const [facing, setFacing] = useState<'environment' | 'user'>('environment')
  /** Changing it restarts the camera and ends the previous start. */
  const [round, setRound] = useState(0)
  /** The user has tapped to open the camera, so the next start may request the permission again. */
  const wanted = useRef(false)
  const [shots, setShots] = useState(0)
  const mirrored = facing === 'user' && '-scale-x-100'

  const changePhase = useEffectEvent((next: CameraPhase) => {
    setPhase(next)
    onPhase(next)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: `round` restarts the camera
  useEffect(() => {
    const element = video.current!
    let stream: MediaStream | null = null
    let isStopped = false
    const stopStream = (given: MediaStream | null) => {
      for (const track of given?.getTracks() ?? []) track.stop()
    }
    async function startCamera(): Promise<void> {
      const refusal = wanted.current ? null : await wasCameraDenied()
      wanted.current = false
      if (isStopped) return
      if (refusal) return changePhase(refusal)
      changePhase('starting')
      if (!navigator.mediaDevices?.getUserMedia) return changePhase('unavailable')
      try {
        const given = await openCamera({ facingMode: { ideal: facing }, width: { ideal: 1920 } })
        if (isStopped) return stopStream(given)
        stream = given
        element.srcObject = given
        element.play().catch(() => {})
        changePhase('live')
      } catch (error) {
        if (isStopped) return
        const answer = mediaErrorToPermission(error, 'camera')
        changePhase(answer === 'blocked' || answer === 'unavailable' ? answer : 'denied')
      }
    }
    if (!document.hidden) void startCamera()
    return () => {
      isStopped = true
      stopStream(stream)
      element.srcObject = null
    }
  }, [facing, round])

  // A hidden page ends the camera. When it is visible again, the next round starts it.
  useEffect(() => onVisibilityChange(() => setRound((last) => last + 1)), [])

  useImperativeHandle(ref, () => ({
    flip: () => {
      haptic('select')
      setFacing(facing === 'user' ? 'environment' : 'user')
    },
    shoot: () => {
      const { videoWidth, videoHeight } = video.current!
      const canvas = document.createElement('canvas')
      const pen = canvas.getContext('2d')
      if (phase !== 'live' || !videoWidth || !pen) return null
      const scale = Math.min(1, MAX_WIDTH / videoWidth)
      canvas.width = Math.round(videoWidth * scale)
      canvas.height = Math.round(videoHeight * scale)
      // Mirrors the photo like the preview that the user saw.
      if (facing === 'user') pen.setTransform(-1, 0, 0, 1, canvas.width, 0)
      pen.drawImage(video.current!, 0, 0, canvas.width, canvas.height)
      haptic('medium')
      setShots(shots + 1)
      return canvas.toDataURL('image/jpeg', QUALITY)
    },
  }))

  return (
    <div className="absolute inset-0 overflow-hidden bg-cosmic">
      <video
        ref={video}
        muted
        playsInline
        className={cn('size-full object-cover transition-opacity duration-300', phase !== 'live' && 'opacity-0', mirrored)}
      />
      {shots > 0 && (
        <span key={shots} className="pointer-events-none absolute inset-0 animate-[compose-flash_160ms_ease-out_both] bg-white" />
      )}
      {phase === 'starting' && !covered && (
        <span className="absolute inset-x-0 top-1/3 grid justify-items-center text-white">
          <Spinner size={28} />
        </span>
      )}
      {phase !== 'starting' && phase !== 'live' && !covered && (
        <CameraOffPanel
          phase={phase}
          onAsked={(refused) => {
            wanted.current = !refused
            setRound((last) => last + 1)
          }}
        />
      )}
      <span className="absolute inset-x-0 top-0 h-28 bg-linear-to-b from-black/55 to-transparent" />
      <span className="absolute inset-x-0 bottom-0 h-56 bg-linear-to-t from-black/55 to-transparent" />
    </div>
  )
}

const WORDS = {
  denied: ['compose.cam.off', 'compose.cam.off.body'],
  blocked: ['compose.cam.off', 'compose.cam.blocked.body'],
  unavailable: ['compose.cam.none', 'compose.cam.none.body'],
} as const

function CameraOffPanel({ phase, onAsked }: { phase: keyof typeof WORDS; onAsked: (refused: boolean) => void }) {
  const t = useT()
  const [title, body] = WORDS[phase]
  return (
    <div className="absolute inset-x-8 top-[22%] flex flex-col items-center gap-2 text-center text-white">
      <span className="over-photo mb-2 grid size-18 place-items-center rounded-full">
        <CameraOff size={30} />
      </span>
      <h2 className="h1">{t(title)}</h2>
      <p className="max-w-72 text-balance text-white/80">{t(body)}</p>
      {phase === 'denied' && (
        <Button
          variant="primary"
          className="mt-4"
          onClick={async () => {
            const answer = await requestPermission('camera')
            onAsked(answer === 'prompt' || answer === 'denied' || answer === 'blocked')
          }}
        >
          {t('compose.cam.allow')}
        </Button>
      )}
      {phase === 'blocked' && isNative && (
        <Button variant="primary" className="mt-4" icon={<Settings size={18} />} onClick={() => void openAppSettings()}>
          {t('compose.cam.settings')}
        </Button>
      )}
    </div>
  )
}
