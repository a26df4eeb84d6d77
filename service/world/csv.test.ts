import { expect, test } from 'vitest'
import { readCsv, writeCsv } from './csv.ts'

test.each([
  ['Name,Email\nAda,a@b.example', [{ name: 'Ada', email: 'a@b.example' }]],
  [
    '\uFEFFName,Note\r\n"Fenwick, Ada","She said ""yes"""\r\n',
    [{ name: 'Fenwick, Ada', note: 'She said "yes"' }],
  ],
  ['Name,Note\n"Two\nlines",\n,\n', [{ name: 'Two\nlines', note: '' }]],
  ['', []],
])('%j is read as a table', (text, rows) => {
  expect(readCsv(text)).toEqual(rows)
})

test('what is written reads the same again, and no cell becomes a formula', () => {
  const text = writeCsv([['Name'], ['a "b", c'], ['=1+1']])
  expect(readCsv(text)).toEqual([{ name: 'a "b", c' }, { name: "'=1+1" }])
})
