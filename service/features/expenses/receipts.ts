import { createHash } from 'node:crypto'
import { zipSync } from 'fflate'
import { dateFromNow } from '../../company/dates.ts'
import { pdf, sheetOf } from '../../company/pdf.ts'
import { toXml } from '../../company/xml.ts'
import { download } from '../../world/download.ts'
import { pageOf } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import expenses, { ALL, csvOf, daysOf, isSpent, listOf, type Expense } from './expenses.ts'
import { MATERIALS } from './sample.ts'

/** What the service has read from a receipt. The user checks it. */
interface Reading {
  vendor: string
  amount: number | null
  transaction_date: string
  category: string
  description: string
  currency: string
  warnings: string[]
}

interface Receipt {
  id: number
  user_id: number
  name: string
  status: 'draft' | 'saved'
  files: File[]
  extraction: Reading
  entry_id: number | null
  /** Fingerprint of the content of its files, to recognize duplicates. */
  print: string
}

const PAGE_SIZE = 24

export default function receipts(world: World) {
  const facts = world.use(session)
  const { entries, own, offer } = world.use(expenses)
  const table = world.table<Receipt>({
    item: 'receipt',
    blank: () => ({ user_id: facts.user.id, status: 'draft', entry_id: null, print: '' }),
    sort: (a, b) => dayOf(b).localeCompare(dayOf(a)) || b.id - a.id,
  })
  const dayOf = ({ entry_id, extraction }: Receipt) =>
    entries.find(entry_id)?.transaction_date ?? extraction.transaction_date
  for (const reading of DRAFTS) table.add(sampleOf(reading))
  for (const entry of own(ALL).filter(isSpent).slice(0, LINKED))
    table.add({ ...sampleOf(readingOf(entry)), status: 'saved', entry_id: entry.id })

  const find = (id: unknown) => {
    const receipt = table.get(id)
    if (receipt.user_id !== facts.user.id) throw refuse(404, 'This receipt no longer exists.')
    return receipt
  }
  const recordOf = ({ id, name, status, files, extraction, entry_id, print }: Receipt) => ({
    id,
    name,
    status,
    extraction,
    entry_id,
    entry: entries.find(entry_id) ?? null,
    files: files.map((file, index) => ({
      id: index + 1,
      name: file.name,
      mime: file.type,
      thumbnail_url: file.type === 'application/pdf' ? '' : address(id, index, 'preview'),
      preview_url: address(id, index, 'preview'),
      download_url: address(id, index, 'download'),
    })),
    duplicates: table
      .all()
      .filter((other) => print && other.print === print && other.id < id)
      .map((other) => ({ id: other.id })),
  })

  world.on('GET /api/budget/receipts', ({ query }) => {
    const { start, end } = daysOf(query)
    const wanted = (query.get('search') ?? '').trim().toLowerCase()
    const found = table.all().filter((receipt) => {
      const { vendor, category } = receipt.extraction
      const text = [receipt.name, vendor, category, entries.find(receipt.entry_id)?.vendor]
      return (
        receipt.user_id === facts.user.id &&
        dayOf(receipt) >= start &&
        dayOf(receipt) <= end &&
        text.join(' ').toLowerCase().includes(wanted)
      )
    })
    return { receipts: pageOf(found, query, PAGE_SIZE).rows.map(recordOf), total: found.length }
  })
  world.on('POST /api/budget/receipts', async ({ files }) => {
    const sent = files('files[]')
    const [first] = sent
    if (!first) throw refuse(422, 'Choose a photo or a PDF.')
    if (sent.some(({ type }) => !/^image\/|^application\/pdf$/.test(type)))
      throw refuse(422, 'Receipts are photos or PDFs.')
    const print = createHash('sha256')
    for (const file of sent) print.update(Buffer.from(await file.arrayBuffer()))
    const receipt = table.add({
      name: first.name,
      files: sent,
      extraction: readName(first.name),
      print: print.digest('hex'),
    })
    return { ...recordOf(receipt), notice: 'Check what was read before you save it.' }
  })
  world.on('GET /api/budget/receipts/:id', ({ params }) => recordOf(find(params.id)))
  world.on('DELETE /api/budget/receipts/:id', ({ params }) => {
    table.remove(find(params.id).id)
  })
  for (const kind of ['preview', 'download'] as const)
    world.on(`GET /api/budget/receipts/:id/files/:at/${kind}`, ({ params }) => {
      const file = table.get(params.id).files[Number(params.at)]
      if (!file) throw refuse(404, 'This file no longer exists.')
      if (kind === 'download') return download(file)
      return new Response(file, { headers: { 'Content-Type': file.type } })
    })

  world.on('POST /api/budget/receipts/:id/save', ({ params, json }) => {
    const receipt = find(params.id)
    const { entry_id, confirm_duplicate, currency, ...typed } = json<
      Expense & { entry_id: number; confirm_duplicate: boolean }
    >()
    if (receipt.status !== 'draft') throw refuse(409, 'This receipt is already saved.')
    const known = entry_id ? entries.get(entry_id) : undefined
    if (!known && currency !== 'USD')
      throw refuse(422, 'Only receipts in US dollars can create a new expense.')
    const isSame = (entry: Expense) =>
      entry.vendor === typed.vendor &&
      entry.amount === typed.amount &&
      entry.transaction_date === typed.transaction_date
    if (!known && !confirm_duplicate && own(ALL).some(isSame))
      throw refuse(
        422,
        'There’s already an expense with this merchant, date and total. If this is a separate purchase, say so below.',
      )
    const entry = known ?? entries.add({ ...typed, source: 'receipt' })
    table.change(receipt.id, { status: 'saved', entry_id: entry.id })
    return { success: true, message: 'Saved to My Expenses.' }
  })

  /** Exports the receipts of these expenses for bookkeeping. */
  const exportOf = async (format: string, listed: readonly Expense[]) => {
    const copies = table
      .all()
      .filter(({ entry_id }) => listed.some(({ id }) => id === entry_id))
      .flatMap(({ id, files }) => files.map((file) => ({ name: `${id}-${file.name}`, file })))
    const receiptOf = ({ id }: { id: number }) =>
      receiptsOf(id)
        .map((receipt) => `#${receipt}`)
        .join(', ') || 'missing'
    const missing_receipts = listed.filter((it) => receiptOf(it) === 'missing').length
    const list = csvOf('receipts.csv', listed, receiptOf)
    const file =
      format === 'zip'
        ? await zipOf([{ name: list.name, file: list }, ...copies])
        : format === 'pdf'
          ? pdf(
              'receipts.pdf',
              listOf(
                'Receipts',
                listed.map((it) => ({
                  ...it,
                  description: [it.description, `receipt ${receiptOf(it)}`]
                    .filter(Boolean)
                    .join(', '),
                })),
              ),
              ...(await Promise.all(copies.map(({ file: copy }) => sheetOf(copy)))),
            )
          : list
    return { ...offer(file), format, entries: listed.length, missing_receipts }
  }
  const receiptsOf = (entry: number) =>
    table
      .all()
      .filter(({ entry_id }) => entry_id === entry)
      .map(({ id }) => id)
  return { receiptsOf, exportOf }
}

const address = (id: number, at: number, kind: string) =>
  `/api/budget/receipts/${id}/files/${at}/${kind}`

async function zipOf(files: { name: string; file: File }[]): Promise<File> {
  const contents = await Promise.all(
    files.map(async ({ name, file }) => [name, new Uint8Array(await file.arrayBuffer())] as const),
  )
  const bytes = new Uint8Array(zipSync(Object.fromEntries(contents)))
  return new File([bytes], 'receipts.zip', { type: 'application/zip' })
}

/** Reads the file name "northyard 1,118.40.jpg". Nothing is read from the photo itself. */
function readName(name: string): Reading {
  const words = name.replace(/\.\w+$/, '')
  const amount = TOTAL.exec(words)?.[0]
  if (!amount) return reading('', null, 'Other', '', { warnings: [UNSEEN] })
  const vendor = words.replace(amount, '').trim()
  return reading(
    vendor.charAt(0).toUpperCase() + vendor.slice(1),
    Number(amount.replaceAll(/\D/g, '')) / 100,
    MATERIALS,
  )
}

/** Cameras and chats name photos after the time: "Image 2026-12-24 at 10.15.32" has no total. */
const TOTAL = /(?<!\d)(?<!\d[-.,:])\d+(?:[.,]\d{3})*[.,]\d{2}(?![-.,:]?\d)/

const UNSEEN =
  'The local service can’t see: enter what the receipt says, or name its file after it, such as “northyard 118.40.jpg”.'

const reading = (
  vendor: string,
  amount: number | null,
  category: string,
  description = '',
  more: Partial<Reading> = {},
): Reading => ({
  vendor,
  amount,
  category,
  description,
  transaction_date: dateFromNow(0),
  currency: 'USD',
  warnings: [],
  ...more,
})

/** Of 25 receipts, four still have to be reviewed. */
const LINKED = 21
const DRAFTS = [
  reading('Northyard', 42.6, MATERIALS, 'Downspout clips'),
  reading('Hotel Ribeira', 96, 'Other', 'Trade fair', { currency: 'EUR' }),
  reading('Calder Building', null, 'Tools', '', {
    warnings: ['The total is hard to read: it may be $118.40 or $113.40.'],
  }),
  reading('Harbor Café', 14.3, 'Meals', 'Coffee with Joan Milton'),
]

const readingOf = ({ vendor, amount, category, description, transaction_date }: Expense) =>
  reading(vendor ?? category, amount, category, description ?? '', { transaction_date })

const sampleOf = (extraction: Reading): Partial<Receipt> => {
  const name = `${extraction.vendor.toLowerCase().replaceAll(/\W+/g, '-')}.svg`
  return { name, extraction, files: [new File([drawn(extraction)], name, { type: SVG })] }
}

const SVG = 'image/svg+xml'

/** Draws a sales receipt. */
function drawn({ vendor, amount, currency, description, transaction_date }: Reading): string {
  const total = `${(amount ?? 118.4).toFixed(2)} ${currency}`
  const line = (y: number, text: string, size = 15) =>
    `<text x="30" y="${y}" font-size="${size}">${toXml(text)}</text>`
  return `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="420" viewBox="0 0 300 420" font-family="monospace" fill="#222">
<path d="M0 0h300v405l-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12z" fill="#fdfcf7"/>
${line(55, vendor, 22)}${line(85, transaction_date)}
<path d="M30 110h240M30 250h240" stroke="#999" stroke-dasharray="5 4"/>
${line(145, description || 'Goods')}${line(175, total)}${line(285, 'TOTAL', 20)}${line(315, total, 24)}
${line(365, 'Thank you!')}</svg>`
}
