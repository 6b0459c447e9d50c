import { Mic } from 'lucide-react'
import type { CSSProperties } from 'react'
import type { PeerActivity } from '#/messages/store/state'
import { RECORDING_BARS } from '#/messages/voice/voiceTimeText'
import { cn } from '#/ui/kit/cn'

/** Heights and rhythms that look like a voice. They are the same on every phone. */
const BARS = Array.from({ length: RECORDING_BARS }, (_, k) => {
  const noise = Math.sin((k + 1) * 12.9898) * 43_758.5453
  const part = noise - Math.floor(noise)
  const bell = 0.5 + 0.5 * Math.sin((Math.PI * (k + 0.5)) / RECORDING_BARS)
  const style = {
    '--tall': Math.min(1, 0.3 + 0.7 * bell * (0.55 + 0.45 * part)).toFixed(2),
    '--beat': `${(0.6 + 0.7 * part).toFixed(2)}s`,
    // The bars appear one after another. Their swinging starts at once.
    animationDelay: `${38 * k}ms, ${(-1.4 * part).toFixed(2)}s`,
  }
  return style as CSSProperties
})

/** Shown while the other user is typing or recording. */
export const PeerBubble = ({ activity }: { activity: PeerActivity }) => (
  <div aria-hidden="true" className="msg is-first is-last is-new">
    <div className={cn('bubble grid min-h-10.5 place-items-center', activity === 'voice' ? 'swells-slowly' : 'swells')}>
      {activity === 'voice' ? (
        <span className="flex items-center gap-2.5">
          <span className="speaks-sign grid size-8 place-items-center rounded-full bg-brand-soft text-brand">
            <Mic size={16} />
          </span>
          <span className="speaks">
            {BARS.map((style, k) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the index identifies the bar
              <i key={k} style={style} />
            ))}
          </span>
        </span>
      ) : (
        <span className="writes">
          {[0.9, 0.75, 0.6].map((ahead) => (
            <i key={ahead} style={{ animationDelay: `${-ahead}s` }} />
          ))}
        </span>
      )}
    </div>
  </div>
)
