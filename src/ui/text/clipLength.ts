/** 65 seconds are 1:05, in the digits of `num`. */
export function clipLength(seconds: number, num: (value: number) => string): string {
  const whole = Math.floor(seconds)
  const rest = whole % 60
  return `${num(Math.floor(whole / 60))}:${num(Math.floor(rest / 10))}${num(rest % 10)}`
}
