import { expect, test } from 'vitest'
import { createWorld } from '../../world/world.ts'
import expenses from './expenses.ts'
import receipts from './receipts.ts'

test.each([
  ['Posting Date,Type,Amount', 'Sale,-45.10', 'Payment,200.00'],
  ['Date,Type,Amount', 'expense,45.10', 'income,200.00'],
  ['Date,Type,Amount', 'Debit,45.10', 'Credit,200.00'],
  ['Date,Type,Amount', 'Purchase,45.10', 'Payment,200.00'],
  ['Date,Type,Amount', 'Purchase,45.10', 'Payment,-200.00'],
  ['Date,Type,Amount', 'Payment,-45.10', 'Payment,200.00'],
  ['Date,Amount', '45.10', '-200.00'],
  ['Date,Amount', '$45.10', '($200.00)'],
  ['Date,Debit,Credit', '45.10,', ',200.00'],
])('a statement with %s tells spending from income', async (headings, spent, earned) => {
  const world = createWorld([expenses])
  const form = new FormData()
  const text = `${headings}\n2026-12-01,${spent}\n2026-12-02,${earned}`
  form.set('statement', new File([text], 'december.csv', { type: 'text/csv' }))
  const headers = { 'X-CSRF-TOKEN': world.csrfToken }
  await world.answer(
    new Request('http://local/api/budget/import-statement', {
      method: 'POST',
      headers,
      body: form,
    }),
  )
  const read = world
    .use(expenses)
    .entries.all()
    .filter(({ source }) => source === 'statement')
  expect(read).toMatchObject([
    { type: 'income', amount: 200 },
    { type: 'expense', amount: 45.1 },
  ])
})

test.each([
  ['northyard 118.40', 'Northyard', 118.4],
  ['Northyard 1,250.00', 'Northyard', 1250],
  ['Image 2026-12-24 at 10.15.32', '', null],
  ['Scan 24.12.2026', '', null],
])('a receipt that is called %s is from “%s”, over %s', async (name, vendor, amount) => {
  const world = createWorld([receipts])
  const body = new FormData()
  body.set('files[]', new File(['photo'], `${name}.jpg`, { type: 'image/jpeg' }))
  const headers = { 'X-CSRF-TOKEN': world.csrfToken }
  const answer = await world.answer(
    new Request('http://local/api/budget/receipts', { method: 'POST', headers, body }),
  )
  expect(await answer.json()).toMatchObject({ extraction: { vendor, amount } })
})
