/*
 * Stores the documents made for customers, answers requests to list, open, preview, change and
 * delete them, and offers createDocument to other features. Sections get IDs and become blocks,
 * the client's details are filled in, and the record is added before its HTML page is saved,
 * because the file's ID is written back to the record. One renderer serves the response, the
 * preview and the saved file, so the three agree. Requests for a single document first check that
 * it belongs to the company in the path.
 */
import { getRecipientFromBlocks } from '../../../src/panels/companies/documents/blocks/blocks.ts'
import { getFirstItemListTotal } from '../../../src/panels/companies/documents/blocks/pricing.ts'
import {
  readBlock,
  type LetterheadDetails,
  type DocumentBlock,
  type OpenDocument,
} from '../../../src/panels/companies/documents/records.ts'
import { formatDate } from '../../../src/lib/time.ts'
import { JOBS } from '../../company/company.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import files from '../files/files.ts'
import companies from './companies.ts'
import { renderDocumentHtml } from './documentHtml.ts'
import {
  buildSampleDocumentSections,
  getJobLineItems,
  createStarterSections,
  type Section,
} from './documentSample.ts'

export interface GeneratedDocument {
  id: number
  company_id: number
  template_id: number | null
  name: string
  doc_type: string
  doc_number: string | null
  status: 'draft' | 'final' | 'sent' | 'signed' | 'void'
  created_at: string
  generated_by_name: string | null
  /**
   * Placeholder values such as client_name and date. They also supply the recipient when the
   * blocks name none.
   */
  vars: Record<string, string>
  /** The sections of the document. Null for old documents, which have none. */
  blocks: DocumentBlock[] | null
  snapshot_source: string | null
  qv_file_id: number | null
}

/**
 * Documents from createDocument are numbered from here: Q-1045, Q-1046 and so on.
 */
const FIRST_NUMBER = 1045

/** Endpoints for documents that were created for customers, such as quotes and letters. */
export default function companyDocuments(world: World) {
  const { companies: table } = world.use(companies)
  const own = table.all().find(({ is_internal }) => is_internal)
  // Turns sections into blocks with new IDs and a sort order that goes up in tens: 10, 20, 30. The
  // where fields are spread last, so they replace an ID or order that a copied section already
  // has; two documents made from one template thus don't share block IDs.
  const toDocumentBlocks = (sections: Section[]): DocumentBlock[] =>
    sections.map((block, index) => {
      const id = world.nextId()
      const where = { id, editor_key: `section-${id}`, sort_order: (index + 1) * 10 }
      return readBlock({ ...block, ...where })!
    })

  const documents = world.table<GeneratedDocument>({
    item: 'document',
    // A function, so the creation time and the user can be read when it is called and not once
    // when the table is set up.
    blank: () => ({
      company_id: own?.id ?? 0,
      template_id: null,
      doc_number: null,
      status: 'draft',
      created_at: new Date().toISOString(),
      generated_by_name: world.use(session).user.name,
      vars: {},
      blocks: null,
      snapshot_source: null,
      qv_file_id: null,
    }),
    check: { name: (name) => !name?.trim() && 'Enter a document name.' },
    // Newest first. Comparing as text works because ISO dates in one format and time zone sort in
    // order of time.
    sort: (one, other) => other.created_at.localeCompare(one.created_at),
  })
  // An accepted quote becomes a signed contract, and others a sent estimate. The day the quote was
  // sent dates both the record and the page.
  for (const job of JOBS) {
    const { customer, quote } = job
    const sentAt = dateTimeFromNow(quote.sentIn)
    documents.add({
      name: `${job.name}, ${quote.number}`,
      doc_type: quote.status === 'accepted' ? 'contract' : 'estimate',
      doc_number: quote.number,
      status: quote.status === 'accepted' ? 'signed' : 'sent',
      created_at: sentAt,
      vars: getDocumentPlaceholderValues(customer, sentAt),
      blocks: fillInClientDetails(
        toDocumentBlocks(buildSampleDocumentSections(getJobLineItems(job))),
        customer,
      ),
    })
  }
  // Takes the first two jobs by position, so the order of JOBS decides whose details these samples
  // show.
  const [harbor, milton] = JOBS
  documents.add({
    name: 'Milton Bakery roof check',
    doc_type: 'estimate',
    doc_number: 'Q-1041',
    created_at: dateTimeFromNow(-12),
    vars: getDocumentPlaceholderValues(milton.customer, dateTimeFromNow(-12)),
    blocks: fillInClientDetails(
      toDocumentBlocks(
        buildSampleDocumentSections([
          { name: 'Roof inspection', unit: 'visit', price: 180, qty: 1 },
        ]),
      ),
      milton.customer,
    ),
  })
  documents.add({
    name: 'Harbor Street deposit',
    doc_type: 'invoice',
    doc_number: 'I-0212',
    status: 'void',
    created_at: dateTimeFromNow(-30),
    vars: getDocumentPlaceholderValues(harbor.customer, dateTimeFromNow(-30)),
    blocks: fillInClientDetails(
      toDocumentBlocks(createStarterSections('invoice')),
      harbor.customer,
    ),
    snapshot_source: 'reconstructed_from_template',
  })
  // Without blocks, this record gets null for html and editor when it is opened, and its preview
  // is refused with 404.
  documents.add({
    name: 'Letter of 2019',
    doc_type: 'letter',
    status: 'final',
    created_at: dateTimeFromNow(-2700),
  })

  const getLetterheadDetails = (companyId: number): Partial<LetterheadDetails> => {
    const { company_name, website, phone, email, address1, city, state, zip } = table.get(companyId)
    // Missing parts leave no stray separators: a full address ends in "city, state zip", and
    // without a city "state zip" remains.
    const place = [city, [state, zip].filter(Boolean).join(' ')].filter(Boolean).join(', ')
    return {
      name: company_name,
      website: website ?? '',
      phone: phone ?? '',
      email: email ?? '',
      address: [address1, place].filter(Boolean).join('\n'),
    }
  }
  /**
   * Returns the company's details for the preview of a document. Unlike a template, a document is
   * for a real customer, so it contains no sample prices.
   */
  const getDocumentPreviewData = (companyId: number) => ({
    company: getLetterheadDetails(companyId),
    currency: '$',
    has_data: false,
  })
  const renderGeneratedDocumentHtml = ({
    name,
    doc_type,
    doc_number,
    blocks,
    company_id,
    vars,
  }: GeneratedDocument) =>
    renderDocumentHtml({
      name,
      doc_type,
      blocks: blocks ?? [],
      preview: getDocumentPreviewData(company_id),
      meta: { doc_number, date: vars['date'] ?? '' },
    })
  /** Saves a document as an HTML page in My Files. If it already has one, the page is replaced. */
  function saveDocumentFile(document: GeneratedDocument): GeneratedDocument {
    const storedFiles = world.use(files)
    const content = new File([renderGeneratedDocumentHtml(document)], `${document.name}.html`, {
      type: 'text/html',
    })
    if (storedFiles.find(document.qv_file_id)) {
      storedFiles.change(document.qv_file_id, { content, title: document.name })
      return document
    }
    // Reached when the ID is null or its file is gone. The new ID is stored on the record, so
    // callers must go on with the returned document; the one they passed in may still have the old
    // ID.
    const { id } = storedFiles.add({ content, title: document.name, origin: 'outputs' })
    return documents.change(document.id, { qv_file_id: id })
  }

  // The recipient comes from the blocks, then from vars, and is null if both are empty. The total
  // is computed from the blocks as well, so it follows their prices.
  const toDocumentSummary = ({
    blocks,
    vars,
    snapshot_source: _,
    ...document
  }: GeneratedDocument) => {
    const { name, email } = getRecipientFromBlocks(blocks ?? [])
    return {
      ...document,
      recipient_name: name || vars['client_name'] || null,
      recipient_email: email || vars['client_email'] || null,
      total_amount: getFirstItemListTotal(blocks ?? []),
    }
  }
  const toDocumentResponse = (document: GeneratedDocument) => ({
    ...toDocumentSummary(document),
    html: document.blocks && renderGeneratedDocumentHtml(document),
    editor: document.blocks && {
      blocks: document.blocks,
      vars: document.vars,
      template: {
        id: document.template_id ?? 0,
        brand_name: table.get(document.company_id).company_name,
      },
      preview: getDocumentPreviewData(document.company_id),
      snapshot_source: document.snapshot_source,
    },
  })
  const getCompanyDocument = (params: { company: string; id: string }) => {
    const document = documents.get(params.id)
    if (document.company_id !== Number(params.company))
      throw refuse(404, 'This document no longer exists.')
    return document
  }

  // A missing, zero or non-numeric limit becomes undefined, and slice then returns all documents.
  // The company filter runs first, so a limit of 5 gives up to five of this company's documents.
  world.on('GET /api/companies/:company/generated-documents', ({ params, query }) => ({
    documents: documents
      .all()
      .filter(({ company_id }) => company_id === Number(params.company))
      .slice(0, Number(query.get('limit')) || undefined)
      .map(toDocumentSummary),
  }))
  world.on('GET /api/companies/:company/generated-documents/:id', ({ params }) => {
    const document = getCompanyDocument(params)
    // Sample documents get their file when they are opened for the first time.
    const hasFile = document.qv_file_id !== null || !document.blocks
    return { document: toDocumentResponse(hasFile ? document : saveDocumentFile(document)) }
  })
  /** Returns the document as a web page. The assistant's answers link to this page. */
  world.on('GET /api/companies/:company/generated-documents/:id/preview', ({ params }) => {
    const document = getCompanyDocument(params)
    if (!document.blocks) throw refuse(404, 'This document doesn’t have any pages.')
    return new Response(renderGeneratedDocumentHtml(document), {
      headers: { 'content-type': 'text/html' },
    })
  })
  world.on('PATCH /api/companies/:company/generated-documents/:id', ({ params, json }) => {
    const existing = getCompanyDocument(params)
    if (['sent', 'signed'].includes(existing.status))
      throw refuse(409, 'This document has been sent. Void it and create a new version.')
    // A missing name keeps the old one, but a missing doc_number becomes null. A missing status is
    // refused below.
    const { name = existing.name, doc_number = null, status, editor } = json<OpenDocument>()
    if (!['draft', 'final', 'void'].includes(status ?? '')) throw refuse(422, 'Choose a status.')
    // Without editor data the stored vars and blocks are kept. Blocks with an ID of 0 or less get
    // a new one from the world, and positive IDs stay.
    const document = documents.change(existing.id, {
      name,
      doc_number,
      status: status as GeneratedDocument['status'],
      vars: (editor?.vars ?? existing.vars) as Record<string, string>,
      blocks:
        (editor?.blocks ?? existing.blocks)?.map((block) => ({
          ...block,
          id: block.id > 0 ? block.id : world.nextId(),
        })) ?? null,
      snapshot_source: null,
    })
    return { document: toDocumentResponse(saveDocumentFile(document)) }
  })
  world.on('DELETE /api/companies/:company/generated-documents/:id', ({ params }) => {
    const { id, qv_file_id } = getCompanyDocument(params)
    // The lookup comes first because the ID can be null or the file already gone.
    if (world.use(files).find(qv_file_id)) world.use(files).remove(qv_file_id)
    documents.remove(id)
  })

  // Kept in memory for this world and not stored, so a new world starts at FIRST_NUMBER again.
  let lastNumber = FIRST_NUMBER
  return {
    documents,
    addIds: toDocumentBlocks,
    getCompany: getLetterheadDetails,
    /** Creates a document for a customer, together with its file. */
    createDocument(
      input: Pick<GeneratedDocument, 'company_id' | 'doc_type' | 'template_id'> & NewDocument,
    ) {
      const { client, blocks, title, ...rest } = input
      // The deep copy made by structuredClone keeps the new document independent of the template:
      // nested configs aren't shared, so later changes to one don't reach the other.
      const document = documents.add({
        ...rest,
        name: `${title} for ${client.name}`,
        doc_number: `Q-${lastNumber++}`,
        vars: getDocumentPlaceholderValues(client),
        blocks: fillInClientDetails(toDocumentBlocks(structuredClone(blocks)), client),
      })
      return toDocumentResponse(saveDocumentFile(document))
    },
  }
}

interface NewDocument {
  /**
   * Combined with the client: 'Estimate' and 'Joan Milton' give the name 'Estimate for Joan
   * Milton'.
   */
  title: string
  client: Client
  blocks: Section[]
}

interface Client {
  name: string
  address?: string
  email?: string
}

const getDocumentPlaceholderValues = (
  { name, address = '', email = '' }: Client,
  /** When the document was created. The page shows it as "Dec 14, 2026". */
  createdAt = new Date().toISOString(),
) => ({
  date: formatDate(createdAt),
  client_name: name,
  client_address: address,
  client_email: email,
})

/**
 * Writes the client into prepared_for of each party_block and keeps the block's other settings.
 * The blocks passed in aren't changed; the result is a new array that shares the untouched ones.
 * Without a party_block the client isn't added to the blocks at all.
 */
export const fillInClientDetails = (
  blocks: DocumentBlock[],
  { name, address = '', email = '' }: Client,
): DocumentBlock[] =>
  blocks.map((block) =>
    block.block_type === 'party_block'
      ? { ...block, config: { ...block.config, prepared_for: { name, address, email } } }
      : block,
  )
