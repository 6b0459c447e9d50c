import { X } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { useMePerson } from '#/account/ownIdentity'
import { useT } from '#/core/i18n/hooks'
import { langAndDir } from '#/core/text/langAndDir'
import { useThread } from '#/messages/store/messagesStore'
import { PersonAvatar } from '#/ui/identity/PersonAvatar'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { useNavigate } from '#/ui/navigation/useNavigate'
import { PlayFace } from './VoiceBubble'
import { stopVoice, subscribeVoiceProgress, toggleVoice } from './voicePlayer'
import { useVoicePlayerStore } from './voicePlayerStore'
import './voice.css'

/** A small player for the current voice note, shown while the user is in the tabs. */
export function VoiceMiniPlayer({ active }: { active: boolean }) {
  const t = useT()
  const navigate = useNavigate()
  const me = useMePerson()
  const { id, threadId, playing, waiting } = useVoicePlayerStore()
  const thread = useThread(threadId ?? 0)
  const bar = useRef<HTMLSpanElement>(null)
  const message = thread?.messages.find((message) => message.id === id)
  const isShown = active && !!message?.voice

  useEffect(() => {
    if (id && isShown)
      return subscribeVoiceProgress(id, (share) => {
        if (bar.current) bar.current.style.transform = `scaleX(${share})`
      })
  }, [id, isShown])

  if (!isShown || !thread || !message?.voice) return null
  const { src, duration } = message.voice
  const speaker = message.mine ? me : thread.person
  return (
    <section aria-label={t('chat.voice.label')} className="voice-mini">
      <div className="glass pointer-events-auto mx-auto flex max-w-md items-center gap-2.5 rounded-[22px] p-1.5">
        <PlainButton
          aria-label={t(playing ? 'chat.voice.pause' : 'chat.voice.play')}
          className="voice-play"
          onClick={() => toggleVoice({ id: message.id, threadId: thread.id, src, duration })}
        >
          <PlayFace waiting={waiting} playing={playing} />
        </PlainButton>
        <PlainButton
          className="flex min-w-0 flex-1 items-center gap-2.5 text-start"
          onClick={() => navigate(`/messages/${thread.id}`, { state: { at: message.id } })}
        >
          <PersonAvatar person={speaker} size="sm" />
          <span className="min-w-0 flex-1">
            <b {...langAndDir(speaker.name)} className="small block w-fit max-w-full truncate">
              {speaker.name}
            </b>
            <span className="mt-1.5 block h-[3px] overflow-hidden rounded-full bg-line-strong">
              <span ref={bar} className="block h-full origin-left rounded-full bg-brand rtl:origin-right" />
            </span>
          </span>
        </PlainButton>
        <PlainButton
          aria-label={t('common.close')}
          className="grid size-10.5 shrink-0 place-items-center rounded-full text-ink-muted transition active:scale-90"
          onClick={stopVoice}
        >
          <X size={18} />
        </PlainButton>
      </div>
    </section>
  )
}
