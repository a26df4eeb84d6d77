/*
 * Checks the CSV reader against literal texts, then feeds it the writer's output, so quoting and
 * formula escaping must be undone exactly on reading.
 */
import { expect, test } from 'vitest'
import { readCsvRecords, buildCsvText } from './csv.ts'

test.each([
  ['Name,Email\nAda,a@b.example', [{ name: 'Ada', email: 'a@b.example' }]],
  [
    '\uFEFFName,Note\r\n"Fenwick, Ada","She said ""yes"""\r\n',
    [{ name: 'Fenwick, Ada', note: 'She said "yes"' }],
  ],
  ['Name,Note\n"Two\nlines",\n,\n', [{ name: 'Two\nlines', note: '' }]],
  ['Name;Price\nSlate;1.250,00', [{ name: 'Slate', price: '1.250,00' }]],
  ['"Name, first";Price\nSlate;"1;2"', [{ 'name, first': 'Slate', price: '1;2' }]],
  ['Name\tPrice\r\nSlate\t4,5', [{ name: 'Slate', price: '4,5' }]],
  ['Name,Price\rSlate,4', [{ name: 'Slate', price: '4' }]],
  ['', []],
])('CSV %j is parsed into rows', (text, rows) => {
  expect(readCsvRecords(text)).toEqual(rows)
})

test('exported CSV can be read again without changes, and cells that look like formulas are escaped', () => {
  // The semicolons in "a;b;c" have to be quoted: separator detection skips quoted text, and would
  // otherwise pick the semicolon for this table.
  const cells = ['a "b", c', 'a;b;c', '=1+1', '+1-555-0107', '+1 (555) 010-0700', '-4.50']
  const text = buildCsvText([['Name'], ...cells.map((cell) => [cell])])
  expect(readCsvRecords(text)).toEqual(cells.map((name) => ({ name })))
  // Skips the heading and the two quoted cells, leaving the four that begin with a sign.
  expect(text.split('\r\n').slice(3)).toEqual([
    "'=1+1",
    "'+1-555-0107",
    '+1 (555) 010-0700',
    '-4.50',
  ])
})
