import { expect, test } from 'vitest'
import { splitSpeechText, splitOffSpeakableText } from './speechText.ts'

const letters = (count: number) => 'x'.repeat(count)

test.each([
  ['no text', '  \n', []],
  ['no pause', letters(5000), [4400, 600]],
  ['a pause', `${letters(2999)}.${letters(2000)}`, [3000, 2000]],
  ['a pause near the beginning', `${letters(1999)}.${letters(3000)}`, [4400, 600]],
  ['a long list', 'one, two, '.repeat(1000), [4399, 4399, 1199]],
  ['an emoji at the edge', `${letters(4399)}👩🏽‍🔧 and more`, [4399, 16]],
])('long text is split into suitable parts for speech: %s', (_what, text, lengths) => {
  expect(splitSpeechText(text).map(({ length }) => length)).toEqual(lengths)
})

test.each([
  ['too short', `${letters(98)}.`, null],
  ['a sentence', `${letters(70)}. ${letters(40)}`, 72],
  ['the last of several pauses', `${letters(60)}, ${letters(30)}! ${letters(30)}`, 94],
  ['a sentence that ends near the beginning', `${letters(59)}. ${letters(60)}`, null],
  ['a number', `${letters(70)} 3.5 ${letters(40)}`, null],
  ['a number that isn’t complete', `${letters(100)} 3.`, null],
  ['a sentence at the end of the text', `${letters(100)}.`, 101],
  ['a long text without a pause', `${letters(150)} ${letters(20)} ${letters(140)}`, 171],
  ['a long text without an early space', `${letters(90)} ${letters(300)}`, null],
])(
  'the part of a streaming text that can already be spoken is detected: %s',
  (_what, text, end) => {
    const taken = splitOffSpeakableText(text)
    expect(taken?.piece.length ?? null).toBe(end)
    if (taken) expect(taken.piece + taken.rest).toBe(text)
  },
)
