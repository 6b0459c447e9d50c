import { Mic, MicOff, Settings } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { openAppSettings } from '#/core/device/appSettings'
import { haptic } from '#/core/device/haptics'
import { isNative } from '#/core/device/nativeShell'
import { checkPermission, type PermissionAnswer, requestPermission } from '#/core/device/permissions'
import { useT } from '#/core/i18n/hooks'
import type { TextKey } from '#/core/i18n/translate'
import { onForeground } from '#/lib/foreground'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import './voice.css'

type Face = 'ask' | 'ready' | 'blocked' | 'busy'
const faceOf = (state: PermissionAnswer): Face =>
  state === 'granted' ? 'ready' : state === 'blocked' ? 'blocked' : state === 'unavailable' ? 'busy' : 'ask'

const TEXTS: Record<Face, [title: TextKey, body: TextKey]> = {
  ask: ['mic.ask.title', 'mic.ask.body'],
  ready: ['mic.ready.title', 'mic.ready.body'],
  blocked: ['mic.blocked.title', isNative ? 'mic.blocked.body' : 'mic.blocked.web'],
  busy: ['mic.busy.title', 'mic.busy.body'],
}

interface MicPermissionSheetProps {
  open: boolean
  /** The permission's state, as far as the caller knows it. */
  state: PermissionAnswer
  /** An additional line, hidden if the microphone is blocked or in use. */
  how?: string
  onClose: () => void
  /** Called when the microphone may be used. */
  onReady: () => void
}

/** Explains why the app needs the microphone and leads to the permission, if necessary through the phone's settings. */
export function MicPermissionSheet({ open, state, how, onClose, onReady }: MicPermissionSheetProps) {
  const t = useT()
  const [shown, setShown] = useState(state)
  const [asking, setAsking] = useState(false)
  const face = faceOf(shown)
  const [title, body] = TEXTS[face]

  const checkMicrophone = useEffectEvent(async (isReturn: boolean) => {
    const found = await checkPermission('microphone')
    if (found === 'unknown') return
    if (isReturn && found === 'granted' && face !== 'ready') haptic('success')
    setShown(found)
  })
  useEffect(() => {
    if (!open) return
    setShown(state)
    void checkMicrophone(false)
    return onForeground(() => checkMicrophone(true))
  }, [open, state])

  async function requestMicrophone(): Promise<void> {
    setAsking(true)
    const answer = await requestPermission('microphone')
    setAsking(false)
    if (answer === 'granted') haptic('success')
    setShown(answer)
  }

  const off = face === 'blocked' || face === 'busy'
  const action = {
    ask: (
      <Button variant="primary" size="lg" block icon={<Mic size={20} />} loading={asking} onClick={requestMicrophone}>
        {t('cset.perm.allow')}
      </Button>
    ),
    ready: (
      <Button variant="primary" size="lg" block icon={<Mic size={20} />} onClick={onReady}>
        {t('mic.start')}
      </Button>
    ),
    blocked: isNative && (
      <Button variant="primary" size="lg" block icon={<Settings size={20} />} onClick={openAppSettings}>
        {t('common.settings')}
      </Button>
    ),
    busy: null,
  }[face]
  return (
    <Sheet
      open={open}
      onClose={onClose}
      title={t(title)}
      header={null}
      footer={
        <div className="grid gap-2">
          {action}
          <Button variant="ghost" block onClick={onClose}>
            {t(face === 'ready' || face === 'busy' ? 'common.close' : 'mic.later')}
          </Button>
        </div>
      }
    >
      <div className="flex flex-col items-center pt-6 pb-2 text-center">
        <span aria-hidden="true" className={cn('mic-disc', off && 'is-off')}>
          {off ? <MicOff size={34} /> : <Mic size={34} />}
        </span>
        <h2 className="h1 mt-7 text-balance">{t(title)}</h2>
        <p className="mt-2 max-w-80 text-pretty text-ink-muted">{t(body)}</p>
        {how && !off && <p className="small mt-2 text-ink-muted">{how}</p>}
        {face === 'ask' && <p className="small mt-3 text-ink-faint">{t('mic.ask.promise')}</p>}
      </div>
    </Sheet>
  )
}
