import { expect, test } from 'vitest'
import {
  anyId,
  dictionary,
  flag,
  id,
  idAsIs,
  list,
  optional,
  number,
  oneOf,
  object,
  partialObject,
  text,
  textId,
  withDefault,
} from './read.ts'

const readItem = object({
  id,
  name: text,
  due_at: optional(text),
  amount: number,
  limit: optional(number),
  is_done: flag,
  scope: oneOf('team', 'personal'),
  tags: list(text),
  owner: optional(object({ id, name: text })),
  counts: dictionary(number),
})

const NOTHING = {
  name: '',
  due_at: null,
  amount: 0,
  limit: null,
  is_done: false,
  scope: 'team',
  tags: [],
  owner: null,
  counts: {},
}
const NAMES = Object.keys(NOTHING)

test.each([
  ['absent', {}],
  ['null', Object.fromEntries(NAMES.map((name) => [name, null]))],
  ['of another type', Object.fromEntries(NAMES.map((name) => [name, name === 'tags' ? {} : [[]]]))],
])('fields that are %s get the empty value of their type', (_, fields) => {
  expect(readItem({ id: 7, ...fields })).toEqual({ id: 7, ...NOTHING })
})

test('reading a record keeps empty values and unknown fields, and converts numbers that were sent as text', () => {
  const item = {
    id: 7,
    name: 'Tape',
    due_at: '',
    amount: 0,
    limit: 0,
    is_done: true,
    scope: 'personal',
    tags: ['', 'van'],
    owner: { id: 3, name: 'Joan', colour: 'red' },
    counts: { open: 2 },
    revision: 12,
  }
  expect(readItem(item)).toEqual(item)
  expect(readItem({ ...item, id: '7', amount: '2.500', is_done: 1 })).toEqual({
    ...item,
    amount: 2.5,
  })
})

test('a record without an id is left out of its list, and the others stay', () => {
  const answer = [null, 'x', { id: 0 }, { id: 1 }, { name: 'b' }, { id: '2', owner: { id: null } }]
  expect(list(readItem)(answer).map((item) => [item.id, item.owner])).toEqual([
    [1, null],
    [2, null],
  ])
  expect(readItem({ name: 'Tape' })).toBeUndefined()
  expect(list(object({ key: textId }))([{ key: '' }, { key: 'a' }])).toEqual([{ key: 'a' }])
  expect(list(text)(['a', null, {}, 5])).toEqual(['a', '5'])
})

test.each([
  ['12', 12, 12, '12'],
  [12, 12, 12, 12],
  ['0123', undefined, '0123', '0123'],
  ['1e3', undefined, '1e3', '1e3'],
  ['a1', undefined, 'a1', 'a1'],
  ['', undefined, undefined, undefined],
  [null, undefined, undefined, undefined],
])('%j is read as %j by id, %j by anyId and %j by idAsIs', (value, ...ids) => {
  expect([id(value), anyId(value), idAsIs(value)]).toEqual(ids)
})

test('a dictionary can also be read if the service sends it as a list', () => {
  expect(dictionary(text)(['Open', 'Done'])).toEqual({ 0: 'Open', 1: 'Done' })
  expect(dictionary(text)([])).toEqual({})
})

test('reading optional settings leaves out missing and unreadable values', () => {
  const read = partialObject({ size: number, colour: text, font: object({ name: text }) })
  expect(read({ size: 0, colour: null, font: 'Lato', glow: [1] })).toEqual({ size: 0, glow: [1] })
  expect(read('none')).toEqual({})
})

test('reading a text removes characters that would reverse the text after them', () => {
  expect(text('invoice \u202egnp.exe')).toBe('invoice gnp.exe')
})

test('a default value only replaces values that are missing or of another type', () => {
  const read = object({ is_open: withDefault(flag, true), days: withDefault(number, 30) })
  expect([read({ is_open: null }), read({ is_open: 0, days: 0 })]).toEqual([
    { is_open: true, days: 30 },
    { is_open: false, days: 0 },
  ])
})

test('a record type without an id field always returns a record, even for null', () => {
  expect(object({ total: number, by: object({ name: text }) })(null)).toEqual({
    total: 0,
    by: { name: '' },
  })
})
