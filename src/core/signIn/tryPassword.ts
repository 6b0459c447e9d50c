import { foldDigits } from '#/core/text/foldDigits'

/** What was typed for a wrong password that had other digits, with its account. */
let refused: string | null = null

/**
 * New passwords have Latin digits, because password fields hide which digits the keyboard types. Older ones may have Persian digits, so a
 * wrong password that the user submits again is sent as it was typed. Each wrong one counts, and a few lock the account.
 */
export async function tryPassword<Outcome>(
  typed: string,
  attempt: (password: string) => Promise<Outcome>,
  isWrong: (outcome: Outcome) => boolean,
  account = '',
): Promise<Outcome> {
  const entry = `${account} ${typed}`
  const password = entry === refused ? typed : foldDigits(typed)
  const outcome = await attempt(password)
  // Any other outcome, such as a lost connection, leaves open which digits are right.
  if (isWrong(outcome)) refused = password === typed ? null : entry
  return outcome
}
