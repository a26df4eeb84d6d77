/*
 * Checks imports of price lists, price books and templates, and the chat sentences that add to the
 * price book. Each test builds its own world and picks a company from it, so no state passes from
 * one test to the next. Requests go through the world’s routes and sentences through the
 * assistant; the assertions then look at the response or at the companies tables behind it.
 */
import { expect, test } from 'vitest'
import { askAssistant } from '../../assistant/askAssistant.ts'
import { makeFile } from '../../company/makeFile.ts'
import { sendRequest } from '../../world/sendRequest.ts'
import { createWorld, type World } from '../../world/world.ts'
import files from '../files/files.ts'
import catalogImport from './catalogImport.ts'
import companies from './companies.ts'
import companyTemplates from './companyTemplates.ts'

// The same two items in four layouts: a sheet with headings, a table in a document, lines with
// dots or a colon before the price, and decimal commas. All of them have to give the same rows.
test.each([
  ['prices.xlsx', 'Item,Price\nRidge vent,"$1,250.00"\nDrip edge,€4.20'],
  [
    'prices.docx',
    '# Prices of spring\n\n| Item | Price |\n| --- | --- |\n| Ridge vent | $1,250.00 |\n| Drip edge | €4.20 |',
  ],
  ['prices.pdf', 'Prices of spring\n\nRidge vent ..... $1,250.00\nDrip edge: €4.20'],
  ['prices.txt', 'Prices of spring\n\nRidge vent 1.250,00\nDrip edge: €4,20'],
])('the prices in %s can be imported', async (name, text) => {
  const world = createWorld([catalogImport])
  const { id: file } = world.use(files).add({ content: makeFile(name, text) })
  const [company] = world.use(companies).companies.all()
  const { body } = await sendRequest(
    world,
    `POST /api/companies/${company?.id}/catalog-import/prepare`,
    {
      source: 'files',
      file_ids: [file],
    },
  )
  const review = `GET /api/companies/${company?.id}/catalog-import/review?import_id=${String(body['import_id'])}`
  // The spreadsheet case starts a reading job, and the review shows no rows while that job runs.
  // Finishing the jobs first lets all four cases share one assertion.
  world.jobs.finishAll()
  // A dollar sign leaves the currency null, because it doesn’t say whose dollar it is; the euro
  // sign is enough for EUR.
  expect((await sendRequest(world, review)).body['rows']).toMatchObject([
    { name: 'Ridge vent', price: 1250, currency: null },
    { name: 'Drip edge', price: 4.2, currency: 'EUR' },
  ])
})

/**
 * Sends a real multipart form. The Request derives the content type and its boundary from the
 * FormData, so only the CSRF token is set as a header.
 */
const importCsv = (world: World, company: number | undefined, text: string, mode = 'append') => {
  const body = new FormData()
  body.set('csv_file', new File([text], 'book.csv'))
  body.set('import_mode', mode)
  const headers = { 'X-CSRF-TOKEN': world.csrfToken }
  const url = `http://local/admin/companies/${company}/products/import`
  return world.answer(new Request(url, { method: 'POST', headers, body }))
}

test('importing a price book file recognizes prices in different formats, and leaves unreadable ones empty', async () => {
  const world = createWorld([catalogImport])
  const [company] = world.use(companies).companies.all()
  // Prices with a comma are quoted, or the CSV reader would split them into two cells. “1.250” is
  // expected to be 1250 but “0.125” to stay a fraction, and “$48 - $60” gives its first price.
  const prices = [
    '$48',
    '"1,250.00"',
    '"€4,20"',
    '$48 - $60',
    '.5',
    '0.125',
    '1.250',
    'on request',
    '',
  ]
  const lines = prices.map((price, index) => `Piece ${index},${price}`)
  const answer = await importCsv(world, company?.id, `name,price\n${lines.join('\n')}`)
  const { products } = (await answer.json()) as { products: { name: string; price: number }[] }
  // The response lists the whole price book of the company, so products that don’t come from this
  // file are filtered out by name.
  const read = products.filter(({ name }) => name.startsWith('Piece')).map(({ price }) => price)
  expect(read).toEqual([48, 1250, 4.2, 48, 0.5, 0.125, 1250, null, null])
})

test('a rejected file leaves the price book unchanged', async () => {
  const world = createWorld([catalogImport])
  const { companies: table, products } = world.use(companies)
  const [company] = table.all()
  // The replace mode removes only products from earlier CSV imports, so there has to be one that
  // could get lost.
  await importCsv(world, company?.id, 'name,price\nRidge vent,12')
  const before = products.all()
  // The first row is valid and the second has no name. If the import deleted or added anything
  // before it had checked all rows, the comparison below would fail.
  const answer = await importCsv(world, company?.id, 'name,price\nDrip edge,4\n,16', 'replace')
  expect(answer.status).toBe(422)
  expect(products.all()).toEqual(before)
})

test('a template that is imported from a document contains the document’s text', async () => {
  const world = createWorld([companyTemplates])
  const text =
    'Terms of work\nWe begin at eight, and leave the yard clean.\nPayment\nWithin 14 days.'
  const { id } = world.use(files).add({ content: makeFile('terms.docx', text) })
  const [company] = world.use(companies).companies.all()
  const body = new FormData()
  body.set('file_id', String(id))
  const headers = { 'X-CSRF-TOKEN': world.csrfToken }
  const url = `http://local/api/companies/${company?.id}/document-templates/import`
  const answer = await world.answer(new Request(url, { method: 'POST', headers, body }))
  const { template } = (await answer.json()) as { template: { blocks: object[] } }
  // toMatchObject also compares the length of an array, so the template must have exactly six
  // blocks. An empty object accepts any block in its place.
  expect(template.blocks).toMatchObject([
    { config: { design_import: { mode: 'text' } } },
    {},
    {},
    { title: 'Terms of work', body: 'We begin at eight, and leave the yard clean.' },
    { title: 'Payment', body: 'Within 14 days.' },
    { block_type: 'signature' },
  ])
})

// The comma in “$1,250” must not end the price, which would save 1 instead of 1250. The const
// assertion keeps the table names as literal types, so they can index the companies feature.
test.each([
  ['Add a product: copper gutter, $1,250', 'products', { name: 'Copper gutter', price: 1250 }],
  ['Add a service: copper roof, from $12,500.50', 'services', { price_min: 12_500.5 }],
] as const)('“%s” saves the whole price', (text, table, expected) => {
  const world = createWorld([])
  askAssistant(world, text)
  // The record with the highest id is taken as the one that the sentence has just added.
  const [last] = world
    .use(companies)
    [table].all()
    .toSorted((a, b) => b.id - a.id)
  expect(last).toMatchObject(expected)
})
