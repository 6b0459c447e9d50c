import { Check, Crown, Lock } from 'lucide-react'
import { haptic } from '#/core/device/haptics'
import { useT } from '#/core/i18n/hooks'
import { showGoldLimit } from '#/rewards/wallet/showGoldLimit'
import { useWalletStore } from '#/rewards/walletStore'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { Scroller } from '#/ui/kit/scrolling/Scroller'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { CHAT_PATTERNS, CHAT_SKINS, lookMarks } from './chatSkins'
import './thread.css'

interface SkinSheetProps {
  open: boolean
  /** Where the choice applies. */
  note?: string
  skin?: string | null
  pattern?: string | null
  onClose: () => void
  /** Undefined: the app's default. */
  onSkin: (skin: string | undefined) => void
  onPattern: (pattern: string | undefined) => void
}

/** Lets the user choose the colours and the pattern of conversations, with a preview. */
export function SkinSheet({ open, note, skin, pattern, onClose, onSkin, onPattern }: SkinSheetProps) {
  const t = useT()
  const gold = useWalletStore((wallet) => wallet.gold)
  const handleChoice = (isFree: boolean, apply: () => void) => () => {
    haptic(isFree || gold ? 'select' : 'light')
    if (isFree || gold) apply()
    else showGoldLimit('skin')
  }
  return (
    <Sheet open={open} onClose={onClose} title={t('chat.skin.title')} size={0.86}>
      <div className="flex flex-col gap-5">
        <div
          dir="ltr"
          {...lookMarks({ skin, pattern })}
          className="relative flex h-38 flex-col justify-center gap-2 overflow-hidden rounded-card bg-(--kv-c-paper,var(--kv-bg)) px-4 inset-ring inset-ring-line"
        >
          <span className="bubble w-fit">{t('chat.skin.sample.them')}</span>
          <span className="bubble is-mine w-fit self-end">{t('chat.skin.sample.mine')}</span>
        </div>

        {!gold && (
          <PlainButton
            className="flex items-center gap-3 rounded-card bg-gold-soft px-4 py-3 text-start"
            feel="light"
            onClick={() => showGoldLimit('skin')}
          >
            <span aria-hidden="true" className="flex">
              {CHAT_SKINS.slice(1, 6).map(({ id }) => (
                <i key={id} data-skin={id} className="-ms-2 size-6 rounded-full bg-(--kv-c-mine) ring-2 ring-gold-soft first:ms-0" />
              ))}
            </span>
            <span className="min-w-0 flex-1">
              <b className="h3 block text-gold">{t('chat.skin.gold')}</b>
              <span className="tiny block text-ink-muted">{t('chat.skin.goldHint')}</span>
            </span>
            <Crown size={22} className="text-gold-metal" fill="currentColor" />
          </PlainButton>
        )}

        <section>
          {note && <p className="small pb-2.5 text-ink-muted">{note}</p>}
          <Scroller className="-mx-5 flex gap-3 px-5">
            {CHAT_SKINS.map((chatSkin) => {
              const isUsual = chatSkin.id === 'default'
              const isOn = chatSkin.id === (skin || 'default')
              const name = t(`chat.skin.${chatSkin.id}`)
              return (
                <PlainButton
                  key={chatSkin.id}
                  aria-pressed={isOn}
                  aria-label={name}
                  className="grid w-14 shrink-0 justify-items-center gap-1.5"
                  onClick={handleChoice(isUsual, () => onSkin(isUsual ? undefined : chatSkin.id))}
                >
                  <span className={cn('relative rounded-full p-[3px] transition', isOn && 'ring-2 ring-brand')}>
                    <span
                      data-skin={chatSkin.id}
                      className="grid size-12 place-items-center rounded-full text-(--kv-c-on,#fff) inset-ring inset-ring-line"
                      style={{
                        background:
                          'linear-gradient(115deg, var(--kv-c-mine, var(--kv-brand)) 50%, var(--kv-c-them, var(--kv-surface-3)) 50%)',
                      }}
                    >
                      {isOn ? <Check size={20} strokeWidth={3} /> : !gold && !isUsual && <Lock size={14} />}
                    </span>
                    {'fresh' in chatSkin && <i className="absolute end-0 top-0 size-2.5 rounded-full bg-love ring-2 ring-ground" />}
                  </span>
                  <span className={cn('tiny max-w-full truncate', isOn ? 'font-bold text-brand' : 'text-ink-muted')}>{name}</span>
                </PlainButton>
              )
            })}
          </Scroller>
        </section>

        <section>
          <p className="small pb-2.5 text-ink-muted">{t('chat.pattern.note')}</p>
          <div className="grid grid-cols-3 gap-2.5">
            {CHAT_PATTERNS.map((id) => {
              const isOn = id === (pattern || 'none')
              return (
                <PlainButton
                  key={id}
                  aria-pressed={isOn}
                  data-preview
                  {...lookMarks({ skin, pattern: id })}
                  className={cn(
                    'relative flex h-20 items-end overflow-hidden rounded-2xl bg-(--kv-c-paper,var(--kv-bg)) inset-ring inset-ring-line',
                    isOn && 'inset-ring-2 inset-ring-brand',
                  )}
                  onClick={handleChoice(id === 'none', () => onPattern(id === 'none' ? undefined : id))}
                >
                  <span className="tiny relative w-full bg-surface/80 py-1 text-center text-ink">{t(`chat.pattern.${id}`)}</span>
                  {isOn ? (
                    <span className="absolute end-2 top-2 grid size-5 place-items-center rounded-full bg-brand text-on-brand">
                      <Check size={12} strokeWidth={3} />
                    </span>
                  ) : (
                    !gold && id !== 'none' && <Lock size={14} className="absolute end-2 top-2 text-ink-muted" />
                  )}
                </PlainButton>
              )
            })}
          </div>
        </section>
      </div>
    </Sheet>
  )
}
