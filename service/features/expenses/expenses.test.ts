import { expect, test } from 'vitest'
import { formatLocalIsoDate } from '../../../src/lib/time.ts'
import { askAssistant } from '../../assistant/askAssistant.ts'
import { OWNER, PEOPLE } from '../../company/company.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { readCsvRecords } from '../../world/csv.ts'
import { createWorld, type World } from '../../world/world.ts'
import session, { applySignInToSession } from '../app/session.ts'
import expenses from './expenses.ts'
import receipts from './receipts.ts'
import team from './team.ts'

async function importStatement(world: World, text: string) {
  const body = new FormData()
  body.set('statement', new File([text], 'december.csv', { type: 'text/csv' }))
  const headers = { 'X-CSRF-TOKEN': world.csrfToken }
  const answer = await world.answer(
    new Request('http://local/api/budget/import-statement', { method: 'POST', headers, body }),
  )
  return (await answer.json()) as object
}

test.each([
  ['Posting Date,Type,Amount', 'Sale,-45.10', 'Payment,200.00'],
  ['Date,Type,Amount', 'expense,45.10', 'income,200.00'],
  ['Date,Type,Amount', 'Debit,45.10', 'Credit,200.00'],
  ['Date,Type,Amount', 'Purchase,45.10', 'Payment,200.00'],
  ['Date,Type,Amount', 'Purchase,45.10', 'Payment,-200.00'],
  ['Date,Type,Amount', 'Payment,-45.10', 'Payment,200.00'],
  ['Date,Type,Amount', 'Card,45.10', 'Deposit,200.00'],
  ['Date,Type,Amount', 'Card,45.10', 'Payment,-200.00'],
  ['Date,Type,Amount', 'Card,-45.10', 'Card refund,200.00'],
  ['Date,Amount', '45.10', '-200.00'],
  ['Date,Amount', '$45.10', '($200.00)'],
  ['Date,Amount', '"45,10"', '"(200,00)"'],
  ['Date,Amount', 'USD 45.10', '200.00-'],
  ['Date,Amount', '+45.10', '−200.00'],
  ['Date,Debit,Credit', '45.10,', ',200.00'],
])(
  'a bank statement with %s distinguishes expenses from income',
  async (headings, spent, earned) => {
    const world = createWorld([expenses])
    await importStatement(world, `${headings}\n2026-12-01,${spent}\n2026-12-02,${earned}`)
    const read = world
      .use(expenses)
      .entries.all()
      .filter(({ source }) => source === 'statement')
    expect(read).toMatchObject([
      { type: 'income', amount: 200 },
      { type: 'expense', amount: 45.1 },
    ])
  },
)

test.each([
  ...['05.12.2026', '5.12.26', '12/05/2026', 'Dec 5, 2026', '2026-12-05'],
  ...['2026-12-05T23:30:00Z', '2026-12-05 10:30', '12/05/2026 10:30 AM', '05.12.2026, 10:30'],
])('the date %s in a bank statement is read as December 5', async (written) => {
  const world = createWorld([expenses])
  const lines = ['Account, 4417', '', 'Date;Description;Amount', `${written};Slate;1.250,00`]
  await importStatement(world, lines.join('\r\n'))
  const { entries } = world.use(expenses)
  expect(entries.all().find(({ source }) => source === 'statement')).toMatchObject({
    transaction_date: '2026-12-05',
    amount: 1250,
  })
})

test('if a bank statement contains the date 24/12, all its dates are read with the day first, and balance lines are skipped', async () => {
  const world = createWorld([expenses])
  const lines = ['05/12/2026,Slate,45.10', '24/12/2026,Tape,20', 'Balance 3,,65.10', 'Dec 5,Glue,4']
  const read = await importStatement(world, ['Date,Description,Amount', ...lines].join('\n'))
  expect(read).toMatchObject({ imported: 2, skipped: 2 })
  const { entries } = world.use(expenses)
  const days = entries.all().flatMap((it) => (it.source === 'statement' ? it.transaction_date : []))
  expect(days).toEqual(['2026-12-24', '2026-12-05'])
})

test('a bank statement can be imported once by each user', async () => {
  const world = createWorld([expenses])
  const statement = 'Date,Description,Amount\n2026-12-01,Harbor Café,4.20'
  await importStatement(world, statement)
  expect(await importStatement(world, statement)).toMatchObject({
    imported: 0,
    already_imported: true,
  })
  applySignInToSession(world.use(session), { user: { id: PEOPLE[1].id } })
  expect(await importStatement(world, statement)).toMatchObject({
    imported: 1,
    already_imported: false,
  })
})

test('the export of receipts marks expenses that have no receipt', async () => {
  const world = createWorld([team])
  const { id } = world.use(expenses).entries.add({ amount: 18, vendor: 'Pier Parking' })
  const { body } = await sendRequest(world, 'POST /api/budget/receipts/export', { format: 'csv' })
  const list = await world.answer(new Request(`http://local${String(body['download_url'])}`))
  const rows = readCsvRecords(await list.text())
  expect(rows.filter(({ receipt }) => receipt === 'missing')).toHaveLength(
    Number(body['missing_receipts']),
  )
  expect(rows.find(({ vendor }) => vendor === 'Pier Parking')).toMatchObject({ receipt: 'missing' })
  expect(world.use(receipts).getReceiptIds(id)).toEqual([])
})

test('importing a bank statement skips the entries of earlier statements', async () => {
  const world = createWorld([expenses])
  const { entries } = world.use(expenses)
  const coffee = '2026-12-01,Harbor Café,4.20'
  const week = ['Date,Description,Amount', coffee, '2026-12-02,Northyard,42.60']
  await importStatement(world, week.join('\n'))
  const [northyard] = entries.all().filter(({ source }) => source === 'statement')
  entries.change(northyard?.id, { vendor: 'Northyard Supply' })
  const month = [...week, coffee, '2026-12-20,Pier Parking,12.50'].join('\n')
  expect(await importStatement(world, month)).toMatchObject({
    imported: 2,
    skipped: 2,
    total: 16.7,
  })
})

test.each([
  ['northyard 118.40', 'Northyard', 118.4],
  ['Northyard 1,250.00', 'Northyard', 1250],
  ['Image 2026-12-24 at 10.15.32', '', null],
  ['Scan 24.12.2026', '', null],
])(
  'a receipt with the file name %s is read as vendor “%s” and amount %s',
  async (name, vendor, amount) => {
    const world = createWorld([receipts])
    const body = new FormData()
    body.set('files[]', new File(['photo'], `${name}.jpg`, { type: 'image/jpeg' }))
    const headers = { 'X-CSRF-TOKEN': world.csrfToken }
    const answer = await world.answer(
      new Request('http://local/api/budget/receipts', { method: 'POST', headers, body }),
    )
    expect(await answer.json()).toMatchObject({ extraction: { vendor, amount } })
  },
)

test('in a chat message about an expense, “1.250,00” is read as $1,250, and a date later this year as a date of last year', () => {
  const world = createWorld([expenses])
  askAssistant(world, 'I spent 1.250,00 on slate')
  expect(askAssistant(world, 'How much did we spend on slate?')).toContain(': Slate, $1,250.00')
  // This day hasn't passed yet this year, so it refers to last year.
  const day = new Date(dateTimeFromNow(40))
  const said = day.toLocaleDateString('en-US', { month: 'long', day: 'numeric' })
  askAssistant(world, `I spent $84 on hooks on ${said}`)
  const all = world.use(expenses).entries.all()
  const hooks = all.find(({ description }) => description === 'Hooks')
  expect(hooks?.transaction_date).toBe(
    formatLocalIsoDate(new Date(day.getFullYear() - 1, day.getMonth(), day.getDate())),
  )
})

test('an expense that was submitted to Finance twice is counted once', async () => {
  const world = createWorld([team])
  const enter = (id: number) => applySignInToSession(world.use(session), { user: { id } })
  const total = async () => {
    enter(OWNER.id)
    const { totals } = (await sendRequest(world, 'GET /api/budget/team')).body
    return (totals as { total_minor: number }[])[0]?.total_minor ?? 0
  }
  const before = await total()
  const [, tom] = PEOPLE
  enter(tom.id)
  const { entries } = world.use(expenses)
  const { id } = entries.add({ amount: 1, category: 'Fuel' })
  for (const amount of [12, 12.5]) {
    enter(tom.id)
    entries.change(id, { amount })
    await sendRequest(world, 'POST /api/budget/team/submissions', { ids: [id] })
    expect((await total()) - before).toBe(amount * 100)
  }
})
