/*
 * Keeps receipts in a table and serves the routes to list, upload, show, delete and save them, and
 * builds the export for bookkeeping. An upload becomes a draft whose data is read from its file
 * name. Saving links that draft to an expense, either an existing one or a new one made from the
 * submitted fields. The link in `entry_id` then decides a receipt's date, part of its search text
 * and which expenses count as having a receipt. Sample receipts go into the table before the
 * routes are registered.
 */
import { createHash } from 'node:crypto'
import { zipSync } from 'fflate'
import { dateFromNow } from '../../company/dates.ts'
import { createPdf, convertFileToPdfContent } from '../../company/pdf.ts'
import { escapeXml } from '../../company/xml.ts'
import { createDownloadResponse } from '../../world/download.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import expenses, {
  ALL,
  createExpensesCsvFile,
  getRequestedDateRange,
  isExpense,
  formatExpenseList,
  type Expense,
} from './expenses.ts'
import { MATERIALS } from './sample.ts'

/** What the service has read from a receipt. The user checks it before it is saved. */
interface ReceiptData {
  vendor: string
  /**
   * Null means that no total could be read, which is different from a total of zero.
   */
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
  /**
   * The order matters: a file's position in this array is the `:at` part of its URL.
   */
  files: File[]
  extraction: ReceiptData
  /**
   * Stays null while the receipt is a draft. The save route sets it together with the status.
   */
  entry_id: number | null
  /** Hash of the receipt's files, to recognize duplicates. */
  print: string
}

/**
 * The 21 linked samples and 4 drafts make 25, so a user with enough expenses gets a second page.
 */
const PAGE_SIZE = 24

export default function receipts(world: World) {
  const currentSession = world.use(session)
  const { entries, getOwnExpenses, createDownloadLink } = world.use(expenses)
  const table = world.table<Receipt>({
    item: 'receipt',
    // An upload leaves these fields out and relies on the defaults. Samples keep the empty
    // `print`, which excludes them from the duplicate search.
    blank: () => ({ user_id: currentSession.user.id, status: 'draft', entry_id: null, print: '' }),
    // Newest first. Receipts of the same day fall back to the higher id, so the latest upload
    // comes first.
    sort: (a, b) => getReceiptDate(b).localeCompare(getReceiptDate(a)) || b.id - a.id,
  })
  // The date of the linked expense wins over the date read from the receipt, so changing the
  // expense also moves its receipt in the list and in date filters.
  const getReceiptDate = ({ entry_id, extraction }: Receipt) =>
    entries.find(entry_id)?.transaction_date ?? extraction.transaction_date
  for (const reading of DRAFTS) table.add(createSampleReceipt(reading))
  // Income is filtered out before the slice, so it doesn't use up any of the linked samples.
  for (const entry of getOwnExpenses(ALL).filter(isExpense).slice(0, LINKED_RECEIPTS))
    table.add({ ...createSampleReceipt(toReceiptData(entry)), status: 'saved', entry_id: entry.id })

  // A receipt of another user gets a 404, as if it didn't exist. The routes that show, delete and
  // save a receipt go through this check.
  const getOwnReceipt = (id: unknown) => {
    const receipt = table.get(id)
    if (receipt.user_id !== currentSession.user.id)
      throw refuse(404, 'This receipt no longer exists.')
    return receipt
  }
  // Builds what the client sees. File ids count from 1, but the URLs use the index from 0.
  // Duplicates are limited to lower ids, so if receipts 30 and 31 hold the same files, 31 points
  // to 30 and 30 lists nothing.
  const toReceiptResponse = ({
    id,
    name,
    status,
    files,
    extraction,
    entry_id,
    print,
  }: Receipt) => ({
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
      thumbnail_url: file.type === 'application/pdf' ? '' : getReceiptFileUrl(id, index, 'preview'),
      preview_url: getReceiptFileUrl(id, index, 'preview'),
      download_url: getReceiptFileUrl(id, index, 'download'),
    })),
    duplicates: table
      .all()
      .filter((other) => print && other.print === print && other.id < id)
      .map((other) => ({ id: other.id })),
  })

  world.on('GET /api/budget/receipts', ({ query }) => {
    const { start, end } = getRequestedDateRange(query)
    // Without a search this is an empty string, which every text includes, so the filter then
    // depends on user and dates alone.
    const searchText = (query.get('search') ?? '').trim().toLowerCase()
    const matches = table.all().filter((receipt) => {
      const { vendor, category } = receipt.extraction
      // Includes the vendor of the linked expense, which may differ from the one on the receipt. A
      // missing vendor joins as an empty string.
      const text = [receipt.name, vendor, category, entries.find(receipt.entry_id)?.vendor]
      return (
        receipt.user_id === currentSession.user.id &&
        getReceiptDate(receipt) >= start &&
        getReceiptDate(receipt) <= end &&
        text.join(' ').toLowerCase().includes(searchText)
      )
    })
    // The total counts the matches before paging, so the client can work out how many pages there
    // are.
    return {
      receipts: paginate(matches, query, PAGE_SIZE).rows.map(toReceiptResponse),
      total: matches.length,
    }
  })
  world.on('POST /api/budget/receipts', async ({ files }) => {
    const sent = files('files[]')
    const [first] = sent
    if (!first) throw refuse(422, 'Choose a photo or a PDF.')
    // One file of another type rejects the whole upload, before anything is stored.
    if (sent.some(({ type }) => !/^image\/|^application\/pdf$/.test(type)))
      throw refuse(422, 'Receipts are photos or PDFs.')
    // Hashes the contents of all files in the order sent, without their names. A renamed copy
    // therefore still counts as a duplicate, but the same files in another order don't.
    const fingerprint = createHash('sha256')
    for (const file of sent) fingerprint.update(Buffer.from(await file.arrayBuffer()))
    // Several files form one receipt, and the name of the first one supplies both the receipt's
    // name and the data read from it.
    const receipt = table.add({
      name: first.name,
      files: sent,
      extraction: parseReceiptFileName(first.name),
      print: fingerprint.digest('hex'),
    })
    return { ...toReceiptResponse(receipt), notice: 'Check what was read before you save it.' }
  })
  world.on('GET /api/budget/receipts/:id', ({ params }) =>
    toReceiptResponse(getOwnReceipt(params.id)),
  )
  // Removes the receipt alone. A linked expense stays, and counts as missing a receipt if it has
  // no other.
  world.on('DELETE /api/budget/receipts/:id', ({ params }) => {
    table.remove(getOwnReceipt(params.id).id)
  })
  for (const kind of ['preview', 'download'] as const)
    world.on(`GET /api/budget/receipts/:id/files/:at/${kind}`, ({ params }) => {
      // An index that is out of range or not a number gives undefined, which leads to the 404
      // below.
      const file = table.get(params.id).files[Number(params.at)]
      if (!file) throw refuse(404, 'This file no longer exists.')
      if (kind === 'download') return createDownloadResponse(file)
      return new Response(file, { headers: { 'Content-Type': file.type } })
    })

  world.on('POST /api/budget/receipts/:id/save', ({ params, json }) => {
    const receipt = getOwnReceipt(params.id)
    // Takes the control fields and the currency out, so that `fields` holds just what goes into a
    // new expense.
    const { entry_id, confirm_duplicate, currency, ...fields } = json<
      Expense & { entry_id: number; confirm_duplicate: boolean }
    >()
    if (receipt.status !== 'draft') throw refuse(409, 'This receipt is already saved.')
    // Without an `entry_id` the save creates a new expense, and the currency and duplicate checks
    // below apply. Linking to an existing expense skips both.
    const existing = entry_id ? entries.get(entry_id) : undefined
    if (!existing && currency !== 'USD')
      throw refuse(422, 'Only receipts in US dollars can create a new expense.')
    // Vendor, total and date must all be equal. Two fuel stops on one day with different totals
    // are not duplicates.
    const isDuplicateExpense = (entry: Expense) =>
      entry.vendor === fields.vendor &&
      entry.amount === fields.amount &&
      entry.transaction_date === fields.transaction_date
    if (!existing && !confirm_duplicate && getOwnExpenses(ALL).some(isDuplicateExpense))
      throw refuse(
        422,
        'There’s already an expense with this merchant, date, and total. If this is a separate purchase, say so below.',
      )
    // The expense has to exist first, because the receipt stores its id. An existing expense is
    // linked as it is, and the submitted fields are not applied to it.
    const entry = existing ?? entries.add({ ...fields, source: 'receipt' })
    table.change(receipt.id, { status: 'saved', entry_id: entry.id })
    return { success: true, message: 'Saved to My Expenses.' }
  })

  /** Exports the receipts that belong to these expenses, for bookkeeping. */
  const createReceiptsExport = async (format: string, exportedExpenses: readonly Expense[]) => {
    // The receipt id in front keeps names apart in the zip: two receipts with a “northyard.svg”
    // become “5-northyard.svg” and “9-northyard.svg”.
    const copies = table
      .all()
      .filter(({ entry_id }) => exportedExpenses.some(({ id }) => id === entry_id))
      .flatMap(({ id, files }) => files.map((file) => ({ name: `${id}-${file.name}`, file })))
    // Gives “#5, #9” for an expense with two receipts. With none, the join is empty and becomes
    // “missing”, a word that the count below compares with, so change both together.
    const formatReceiptNumbers = ({ id }: { id: number }) =>
      getReceiptIds(id)
        .map((receipt) => `#${receipt}`)
        .join(', ') || 'missing'
    const missing_receipts = exportedExpenses.filter(
      (it) => formatReceiptNumbers(it) === 'missing',
    ).length
    const list = createExpensesCsvFile('receipts.csv', exportedExpenses, formatReceiptNumbers)
    // A zip holds the CSV list and the copies, a PDF holds the list followed by the copies, and
    // any other format returns the CSV list alone.
    const file =
      format === 'zip'
        ? await createReceiptsZip([{ name: list.name, file: list }, ...copies])
        : format === 'pdf'
          ? createPdf(
              'receipts.pdf',
              formatExpenseList(
                'Receipts',
                exportedExpenses.map((it) => ({
                  ...it,
                  description: [it.description, `receipt ${formatReceiptNumbers(it)}`]
                    .filter(Boolean)
                    .join(', '),
                })),
              ),
              ...(await Promise.all(copies.map(({ file: copy }) => convertFileToPdfContent(copy)))),
            )
          : list
    return {
      ...createDownloadLink(file),
      format,
      entries: exportedExpenses.length,
      missing_receipts,
    }
  }
  // Several receipts can belong to one expense, so this returns a list, which is empty if there is
  // none.
  const getReceiptIds = (expenseId: number) =>
    table
      .all()
      .filter(({ entry_id }) => entry_id === expenseId)
      .map(({ id }) => id)
  return { getReceiptIds, createExport: createReceiptsExport }
}

const getReceiptFileUrl = (receiptId: number, fileIndex: number, kind: string) =>
  `/api/budget/receipts/${receiptId}/files/${fileIndex}/${kind}`

async function createReceiptsZip(files: { name: string; file: File }[]): Promise<File> {
  // Entries are keyed by name, so names have to be unique: with two equal names, the later file
  // would replace the earlier one.
  const contents = await Promise.all(
    files.map(async ({ name, file }) => [name, new Uint8Array(await file.arrayBuffer())] as const),
  )
  const bytes = new Uint8Array(zipSync(Object.fromEntries(contents)))
  return new File([bytes], 'receipts.zip', { type: 'application/zip' })
}

/**
 * Reads the vendor and the amount from a file name such as "northyard 1,118.40.jpg". The local
 * service can't read the photo itself.
 */
function parseReceiptFileName(name: string): ReceiptData {
  const words = name.replace(/\.\w+$/, '')
  // In “Image 2026-12-24 at 10.15.32”, “10.15” fails because another group of digits follows, and
  // “15.32” fails because one precedes it.
  const amount = TOTAL.exec(words)?.[0]
  if (!amount) return createReceiptData('', null, 'Other', '', { warnings: [UNREADABLE_MESSAGE] })
  const vendor = words.replace(amount, '').trim()
  // The pattern guarantees two decimals, so dropping every separator leaves cents: “1,118.40”
  // becomes 111840 and then 1118.4. This works for “1.118,40” too.
  return createReceiptData(
    vendor.charAt(0).toUpperCase() + vendor.slice(1),
    Number(amount.replaceAll(/\D/g, '')) / 100,
    MATERIALS,
  )
}

/**
 * Matches the amount in the file name of a receipt. Cameras name photos after the time, so "Image
 * 2026-12-24 at 10.15.32" must not match.
 */
const TOTAL = /(?<!\d)(?<!\d[-.,:])\d+(?:[.,]\d{3})*[.,]\d{2}(?![-.,:]?\d)/

const UNREADABLE_MESSAGE =
  'The local service can’t read images. Enter the details yourself, or include them in the file name, such as “northyard 118.40.jpg”.'

/**
 * `extraFields` is spread last and so overrides the defaults, such as today's date, US dollars and
 * no warnings.
 */
const createReceiptData = (
  vendor: string,
  amount: number | null,
  category: string,
  description = '',
  extraFields: Partial<ReceiptData> = {},
): ReceiptData => ({
  vendor,
  amount,
  category,
  description,
  transaction_date: dateFromNow(0),
  currency: 'USD',
  warnings: [],
  ...extraFields,
})

/**
 * Number of sample receipts that already belong to an expense. The user still has to review four
 * more receipts.
 */
const LINKED_RECEIPTS = 21
/**
 * Built while the module loads, so it has to stay below `createReceiptData`. The euro draft can't
 * create a new expense, because the save route demands dollars for that.
 */
const DRAFTS = [
  createReceiptData('Northyard', 42.6, MATERIALS, 'Downspout clips'),
  createReceiptData('Hotel Ribeira', 96, 'Other', 'Trade fair', { currency: 'EUR' }),
  createReceiptData('Calder Building', null, 'Tools', '', {
    warnings: ['The total is hard to read. It could be $118.40 or $113.40.'],
  }),
  createReceiptData('Harbor Café', 14.3, 'Meals', 'Coffee with Joan Milton'),
]

/**
 * Falls back to the category because the vendor becomes the file name and the heading of the drawn
 * receipt.
 */
const toReceiptData = ({ vendor, amount, category, description, transaction_date }: Expense) =>
  createReceiptData(vendor ?? category, amount, category, description ?? '', { transaction_date })

const createSampleReceipt = (extraction: ReceiptData): Partial<Receipt> => {
  // “Quay Road Fuel” becomes “quay-road-fuel.svg”.
  const name = `${extraction.vendor.toLowerCase().replaceAll(/\W+/g, '-')}.svg`
  return {
    name,
    extraction,
    files: [new File([renderReceiptSvg(extraction)], name, { type: SVG })],
  }
}

const SVG = 'image/svg+xml'

/** Renders a sample receipt as an SVG image. */
function renderReceiptSvg({
  vendor,
  amount,
  currency,
  description,
  transaction_date,
}: ReceiptData): string {
  // A draft without an amount is drawn with 118.40, one of the two totals that its warning offers.
  const total = `${(amount ?? 118.4).toFixed(2)} ${currency}`
  // Without escaping, the ampersand in a vendor such as “Paper & Ink” would make the SVG invalid.
  const renderSvgText = (y: number, text: string, size = 15) =>
    `<text x="30" y="${y}" font-size="${size}">${escapeXml(text)}</text>`
  return `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="420" viewBox="0 0 300 420" font-family="monospace" fill="#222">
<path d="M0 0h300v405l-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12-15 12-15-12z" fill="#fdfcf7"/>
${renderSvgText(55, vendor, 22)}${renderSvgText(85, transaction_date)}
<path d="M30 110h240M30 250h240" stroke="#999" stroke-dasharray="5 4"/>
${renderSvgText(145, description || 'Goods')}${renderSvgText(175, total)}${renderSvgText(285, 'TOTAL', 20)}${renderSvgText(315, total, 24)}
${renderSvgText(365, 'Thank you!')}</svg>`
}
