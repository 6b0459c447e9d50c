import { foldDigits } from '#/core/text/foldDigits'

/**
 * New passwords have Latin digits, because password fields hide which digits the keyboard types. Older ones may have Persian digits, so a
 * wrong password is also tried as it was typed.
 */
export async function tryPassword<Outcome>(
  typed: string,
  attempt: (password: string) => Promise<Outcome>,
  isWrong: (outcome: Outcome) => boolean,
): Promise<Outcome> {
  const password = foldDigits(typed)
  const outcome = await attempt(password)
  return password !== typed && isWrong(outcome) ? attempt(typed) : outcome
}
