import { ArrowUpRight, ChevronRight } from 'lucide-react'
import { useRef, useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useDir, useLocale, usePick, useT } from '#/core/i18n/hooks'
import type { BuiltKey, TextKey } from '#/core/i18n/translate'
import { formatHourMinute } from '#/core/text/dates'
import type { ChatMessage, NoticeCard as Notice } from '#/messages/records'
import { Avatar } from '#/ui/identity/Avatar'
import { Photo } from '#/ui/identity/Photo'
import { Button } from '#/ui/kit/buttons/Button'
import { cn } from '#/ui/kit/cn'
import { Lottie } from '#/ui/kit/pictures/Lottie'
import { useLottieFile } from '#/ui/kit/pictures/lottieFiles'
import { useCameNear } from '#/ui/kit/scrolling/useCameNear'
import { useImpression } from '#/ui/kit/scrolling/useImpression'
import { LinkifiedText } from '#/ui/kit/text/LinkifiedText'
import { RichBody } from '#/ui/kit/text/RichBody'
import { TONES } from '#/ui/kit/tones'
import { ChannelReactions } from './ChannelReactions'
import { NO_PICTURE } from './noPicture'
import { NOTICE_LOTTIE_COLORS, noticeTone } from './noticeLook'
import { queueMessageSeen } from './seenMessages'
import { useThreadTools } from './threadTools'

/** Something that the app itself says: a notice in a conversation, or a post in its channel. */
export function NoticeCard({ message, card, channel }: { message: ChatMessage; card: Notice; channel: boolean }) {
  const t = useT()
  const pick = usePick()
  const locale = useLocale()
  const dir = useDir()
  const { id, social, openPiece, followNotice } = useThreadTools()
  const box = useRef<HTMLElement>(null)
  const isNear = useCameNear(box)
  useImpression(box, channel && Number(message.id) > 0 ? message.id : null, () => queueMessageSeen(id, Number(message.id)))
  const translateText = (text: Notice['body']) =>
    typeof text === 'string' ? (t(text as TextKey | BuiltKey, card.vars) ?? '') : text ? pick(text) : ''
  const { from, media, buttons = [] } = card
  const [title, body] = [translateText(card.title), translateText(card.body)]
  return (
    <div data-mid={message.id} dir={dir} className="px-3 py-2">
      <article
        ref={box}
        className={cn(
          TONES[noticeTone(card.tone)],
          'mx-auto overflow-hidden rounded-card bg-surface shadow-elev-1 inset-ring inset-ring-line',
          channel ? 'max-w-105' : 'max-w-85 bg-linear-to-b from-tone-soft to-30% to-surface',
        )}
      >
        {media && <NoticeMedia media={media} ready={isNear} bleed={channel} />}
        <div className="px-4 pt-3.5 pb-4">
          {from && !channel && (
            <p className="small mb-1.5 flex items-center gap-2 font-bold text-tone">
              <Avatar src={from.photo} size="xs" />
              {pick(from.name)}
            </p>
          )}
          {title && <h3 className={channel ? 'h2' : 'h3'}>{title}</h3>}
          {body && (
            <RichBody
              text={body}
              className="small mt-1 text-ink-muted leading-[1.8]"
              inline={(text) => <LinkifiedText text={text} onOpen={openPiece} service tags={social ? undefined : []} />}
            />
          )}
          {!channel && buttons.length > 0 && (
            <div className="mt-3 flex gap-2">
              {buttons.slice(0, 2).map(({ label, action }, k) => (
                <Button
                  key={translateText(label)}
                  variant={k ? 'tonal' : 'primary'}
                  tone={noticeTone(card.tone)}
                  size="sm"
                  trailing={action.open ? <ArrowUpRight size={15} className="mirror" /> : <ChevronRight size={15} className="mirror" />}
                  onClick={() => {
                    haptic('medium')
                    followNotice(action)
                  }}
                >
                  {translateText(label)}
                </Button>
              ))}
            </div>
          )}
          {channel && <ChannelReactions message={message} />}
        </div>
      </article>
      {channel && <time className="tiny mx-auto block max-w-105 px-2 pt-1 text-ink-faint">{formatHourMinute(message.at, locale)}</time>}
    </div>
  )
}

interface NoticeMediaProps {
  media: NonNullable<Notice['media']>
  /** The card has been visible, so its media may load. */
  ready: boolean
  /** From edge to edge. */
  bleed: boolean
}

function NoticeMedia({ media: { kind, url, w, h }, ready, bleed }: NoticeMediaProps) {
  const moves = kind === 'lottie'
  const data = useLottieFile(moves && ready ? url : null)
  const [beat, setBeat] = useState(0)
  return (
    <div
      className={cn('overflow-hidden bg-surface-2', !bleed && 'mx-3 mt-3 rounded-field')}
      style={{ aspectRatio: w && h ? `${w} / ${h}` : '16 / 9' }}
      onPointerUp={() => {
        if (!data) return
        haptic('light')
        setBeat(beat + 1)
      }}
    >
      {!moves && ready && <Photo src={url} art={NO_PICTURE} />}
      {data && <Lottie data={data} loop={false} beat={beat} colors={NOTICE_LOTTIE_COLORS} className="size-full" />}
    </div>
  )
}
