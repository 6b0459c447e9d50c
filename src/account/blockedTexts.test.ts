import { expect, test } from 'vitest'
import { isUnfit } from './blockedTexts'

test.each([
  ['علی\u200cرضا', false],
  ['👩🏽‍🚀❤️', false],
  ['Support Ali', false],
  ['علی ملکی ورامینی', false],
  ['ملکی\u200cورامینی', false],
  ['\u3164\u3164\u3164', true],
  ['Kivora Support', true],
  ['K.i.v.o.r.a', true],
  ['پشتيبانی كيورا', true],
  ['پشتیبانی', true],
])('the name %j is refused: %s', (name, isRefused) => expect(isUnfit(name, 'name')).toBe(isRefused))
