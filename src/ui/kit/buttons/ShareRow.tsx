import { useState } from 'react'
import { copyText } from '#/core/device/clipboard'
import { haptic } from '#/core/device/haptics'
import { openExternally } from '#/core/device/openExternal'
import { shareLink } from '#/core/device/share'
import { shareByApp } from '#/core/device/shareByApp'
import { useT } from '#/core/i18n/hooks'
import { cn } from '../cn'
import { Scroller } from '../scrolling/Scroller'
import { useBriefly } from '../useBriefly'
import { ShareTile, type ShareWay } from './ShareTile'

/** These apps don't accept shared text, so it is copied and their web page is opened. */
const PAGES: Partial<Record<ShareWay, string>> = { rubika: 'https://web.rubika.ir/', instagram: 'https://www.instagram.com/' }

/** Also true if the time zone is unknown. */
function isTehranTimeZone(): boolean {
  try {
    return Intl.DateTimeFormat().resolvedOptions().timeZone === 'Asia/Tehran'
  } catch {
    return true
  }
}

interface ShareRowProps {
  /** The title for the phone's own share sheet. */
  title: string
  text: string
  /** While it is empty, the buttons are disabled. */
  link: string
  /** Replaces the default list of apps. */
  ways?: readonly ShareWay[]
  /** Called when the text was shared or copied. */
  onShared?: () => void
  /** Called if copying failed. */
  onRefused?: () => void
  className?: string
}

/** Buttons for sharing a text with its link through other apps. */
export function ShareRow({ title, text, link, ways, onShared, onRefused, className }: ShareRowProps) {
  const t = useT()
  const [defaultWays] = useState<readonly ShareWay[]>(() => [
    'telegram',
    isTehranTimeZone() ? 'rubika' : 'whatsapp',
    'instagram',
    'sms',
    'more',
  ])
  const [copied, sayCopied] = useBriefly<ShareWay>(2600)

  async function copyFor(way: ShareWay): Promise<boolean> {
    const done = await copyText(way === 'copy' ? link : `${text} ${link}`)
    haptic(done ? 'success' : 'warning')
    if (done) sayCopied(way)
    else onRefused?.()
    return done
  }

  /** Resolves to whether the text was shared or copied. */
  async function share(way: ShareWay): Promise<boolean> {
    const page = PAGES[way]
    if (way === 'more') {
      const outcome = await shareLink({ title, text, url: link })
      if (outcome === 'copied') sayCopied(way)
      return outcome === 'shared' || outcome === 'copied'
    }
    if (way === 'telegram' || way === 'whatsapp' || way === 'sms') return (await shareByApp(way, text, link)) || copyFor(way)
    if (!(await copyFor(way))) return false
    if (page) await openExternally(page)
    return true
  }

  const hint = copied === 'instagram' ? t('invite.ch.instagram.hint') : copied && copied !== 'copy' && t('invite.ch.copied.hint')
  return (
    <div className={className}>
      <Scroller className="flex justify-between gap-2">
        {(ways ?? defaultWays).map((way) => (
          <ShareTile
            key={way}
            way={way}
            done={copied === way}
            disabled={!link}
            onClick={async () => {
              if (await share(way)) onShared?.()
            }}
          />
        ))}
      </Scroller>
      <p role="status" className={cn('tiny pt-1.5 text-center text-ink-muted transition-opacity', !hint && 'opacity-0')}>
        {hint || '\u00a0'}
      </p>
    </div>
  )
}
