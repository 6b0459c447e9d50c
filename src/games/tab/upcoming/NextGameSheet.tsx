/*
 * Shows one upcoming game in a sheet that moves from its description to choosing an amount and
 * then to a confirmation. `reading` holds that step and the amount for the open game and starts
 * afresh when `id` changes, while the store holds the games and whether coins are being sent, so a
 * payment goes on when the sheet closes. `sendPledge` joins the two: it sends through the store
 * and writes the outcome into `reading` if that still belongs to the same game.
 */
import { ThumbsUp } from 'lucide-react'
import { useState } from 'react'
import { haptic } from '#/core/device/haptics'
import { useNum, usePick, useT } from '#/core/i18n/hooks'
import { FAILURE_TEXTS, type Failure, isFailure } from '#/core/net/request/failure'
import { useOperation } from '#/core/net/writing/useOperation'
import { langAndDir } from '#/core/text/langAndDir'
import { ToyArt } from '#/rewards/ToyArt'
import { TOY_ART } from '#/rewards/toys'
import { useWalletStore } from '#/rewards/walletStore'
import { Button } from '#/ui/kit/buttons/Button'
import { PlainButton } from '#/ui/kit/buttons/PlainButton'
import { cn } from '#/ui/kit/cn'
import { CoinArt, CoinsArt } from '#/ui/kit/currency/CurrencyArt'
import { CurrencySum } from '#/ui/kit/currency/CurrencySum'
import { Sheet } from '#/ui/kit/sheets/Sheet'
import { NextGameArt } from './NextGameArt'
import { NextGameStats } from './NextGameStats'
import { DEFAULT_META, type NextGame, pledgeOperation, useNextGamesStore } from './nextGamesStore'
import { ProposerChip } from './ProposerChip'
import { toggleVote } from './toggleVote'

interface Reading {
  /**
   * The id this state belongs to. Comparing it with the `id` prop tells when to start afresh and
   * whether a late outcome still concerns the open sheet.
   */
  game: number | null
  /**
   * `read` shows the description, `pay` the amounts, and `sent` the confirmation. The footer's
   * buttons change along with it.
   */
  mode: 'read' | 'pay' | 'sent'
  /** The selected amount, and later the amount that was sent. */
  coins: number
  /**
   * Why the last attempt failed, if the sheet itself has to say it. Selecting another amount or
   * sending again clears it.
   */
  trouble: Failure | null
}

/** Everything about an upcoming game. `id` null: closed. */
export function NextGameSheet({ id, onClose }: { id: number | null; onClose: () => void }) {
  const t = useT()
  const num = useNum()
  const pick = usePick()
  // `busy` is the id of the game whose coins are being sent, or null. Because it comes from the
  // store, a sheet that was closed and opened again still knows about the payment.
  const { rows, meta, busy, pledge } = useNextGamesStore()
  const balance = useWalletStore((wallet) => wallet.coins)
  const { pledgeMin, pledgeSteps } = meta ?? DEFAULT_META
  // The second step is selected at first, or the minimum if there are fewer than two steps. With
  // the steps 20, 50 and 100, that is 50.
  const initialReading = (): Reading => ({ game: id, mode: 'read', coins: pledgeSteps[1] ?? pledgeMin, trouble: null })
  const [reading, setReading] = useState(initialReading)
  // Setting state during rendering makes React render again at once, before anything of the
  // previous game is shown. The new state carries the current `id`, so the condition is false the
  // next time and this doesn't loop. Closing sets `id` to null, so opening the same game again
  // also begins with its description.
  if (reading.game !== id) setReading(initialReading)
  const { mode, coins, trouble } = reading
  // The operation is identified by game and amount, so `isUnsure` concerns the selected amount and
  // can change when the user selects another one. The 0 keeps the hook call in place while the
  // sheet is closed. In the alert, being unsure takes precedence over `trouble`.
  const { isUnsure } = useOperation(pledgeOperation(id ?? 0, coins))
  // Merges into the latest state rather than that of the render in which the handler was created.
  const updateReading = (change: Partial<Reading>) => setReading((now) => ({ ...now, ...change }))

  // Undefined while `id` is null or if the list has no such game. The sheet is closed in both
  // cases.
  const game = rows.find((planned) => planned.id === id)
  async function sendPledge({ id: gameId }: NextGame): Promise<void> {
    updateReading({ trouble: null })
    // `coins` stays the amount of the render in which the user tapped. It is written back with the
    // outcome because the selection may have been reset meanwhile: if 20 are sent and the sheet is
    // opened again, it selects 50, but the outcome must speak of 20.
    const outcome = await pledge(gameId, coins)
    haptic(outcome === 'ok' ? 'success' : 'error')
    // The other reasons are shown elsewhere.
    const answer: Partial<Reading> = outcome === 'ok' ? { mode: 'sent' } : { trouble: isFailure(outcome) ? outcome : null }
    // Another game may have been opened in the meantime, or this one again.
    setReading((now) => (now.game === gameId ? { ...now, ...answer, coins } : now))
  }

  const renderFooter = () => {
    // This also covers a game that wasn't found, so the code below can rely on `game`. A game in
    // another state than `listed` can be read about, but the sheet offers neither a vote nor a
    // payment for it.
    if (game?.state !== 'listed' || mode === 'sent')
      return (
        <Button size="lg" block onClick={onClose}>
          {t('common.close')}
        </Button>
      )
    // One payment at a time: a payment for any game disables the button, but the loading sign
    // appears just on the game that is being paid for.
    if (mode === 'pay')
      return (
        <Button variant="primary" size="lg" block disabled={busy !== null} loading={busy === game.id} onClick={() => sendPledge(game)}>
          {t('next.pledge.confirm', { n: num(coins) })}
        </Button>
      )
    // In the first step the vote takes effect at once, while the coin button merely leads to the
    // amounts and sends nothing.
    const { voted } = game.mine
    return (
      <div className="grid grid-cols-2 gap-2.5">
        <Button
          variant={voted ? 'secondary' : 'primary'}
          size="lg"
          aria-pressed={voted}
          icon={<ThumbsUp aria-hidden="true" size={19} />}
          onClick={() => toggleVote(game)}
        >
          {t(voted ? 'next.voted' : 'next.vote')}
        </Button>
        <Button variant="gold" size="lg" className="px-3" icon={<CoinArt size={22} />} onClick={() => updateReading({ mode: 'pay' })}>
          {t('next.pledge')}
        </Button>
      </div>
    )
  }

  return (
    <Sheet
      open={!!game}
      onClose={onClose}
      title={game && pick(game.title)}
      tall
      // The button that pays replaces “Send coins”, and must ignore a second tap meant for that.
      footer={<div data-pays={mode}>{renderFooter()}</div>}
    >
      {game && (
        <div className="flex flex-col gap-5">
          <header className="flex items-start gap-3.5">
            <NextGameArt game={game} size="xl" className="size-22 rounded-card" />
            <div className="flex min-w-0 flex-1 flex-col gap-1.5">
              <p className="small font-medium">{pick(game.blurb)}</p>
              <NextGameStats game={game} />
              <span className="tiny text-ink-muted">{t('next.backers', { n: num(game.backers) })}</span>
              {game.proposer && <ProposerChip proposer={game.proposer} />}
            </div>
          </header>
          {mode === 'read' && (
            <p {...langAndDir(pick(game.body))} className="whitespace-pre-line text-start">
              {pick(game.body)}
            </p>
          )}
          {mode === 'pay' && (
            <section className="flex flex-col gap-4">
              <link rel="preload" as="image" href={TOY_ART.coins} />
              <p className="text-ink-muted">{t('next.pledge.body')}</p>
              <div className="grid grid-cols-5 gap-2">
                {pledgeSteps.map((step) => (
                  <PlainButton
                    key={step}
                    aria-pressed={step === coins}
                    // The response will be about the amount that is being sent.
                    disabled={busy !== null}
                    className={cn(
                      'small flex h-18 flex-col items-center justify-center gap-1 rounded-field font-bold tabular-nums transition duration-150 ease-kv active:scale-95',
                      step === coins ? 'tone-brand edge-active bg-brand-soft text-brand' : 'inset-ring inset-ring-line bg-fill',
                      step > balance && '[&>img]:opacity-45',
                    )}
                    feel="select"
                    onClick={() => updateReading({ coins: step, trouble: null })}
                  >
                    <CurrencySum currency="coin" value={step} size={24} />
                  </PlainButton>
                ))}
              </div>
              {game.mine.coins > 0 && <p className="small text-ink-muted">{t('next.pledge.mine', { n: num(game.mine.coins) })}</p>}
              <p role="alert" className="small text-danger empty:hidden">
                {isUnsure ? t('next.pledge.unsure') : trouble && t(FAILURE_TEXTS[trouble])}
              </p>
            </section>
          )}
          {mode === 'sent' && (
            <section className="flex flex-col items-center py-4 text-center">
              <span className="upcoming-toy">
                <ToyArt src={TOY_ART.coins} size={112} eager fallback={<CoinsArt size={88} />} />
              </span>
              <h3 className="h1 mt-3">{t('next.pledge.done', { n: num(coins) })}</h3>
              <p className="text-ink-muted">
                {t('next.coins', { n: num(game.coins) })} · {t('next.backers', { n: num(game.backers) })}
              </p>
            </section>
          )}
        </div>
      )}
    </Sheet>
  )
}
