import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useMyName } from '#/account/ownIdentity'
import { useFlavor } from '#/core/access/flavor'
import { haptic } from '#/core/device/haptics'
import { isNative } from '#/core/device/nativeShell'
import { canShareImage, saveImage, shareImage, shareLink } from '#/core/device/share'
import { useLocale, useNum, useT } from '#/core/i18n/hooks'
import { tierOf } from '#/core/rules/levelTiers'
import { useSessionStore } from '#/core/session/sessionStore'
import { referralLink } from '#/rewards/invites/inviteLinks'
import { useInviteStore } from '#/rewards/invites/inviteStore'
import { stashLevelShareImage } from '#/rewards/level/levelShareImage'
import { Button } from '#/ui/kit/buttons/Button'
import { Segmented } from '#/ui/kit/buttons/Segmented'
import { ShareTile } from '#/ui/kit/buttons/ShareTile'
import { cn } from '#/ui/kit/cn'
import { pushAlert } from '#/ui/kit/notices/alertStore'
import { LevelBadge } from '#/ui/kit/pictures/LevelBadge'
import { Spinner } from '#/ui/kit/screens/Spinner'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { guardNavigation } from '#/ui/navigation/guardNavigation'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { type CardShape, cardFile, drawLevelCard, type LevelCard } from './levelCard'

type Target = 'instagram' | 'telegram'
type Operation = 'post' | 'save' | 'more' | Target

interface LevelShareSheetProps {
  open: boolean
  onClose: () => void
  level: number
  tierName: string
  /** Called when the user leaves to write a post about it. */
  onLeave: () => void
}

/** The level as a picture, and the ways to share it. */
export function LevelShareSheet({ open, onClose, level, tierName, onLeave }: LevelShareSheetProps) {
  const t = useT()
  const { social } = useFlavor()
  const num = useNum()
  const locale = useLocale()
  const navigate = useNavigate()
  const name = useMyName()
  const code = useInviteStore((invites) => invites.code)
  const username = useSessionStore((session) => session.username)
  const link = code && referralLink(code, username)
  const [shape, setShape] = useState<CardShape>('post')
  const [busy, setBusy] = useState<Operation | null>(null)
  const [withApps, setWithApps] = useState(false)
  const [ready, setReady] = useState(false)
  const badge = useRef<HTMLSpanElement>(null)
  const preview = useRef<HTMLCanvasElement>(null)
  const headline = t('level.card.head', { n: num(level) })

  useEffect(() => {
    if (!open) return
    setShape('post')
    void canShareImage().then(setWithApps)
  }, [open])

  const cardOf = (shape: CardShape): LevelCard => ({
    shape,
    level,
    tier: tierOf(level),
    badge: badge.current!.querySelector('svg')!,
    headline,
    tierLine: t('level.card.tier', { name: tierName }),
    brand: t('level.card.brand'),
    name,
    invite: code ? { label: t('level.card.invite'), link: referralLink(code, null).replace('https://', '') } : null,
    isRtl: locale === 'fa',
  })

  async function drawFile(wanted: CardShape): Promise<File | null> {
    if (wanted === shape && ready) return cardFile(preview.current!, level)
    const canvas = document.createElement('canvas')
    await drawLevelCard(canvas, cardOf(wanted))
    return cardFile(canvas, level)
  }
  const makeFile = (wanted: CardShape) => drawFile(wanted).catch(() => null)

  const showAlert = (title: string, ms: number) => pushAlert({ id: 'level-share', title, ms })
  function showFailure(): void {
    haptic('warning')
    showAlert(t('level.share.failed'), 2200)
  }

  async function runOperation(operation: Operation, work: () => Promise<void>): Promise<void> {
    if (busy) return
    setBusy(operation)
    await work().finally(() => setBusy(null))
  }

  const postCard = () =>
    runOperation('post', async () => {
      const isStillHere = guardNavigation()
      const file = await makeFile('post')
      if (!file) return showFailure()
      if (!isStillHere()) return
      haptic('success')
      stashLevelShareImage({ files: [file], caption: headline })
      onClose()
      onLeave()
      navigate('/post/new')
    })

  const saveCard = () =>
    runOperation('save', async () => {
      const file = await makeFile(shape)
      if (!file || !(await saveImage(file, file.name))) return showFailure()
      haptic('success')
      showAlert(t('level.share.saved'), 2200)
    })

  const shareCard = (target?: Target) =>
    runOperation(target ?? 'more', async () => {
      const file = await makeFile(shape)
      const text = t('level.share.text', { n: num(level) })
      const { result, targeted } = file
        ? await shareImage({ blob: file, name: file.name, text: link ? `${text} ${link}` : text, target })
        : { result: 'failed' as const, targeted: false }
      if (result === 'shared') {
        haptic('success')
        if (target && !targeted) showAlert(t('level.share.notInstalled', { app: t(`level.share.to.${target}`) }), 2800)
      } else if (result === 'unsupported' && link) {
        const outcome = await shareLink({ text, url: link })
        if (outcome === 'copied') showAlert(t('level.share.linkOnly'), 2600)
        if (outcome === 'failed') showFailure()
      } else if (result !== 'cancelled') showFailure()
    })

  const tileProps = (way: Exclude<Operation, 'post'>) => ({ way, busy: busy === way, disabled: busy !== null })

  return (
    <Sheet
      tall
      open={open}
      onClose={onClose}
      title={t('level.share.title', { n: num(level) })}
      footer={
        <div className="flex flex-col gap-4">
          <div className="flex justify-center gap-5">
            {withApps && <ShareTile {...tileProps('instagram')} onClick={() => shareCard('instagram')} />}
            {withApps && <ShareTile {...tileProps('telegram')} onClick={() => shareCard('telegram')} />}
            {(withApps || !isNative) && <ShareTile {...tileProps('save')} onClick={saveCard} />}
            <ShareTile {...tileProps('more')} onClick={() => shareCard()} />
          </div>
          {social && (
            <Button block size="lg" variant="primary" loading={busy === 'post'} disabled={busy !== null} onClick={postCard}>
              {t('level.share.inApp')}
            </Button>
          )}
        </div>
      }
    >
      <div className="flex flex-col items-center gap-4">
        <span ref={badge} aria-hidden="true" className="invisible fixed">
          <LevelBadge level={level} size={256} showNumber={false} />
        </span>
        <Segmented
          label={t('level.share.title', { n: num(level) })}
          value={shape}
          onChange={setShape}
          options={[
            { value: 'post', label: t('level.share.post') },
            { value: 'story', label: t('level.share.story') },
          ]}
        />
        <Preview
          key={[shape, level, tierName, name, link, locale].join()}
          shape={shape}
          label={headline}
          canvas={preview}
          isReady={ready}
          onReady={setReady}
          draw={(canvas) => drawLevelCard(canvas, cardOf(shape))}
        />
      </div>
    </Sheet>
  )
}

interface PreviewProps {
  shape: CardShape
  label: string
  canvas: RefObject<HTMLCanvasElement | null>
  isReady: boolean
  onReady: (ready: boolean) => void
  draw: (canvas: HTMLCanvasElement) => Promise<void>
}

/** Renders the card once. A different card needs a new instance. */
function Preview({ shape, label, canvas, isReady, onReady, draw }: PreviewProps) {
  const drawPreview = useEffectEvent(async (isCurrent: () => boolean) => {
    onReady(false)
    const drawing = canvas.current!
    await draw(drawing).catch(() => {
      // A canvas without a width yields no file, so the user can't share an empty card.
      drawing.width = 0
    })
    if (isCurrent()) onReady(true)
  })
  useEffect(() => {
    let current = true
    const { current: drawing } = canvas
    const redraw = () => void drawPreview(() => current)
    redraw()
    // The phone may have taken the picture away in the background.
    drawing!.addEventListener('contextrestored', redraw)
    return () => {
      current = false
      drawing!.removeEventListener('contextrestored', redraw)
    }
  }, [canvas])
  return (
    <div
      className={cn(
        'relative grid place-items-center overflow-hidden rounded-card shadow-elev-2',
        // The preview fits completely above the buttons.
        'h-[min(100dvh-344px,440px)] min-h-44',
        shape === 'post' && 'max-h-93.75',
      )}
      style={{ aspectRatio: shape === 'post' ? '4 / 5' : '9 / 16' }}
    >
      <canvas
        ref={canvas}
        role="img"
        aria-label={label}
        className={cn('absolute inset-0 size-full transition-opacity duration-200', !isReady && 'opacity-0')}
      />
      {!isReady && <Spinner />}
    </div>
  )
}
