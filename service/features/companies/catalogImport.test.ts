import { expect, test } from 'vitest'
import { makeFile } from '../../company/makeFile.ts'
import { ask } from '../../world/ask.ts'
import { createWorld } from '../../world/world.ts'
import files from '../files/files.ts'
import catalogImport from './catalogImport.ts'
import companies from './companies.ts'

test.each([
  ['prices.xlsx', 'Item,Price\nRidge vent,"$1,250.00"\nDrip edge,€4.20'],
  [
    'prices.docx',
    '# Prices of spring\n\n| Item | Price |\n| --- | --- |\n| Ridge vent | $1,250.00 |\n| Drip edge | €4.20 |',
  ],
  ['prices.pdf', 'Prices of spring\n\nRidge vent ..... $1,250.00\nDrip edge: €4.20'],
])('the prices in %s can be taken over', async (name, text) => {
  const world = createWorld([catalogImport])
  const { id: file } = world.use(files).add({ content: makeFile(name, text) })
  const [company] = world.use(companies).companies.all()
  const { body } = await ask(world, `POST /api/companies/${company?.id}/catalog-import/prepare`, {
    source: 'files',
    file_ids: [file],
  })
  const review = `GET /api/companies/${company?.id}/catalog-import/review?import_id=${String(body['import_id'])}`
  world.jobs.finishAll()
  expect((await ask(world, review)).body['rows']).toMatchObject([
    { name: 'Ridge vent', price: 1250, currency: null },
    { name: 'Drip edge', price: 4.2, currency: 'EUR' },
  ])
})
