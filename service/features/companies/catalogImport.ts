/*
 * Registers the routes that fill and tidy a company’s price book. A price list is first prepared
 * as a review, which the user can read again and then commit; only the commit writes to the
 * product and service tables. A CSV file in the template’s format skips the review and is saved at
 * once, provided all its rows pass the checks. Duplicates are listed, removed, and can be restored
 * through a cleanup id. Reviews and cleanups live in memory, within one call of catalogImport, and
 * revisions let the routes refuse decisions that were based on older data.
 */
import { createHash, randomUUID } from 'node:crypto'
import { parseAmount } from '../../company/numbers.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { readCsvRecords } from '../../world/csv.ts'
import { createDownloadResponse } from '../../world/download.ts'
import type { Job } from '../../world/job.ts'
import { refuse, type World } from '../../world/world.ts'
import files from '../files/files.ts'
import integrations from '../integrations/integrations.ts'
import companies, {
  getProductStats,
  type CompanyProduct,
  type CompanyService,
} from './companies.ts'

/**
 * One proposed item of a review. A null price means that the text had no readable number, and a
 * null currency that the text didn’t name one; both are settled at commit by getSellingPrice.
 */
interface Row {
  row_id: string
  name: string
  kind: 'service' | 'product'
  price: number | null
  price_range_min: null
  price_range_max: null
  currency: string | null
  unit: string
  price_role: 'selling' | 'supplier_cost' | 'unknown'
  description: string
  quote: string
  notes: string[]
}

/**
 * The state of one import on the server. The revision starts at 1 and rises with each commit.
 * “reading” isn’t a stored status: toImportResponse reports it while the job runs.
 */
interface Review {
  import_id: string
  company_id: number
  revision: number
  status: 'ready' | 'completed'
  /** The background job that reads the imported price list. Null if it isn't running. */
  job: Job | null
  rows: Row[]
  notes: string[]
  next_cursor: string | null
  receipt: object | null
}

/**
 * The body of a commit request. The type isn’t checked at run time, which is why the commit reads
 * row_ids with optional chaining and gives target_kind a default.
 */
interface Choice {
  import_id: string
  revision: number
  row_ids: string[]
  target_kind: 'as_detected' | Row['kind']
  use_cost_as_selling_price: boolean
  confirm_currency: 'USD'
}

const SNAPSHOT_PAGE = 50
const READING_MS = 5000

/** Imports products and services into the price book, and removes duplicates from it. */
export default function catalogImport(world: World) {
  const { companies: table, products, services } = world.use(companies)
  const storedFiles = world.use(files)
  const integrationService = world.use(integrations)
  const reviews: Review[] = []
  // Holds the removed products until their cleanup is undone. The key type is unknown because ids
  // are looked up straight from the request’s JSON.
  const cleanups = new Map<unknown, CompanyProduct[]>()

  // Looks the company up first, because the route parameter is a string and would not be strictly
  // equal to the numeric company_id. The filter returns a new array, so callers can remove
  // products while they loop over it.
  const getCompanyProducts = (companyId: string) => {
    const { id } = table.get(companyId)
    return products.all().filter((product) => product.company_id === id)
  }
  // Fingerprints the content of the book: a product that is added, removed, edited or moved gives
  // another value. Nothing has to be counted up when products change elsewhere.
  const getPricebookRevision = (book: CompanyProduct[]) =>
    createHash('sha1').update(JSON.stringify(book)).digest('hex').slice(0, 12)

  // Takes the job and the company id out of what the client gets. While the job runs, the fields
  // after the spread replace the real ones, so the rows stay hidden although they are already
  // stored.
  const toImportResponse = ({ job, company_id: _, ...review }: Review) =>
    job?.state === 'running'
      ? {
          ...review,
          rows: [],
          status: 'reading',
          background: true,
          progress: {
            completed_files: 0,
            total_files: 1,
            added: 0,
            skipped: 0,
            unfinished_files: 0,
          },
        }
      : review
  const getCatalogImportReview = (id: unknown) => {
    const review = reviews.find(({ import_id }) => import_id === id)
    if (!review) throw refuse(404, 'This import no longer exists.')
    return review
  }

  world.on('GET /api/companies/:company/catalog-import/sources', () => ({
    sources: integrationService.isConnected('jobnimbus')
      ? [{ id: 'jobnimbus', name: 'JobNimbus' }]
      : [],
  }))
  world.on('POST /api/companies/:company/catalog-import/prepare', async ({ params, json }) => {
    const {
      source,
      file_ids,
      cursor = '',
    } = json<{
      source: string
      file_ids: number[]
      cursor: string
    }>()
    const review: Review = {
      import_id: randomUUID(),
      company_id: table.get(params.company).id,
      revision: 1,
      status: 'ready',
      job: null,
      rows: [],
      notes: [],
      next_cursor: null,
      receipt: null,
    }
    if (source === 'files') {
      // Only the first file id is read.
      const { content, description } = storedFiles.get(file_ids?.[0])
      // The file’s description decides the role: one that starts with “From ” marks supplier
      // prices, which the commit won’t use as selling prices unless the user agrees.
      const isFromSupplier = /^From /.test(description ?? '')
      review.rows = parsePriceList(await extractFileText(content)).flatMap((line) =>
        toCatalogReviewRows(line, content.name, isFromSupplier ? 'supplier_cost' : 'selling'),
      )
      review.notes = isFromSupplier
        ? ['These are the prices you pay, not the ones you charge.']
        : []
      // The rows are complete at this point, so the job’s callback has nothing to do. The job only
      // makes the review count as “reading” until it ends.
      if (content.name.endsWith('.xlsx')) review.job = world.job(READING_MS, () => {})
    } else {
      const lines = CRM_PAGES[cursor]
      if (!lines) throw refuse(422, 'JobNimbus doesn’t have this page.')
      // Pages follow the order in which the keys are written. That holds for “0002” because of its
      // leading zeros; a key such as “2” would count as an array index and move to the front.
      const cursors = Object.keys(CRM_PAGES)
      review.rows = lines.flatMap((line) => toCatalogReviewRows(line, 'JobNimbus', 'selling'))
      // After the last page, the index is past the end and the cursor becomes null. Each page is a
      // review of its own, with its own import id.
      review.next_cursor = cursors[cursors.indexOf(cursor) + 1] ?? null
    }
    // Stored last, so a request that fails on a file or a cursor leaves no review behind.
    reviews.push(review)
    return { success: true, ...toImportResponse(review) }
  })
  world.on('GET /api/companies/:company/catalog-import/review', ({ params, query }) => {
    const id = query.get('import_id')
    // Reviews are appended as they are made, so the last match is the company’s newest. It is used
    // when the request names no import.
    const latest = reviews.findLast((review) => review.company_id === Number(params.company))
    if (!id && !latest) throw refuse(404, 'There’s no import to resume.')
    return toImportResponse(id ? getCatalogImportReview(id) : (latest as Review))
  })
  world.on('POST /api/companies/:company/catalog-import/commit', ({ params, json }) => {
    const choice = json<Choice>()
    const review = getCatalogImportReview(choice.import_id)
    const company_id = table.get(params.company).id
    // Since a commit raises the revision, sending the same request twice gives a 409 the second
    // time instead of a second import.
    if (review.revision !== choice.revision)
      throw refuse(
        409,
        'This review has changed since you opened it. Resume it to see the latest version.',
      )
    const selectedRows = review.rows.filter(({ row_id }) => choice.row_ids?.includes(row_id))
    const added: { kind: Row['kind']; id: number; record: CompanyProduct | CompanyService }[] = []
    const skipped: { name: string; reason: string }[] = []
    const unpriced: string[] = []
    // The tables are read again for each row, so a row also counts as known if an earlier row of
    // this commit had the same name. Names are compared without regard to case and within one
    // kind: a service doesn’t block a product of the same name.
    for (const row of selectedRows) {
      const { target_kind: requestedKind = 'as_detected' } = choice
      const kind = requestedKind === 'as_detected' ? row.kind : requestedKind
      const rows: { company_id: number; name: string }[] =
        kind === 'product' ? products.all() : services.all()
      const isKnown = rows.some(
        (existingRow) =>
          existingRow.company_id === company_id &&
          existingRow.name.toLowerCase() === row.name.toLowerCase(),
      )
      if (isKnown) {
        skipped.push({ name: row.name, reason: 'It’s already in your list.' })
        continue
      }
      const price = getSellingPrice(row, choice)
      // Warns only if there was a price that couldn’t be used, such as “EUR 4.20”. A row that came
      // without a price is added silently.
      if (price === null && row.price !== null)
        unpriced.push(`${row.name} was added without a price.`)
      const common = { company_id, name: row.name, description: row.description, unit: row.unit }
      // A product has a single price, while a service stores it as price_min. A service without a
      // price becomes a “reference” instead of a “fixed” one.
      const record =
        kind === 'product'
          ? products.add({ ...common, price, source: 'catalog_import' })
          : services.add({
              ...common,
              price_min: price,
              price_type: price === null ? 'reference' : 'fixed',
            })
      added.push({ kind, id: record.id, record })
    }
    const receipt = { added, skipped, warnings: unpriced }
    Object.assign(review, { status: 'completed', receipt, revision: review.revision + 1 })
    return { success: true, ...receipt }
  })

  world.on('GET /api/companies/:company/catalog-import/snapshot', ({ params, query }) => {
    const book = getCompanyProducts(params.company)
    // Computed from the whole book and not from the page, so all pages of an unchanged book carry
    // the same revision.
    const revision = getPricebookRevision(book)
    // Comes before the paging: a client that sends the current revision gets this short answer
    // even if it also sends “after”.
    if (query.get('revision') === revision) return { unchanged: true }
    // The cursor is the id of the last product received, which relies on the book being in
    // ascending order of ids.
    const rest = book.filter(({ id }) => id > Number(query.get('after') ?? 0))
    const page = rest.slice(0, SNAPSHOT_PAGE)
    // With 120 products, the pages hold 50, 50 and 20. The first two return their last id as the
    // cursor; the third has nothing after it and returns 0.
    return {
      unchanged: false,
      revision,
      stats: getProductStats(book),
      products: page,
      next_cursor: rest.length > page.length ? page.at(-1)?.id : 0,
    }
  })
  world.on('GET /api/companies/:company/catalog-import/duplicates', ({ params }) => {
    const book = getCompanyProducts(params.company)
    const groups = new Map<string, CompanyProduct[]>()
    for (const product of book) {
      // Products are duplicates if name and unit agree, apart from case and spacing: “Ridge  Vent”
      // per “Piece” and “ridge vent” per “piece” share the key “ridge vent piece”. The price isn’t
      // compared.
      const key = `${product.name} ${product.unit}`.toLowerCase().replaceAll(/\s+/g, ' ')
      groups.set(key, [...(groups.get(key) ?? []), product])
    }
    return {
      revision: getPricebookRevision(book),
      groups: [...groups]
        .filter(([, items]) => items.length > 1)
        .map(([key, items]) => ({ key, items })),
    }
  })
  world.on('POST /api/companies/:company/catalog-import/remove-duplicates', ({ params, json }) => {
    const { revision, remove_ids } = json<{ revision: string; remove_ids: number[] }>()
    const book = getCompanyProducts(params.company)
    // The client sends back the revision it got with the duplicates, so products are removed only
    // from the book that the user has looked at.
    if (revision !== getPricebookRevision(book))
      throw refuse(409, 'The products changed since you reviewed them. Review duplicates again.')
    // Ids that aren’t in this company’s book are ignored. The full records are kept, since the
    // undo needs them to add the products again.
    const gone = book.filter(({ id }) => remove_ids?.includes(id))
    for (const { id } of gone) products.remove(id)
    const cleanup_id = randomUUID()
    cleanups.set(cleanup_id, gone)
    return { success: true, cleanup_id, response: `${formatProductCount(gone)} removed.` }
  })
  world.on('POST /api/companies/:company/catalog-import/undo-cleanup', ({ json }) => {
    const id = json()['cleanup_id']
    const gone = cleanups.get(id)
    if (!gone) throw refuse(409, 'This cleanup was already undone.')
    // Forgotten before the products are added, so a second undo gets the 409 and can’t restore
    // them twice.
    cleanups.delete(id)
    for (const product of gone) products.add(product)
    return { success: true, response: `${formatProductCount(gone)} restored.` }
  })

  // The headings are the column names that the CSV import below reads. The quoted description
  // shows how to write a cell that contains a comma.
  world.on('GET /api/companies/products/import-template', () =>
    createDownloadResponse(
      new File(
        [
          'name,description,category,sku,price,unit\nChimney cap,"Steel, painted",Metal,CC-1,48,piece\n',
        ],
        'products.csv',
        { type: 'text/csv' },
      ),
    ),
  )
  world.on(
    'POST /admin/companies/:company/products/import',
    async ({ params, form, files: sent }) => {
      // Without an uploaded file there are no rows, which leads to the same refusal as a missing
      // “name” column.
      const [file] = sent('csv_file')
      const rows = file ? readCsvRecords(await extractFileText(file)) : []
      if (rows.length === 0 || !('name' in (rows[0] ?? {})))
        throw refuse(422, 'This file doesn’t have a “name” column. Start from the CSV template.')
      // If one row is invalid, import none of them.
      if (rows.some(({ name }) => !name))
        throw refuse(422, 'One of the rows doesn’t have a name, so nothing was imported.')
      // Has to stay below the checks, so that a refused file deletes nothing. Products that were
      // typed in or came from a catalog import have another source and are kept.
      if (form.get('import_mode') === 'replace')
        for (const { id, source } of getCompanyProducts(params.company))
          if (source === 'csv_import') products.remove(id)
      for (const { name, description = '', category = '', sku = '', price, unit = '' } of rows)
        products.add({
          company_id: table.get(params.company).id,
          source: 'csv_import',
          price: parsePrice(price),
          ...{ name: name ?? '', description, category, sku, unit },
        })
      const book = getCompanyProducts(params.company)
      return { success: true, products: book, product_stats: getProductStats(book) }
    },
  )
}

const formatProductCount = ({ length }: unknown[]) =>
  `${length} ${length === 1 ? 'product' : 'products'}`

/**
 * Parses a price list. In a spreadsheet, the headings name the columns. In any other text, each
 * line that ends with a number is an item with its price.
 */
export function parsePriceList(text: string): Record<string, string>[] {
  const rows = readCsvRecords(text)
  // One row with an item or a name is enough to treat the text as a table. Rows without either are
  // returned too, and toCatalogReviewRows drops them.
  if (rows.some((row) => row['item'] || row['name'])) return rows
  // The item ends before the run of spaces, dots, colons or bars, and the price must close the
  // line. “Ridge vent ..... $1,250.00” gives “Ridge vent” and “$1,250.00”; a heading such as
  // “Prices of spring” has no number and doesn’t match.
  const offers = text.matchAll(
    /^(.{0,79}?[^\s.:|])[\s.:|]+((?:[A-Z]{3}|[$€£])? ?(?:\d[\d.,]*)?\d)$/gm,
  )
  return Array.from(offers, ([, item = '', price = '']) => ({ item, price }))
}

/**
 * Parses a price: "$1,250.00" and "1.250,00 €" are both 1250. Of "$48 to $60", the first price is
 * used.
 */
function parsePrice(priceText = ''): number | null {
  // The match has to end with a digit, so the full stop in “48.” is left out. Text without digits,
  // such as “on request”, gives null.
  const [amount] = /[\d.,]*\d/.exec(priceText) ?? []
  return amount ? parseAmount(amount) : null
}

/**
 * The dollar sign is left out because several currencies use it. Such a price has no known
 * currency and needs the user’s confirmation to count as USD.
 */
const SIGNS: Record<string, string> = { '€': 'EUR', '£': 'GBP' }

/**
 * Converts a line of a price list to a row that the user can review. Returns an empty list if the
 * line has no name. The currency is only known if it is part of the price, as in "EUR 4.20".
 */
function toCatalogReviewRows(
  line: Record<string, string>,
  source: string,
  role: Row['price_role'],
): Row[] {
  const name = line['item'] || line['name'] || ''
  if (!name) return []
  const written = line['price'] ?? ''
  // A three-letter code in the price wins over a leading sign. The quote keeps all values of the
  // line, so the user can compare the row with its source.
  return [
    {
      row_id: randomUUID(),
      name,
      kind: line['kind'] === 'service' ? 'service' : 'product',
      price: parsePrice(written),
      price_range_min: null,
      price_range_max: null,
      currency: /[A-Z]{3}/.exec(written)?.[0] ?? SIGNS[written.trim().charAt(0)] ?? null,
      unit: line['unit'] ?? '',
      price_role: role,
      description: line['description'] ?? '',
      quote: `${source}: ${Object.values(line).join(', ')}`,
      notes: [],
    },
  ]
}

/**
 * Returns the price that customers pay for an imported item, or null if it is unknown. Prices in
 * other currencies are never converted, and the supplier's price is only used if the user agrees.
 */
function getSellingPrice({ price, price_role, currency }: Row, choice: Partial<Choice>) {
  // “USD 48” passes without a confirmation, “$48” needs confirm_currency, and “€48” gives null
  // whatever the user chose.
  const isOurs = currency === 'USD' || (currency === null && choice.confirm_currency === 'USD')
  const isSelling = price_role === 'selling' || choice.use_cost_as_selling_price
  return isOurs && isSelling ? price : null
}

/** Pages of the sample catalog in the CRM, by their cursors. */
const CRM_PAGES: Record<string, Record<string, string>[]> = {
  '': [
    { item: 'Roof wash', price: 'USD 320', unit: 'visit', kind: 'service' },
    { item: 'Chimney cap', price: 'USD 48', unit: 'piece' },
  ],
  '0002': [{ item: 'Attic insulation', price: 'USD 2.10', unit: 'foot' }],
}
