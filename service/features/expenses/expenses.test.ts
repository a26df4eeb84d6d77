import { expect, test } from 'vitest'
import { createWorld } from '../../world/world.ts'
import expenses from './expenses.ts'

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
