import { useState } from 'react'
import { formatDigits } from '#/core/i18n/format'
import { useLocale } from '#/core/i18n/hooks'
import {
  type CalendarDate,
  GREGORIAN_MONTHS_EN,
  gregorianMonthLength,
  gregorianToJalali,
  JALALI_MONTHS_FA,
  jalaliMonthLength,
  jalaliToGregorian,
} from '#/core/text/jalali'
import { todayIn } from '#/core/text/todayIn'
import { useProfileStore } from '../profileStore'
import { DEFAULT_AGE } from './setupSteps'

const YOUNGEST = 18
const OLDEST = 90

const CALENDARS = {
  jalali: { months: JALALI_MONTHS_FA, monthLength: jalaliMonthLength, from: gregorianToJalali, to: jalaliToGregorian },
  gregorian: {
    months: GREGORIAN_MONTHS_EN,
    monthLength: gregorianMonthLength,
    from: (date: CalendarDate) => date,
    to: (date: CalendarDate) => date,
  },
}

const createRange = (length: number) => Array.from({ length }, (_, k) => k)

/** The date of birth as three wheels in the user's own calendar. The first touch of any wheel selects a whole date. */
export function useBirthWheels() {
  const locale = useLocale()
  const birth = useProfileStore((profile) => profile.birth)
  const setBirth = useProfileStore((profile) => profile.setBirth)
  const name = locale === 'fa' ? 'jalali' : 'gregorian'
  const { months, monthLength, from, to } = CALENDARS[name]
  const today = todayIn(name)
  const shown = birth ? from(birth) : { y: today.y - DEFAULT_AGE, m: 1, d: 1 }
  const length = monthLength(shown.y, shown.m)
  const [day, setDay] = useState(shown.d)
  /** The day that the user has chosen. A shorter month, which the wheel may only pass, doesn't change it. */
  const chosenDay = Math.min(day, length) === shown.d ? day : shown.d
  const digits = (value: number) => formatDigits(value, locale)

  return {
    birth,
    shown,
    days: createRange(31).map((k) => ({ value: k + 1, label: digits(k + 1), disabled: k >= length })),
    months: months.map((label, k) => ({ value: k + 1, label })),
    years: createRange(OLDEST - YOUNGEST + 1).map((k) => ({ value: today.y - YOUNGEST - k, label: digits(today.y - YOUNGEST - k) })),
    changeBirth(part: Partial<CalendarDate>) {
      const date = { ...shown, d: chosenDay, ...part }
      setDay(date.d)
      setBirth(to({ ...date, d: Math.min(date.d, monthLength(date.y, date.m)) }))
    },
  }
}
