/*
 * Manages the templates of a company and turns them into documents for clients. A template is
 * mostly an ordered list of blocks, and its design is stored in the config of its `brand_header`
 * block. The routes look up the template through a check of its company, build a new list of
 * blocks, save it, and answer with the full template. Previews and generated documents start from
 * the same blocks, but fill in a client without changing the template. The helpers at the end
 * split imported text into sections and rebuild a design from form fields.
 */
import { sortBlocksByIds } from '../../../src/panels/companies/documents/blocks/blocks.ts'
import {
  ARTWORK_SLOTS,
  readDocumentDesign,
} from '../../../src/panels/companies/documents/page/design.ts'
import { readValidDesignFields } from '../../../src/panels/companies/documents/page/readDesign.ts'
import type { DocumentBlock } from '../../../src/panels/companies/documents/records.ts'
import {
  getBlockTypeDetails,
  formatTodayForDocument,
  getDocumentTypeLabel,
} from '../../../src/panels/companies/documents/vocabulary.ts'
import { CUSTOMERS } from '../../company/company.ts'
import { LOGO_PICTURE } from '../../company/photo.ts'
import { extractFileText } from '../../company/extractFileText.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type World } from '../../world/world.ts'
import fonts from '../creatives/fonts.ts'
import contacts, { getContactName } from '../contacts/contacts.ts'
import items from '../creatives/items.ts'
import files from '../files/files.ts'
import people from '../users/people.ts'
import companies from './companies.ts'
import companyClauses from './documentClauses.ts'
import { renderDocumentHtml } from './documentHtml.ts'
import {
  createBlankTemplateSections,
  FONTS,
  createDocumentSection,
  createStarterSections,
  TEMPLATES,
  type Section,
} from './documentSample.ts'
import companyDocuments, { fillInClientDetails } from './documents.ts'

interface Template {
  id: number
  company_id: number
  name: string
  doc_type: string
  status: string
  /**
   * At most one template per company should have this. It is separate from
   * `company_brand_default`, which marks the template whose design is copied to new ones.
   */
  is_default: 0 | 1
  default_config: { company_brand_default?: boolean }
  blocks: DocumentBlock[]
}

/**
 * What is known about the client when a template is previewed or made into a document. `tier`
 * matters only for blocks with tiered options.
 */
interface Order {
  client_name: string
  client_address: string
  client_email: string
  tier: string | null
}

/** Endpoints for the templates from which a company creates documents, such as quotes. */
export default function companyTemplates(world: World) {
  const { companies: table, products, services } = world.use(companies)
  const { addIds, getCompany, createDocument } = world.use(companyDocuments)
  const clauses = world.use(companyClauses)
  // Read once during setup, and used only as the default company of a template. The routes that
  // create templates set the company themselves.
  const own = table.all().find(({ is_internal }) => is_internal)
  // The sections of the samples are cloned so that stored blocks don't share objects with the
  // constants.
  const templates = world.table<Template>({
    item: 'template',
    blank: {
      company_id: own?.id ?? 0,
      status: 'draft',
      is_default: 0,
      default_config: {},
      blocks: [],
    },
    sample: TEMPLATES.map(({ sections, ...template }) => ({
      ...template,
      is_default: template.is_default as 0 | 1,
      blocks: addIds(structuredClone(sections)),
    })),
    check: { name: (name) => !name?.trim() && 'Give the template a name.' },
  })

  /** Returns the products and services with a price, because quotes can't include any others. */
  const getPricebook = (companyId: string | number) => {
    // The id is text when it comes from a path and a number when it comes from a template, so it
    // is converted before comparing.
    const belongsToCompany = ({ company_id }: { company_id: number }) =>
      company_id === Number(companyId)
    // A price of 0 is treated like a missing one, because both are falsy. Services have no single
    // price, so their minimum is used.
    return {
      products: products
        .all()
        .filter(
          (product) => belongsToCompany(product) && product.status === 'active' && product.price,
        )
        .map(({ id, name, price, unit }) => ({ id, name, price: price ?? 0, unit })),
      services: services
        .all()
        .filter((service) => belongsToCompany(service) && service.is_active && service.price_min)
        .map(({ id, name, price_min, unit }) => ({ id, name, price: price_min, unit })),
    }
  }
  // Uses up to three real products as sample lines, one of each. Prices of 40, 60 and 100 give a
  // subtotal of 200.
  const getTemplatePreviewData = (companyId: number) => {
    const lines = getPricebook(companyId)
      .products.slice(0, 3)
      .map((product) => ({ ...product, qty: 1 }))
    return {
      company: getCompany(companyId),
      currency: '$',
      line_items: lines,
      tiers: ['Good', 'Better', 'Best'].flatMap((name, index) => {
        // Each tier shows the line at the same position. With only two products there is no 'Best'
        // tier, and 'Better' is still the recommended one.
        const item = lines[index]
        return item ? [{ name, item: item.name, price: item.price, recommended: index === 1 }] : []
      }),
      has_data: lines.length > 0,
      subtotal: lines.reduce((sum, { price }) => sum + Number(price), 0),
    }
  }
  // Leaves out the blocks, which a list of templates only needs to count.
  const toTemplateSummary = ({ blocks, company_id, ...template }: Template) => ({
    ...template,
    block_count: blocks.length,
    brand_name: table.get(company_id).company_name,
  })
  // A template has no document number of its own, so `doc_number` is null.
  const toTemplateDetails = (template: Template) => ({
    ...toTemplateSummary(template),
    blocks: template.blocks,
    preview: getTemplatePreviewData(template.company_id),
    document_meta: { doc_number: null, date: formatTodayForDocument() },
  })
  const createTemplateResponse = (template: Template) => ({ template: toTemplateDetails(template) })
  // An id alone would also find a template of another company, so the company in the path has to
  // match. The routes for a single template all start with this lookup.
  const getCompanyTemplate = ({ company, id }: { company: string; id: string }) => {
    const template = templates.get(id)
    if (template.company_id !== Number(company))
      throw refuse(404, 'This template no longer exists.')
    return template
  }
  // Returns undefined if the company hasn't chosen a style, so callers have to handle that.
  const getDefaultStyleTemplate = (companyId: string) =>
    templates
      .all()
      .find(
        ({ company_id, default_config }) =>
          company_id === Number(companyId) && default_config.company_brand_default,
      )
  const root = '/api/companies/:company/document-templates'

  // Templates with a status other than active or draft are included only in the total.
  world.on(`GET ${root}`, ({ params }) => {
    const all = templates.all().filter(({ company_id }) => company_id === Number(params.company))
    const countTemplatesWithStatus = (status: string) =>
      all.filter((template) => template.status === status).length
    return {
      templates: all.map(toTemplateSummary),
      stats: {
        total: all.length,
        active: countTemplatesWithStatus('active'),
        draft: countTemplatesWithStatus('draft'),
      },
    }
  })
  world.on(`POST ${root}`, ({ params, json }) => {
    const {
      doc_type = 'other',
      mode,
      name,
    } = json<{ doc_type: string; mode: string; name: string }>()
    // The clone keeps the stored blocks separate from the sections that the sample functions
    // return.
    const blocks = addIds(
      structuredClone(
        mode === 'blank' ? createBlankTemplateSections() : createStarterSections(doc_type),
      ),
    )
    // If the company has a default style, its design is copied into the new template. Later
    // changes to that style don't reach this copy.
    const style = getDefaultStyleTemplate(params.company)
    return createTemplateResponse(
      templates.add({
        company_id: table.get(params.company).id,
        doc_type,
        name: name ?? `${getDocumentTypeLabel(doc_type)} Starter`,
        blocks: style ? applyDesignToBrandHeader(blocks, readDocumentDesign(style.blocks)) : blocks,
      }),
    )
  })
  world.on(`POST ${root}/import`, async ({ params, form, files: sent }) => {
    const storedFiles = world.use(files)
    const [file] = sent('file')
    // The document is either a stored file or a new upload. An upload is stored first, because its
    // id is recorded in the template below.
    const source = form.has('file_id')
      ? storedFiles.get(form.get('file_id'))
      : file && storedFiles.add({ content: file })
    if (!source) throw refuse(422, { error: 'Choose a document first.' })
    const { name } = source.content
    // Accepts .pdf, .doc and .docx in upper or lower case. Only the name is tested, not the
    // content.
    if (!/\.(pdf|docx?)$/i.test(name))
      throw refuse(422, { error: 'Only PDF and Word documents can become templates.' })
    const sections = splitIntoSections(await extractFileText(source.content))
    const starter = createStarterSections('estimate')
    // The imported sections go between the first three starter sections and the last one. If no
    // text was found, the whole starter is used, so the template is never empty.
    const blocks = addIds(
      structuredClone(
        sections.length > 0 ? [...starter.slice(0, 3), ...sections, ...starter.slice(-1)] : starter,
      ),
    )
    // The first block records where the import came from and what was left out. It can be changed
    // directly, because the blocks aren't stored until `templates.add` below.
    const letterhead = blocks[0]!
    letterhead.config = {
      ...letterhead.config,
      design_import: {
        source_file_id: source.id,
        mode: 'text',
        pages: [],
        limitations: [
          sections.length > 0
            ? 'Only the text was imported. You can add images, colors, and tables here.'
            : 'We couldn’t read any text in it, so only its name was imported.',
        ],
      },
    }
    // Only the last extension is removed, so 'Spring.final.pdf' becomes 'Spring.final'.
    return createTemplateResponse(
      templates.add({
        company_id: Number(params.company),
        name: name.replace(/\.\w+$/, ''),
        doc_type: 'estimate',
        blocks,
      }),
    )
  })
  world.on(`GET ${root}/:id`, ({ params }) => createTemplateResponse(getCompanyTemplate(params)))
  world.on(`DELETE ${root}/:id`, ({ params }) => {
    templates.remove(getCompanyTemplate(params).id)
  })
  world.on(`POST ${root}/:id`, ({ params, json }) => {
    // Comes first, so that a template of another company is refused before any default is cleared.
    const { id } = getCompanyTemplate(params)
    const { name, doc_type, status, is_default } = json<Template>()
    // Clears the flag on all of the company's templates, including this one, which gets it back in
    // the change below. Sending 0 doesn't clear anything.
    if (is_default)
      for (const other of templates.all())
        if (other.company_id === Number(params.company))
          templates.change(other.id, { is_default: 0 })
    // An empty name is passed on, so that the table can refuse it. An empty type or status is
    // ignored.
    return createTemplateResponse(
      templates.change(id, {
        ...(name !== undefined && { name }),
        ...(doc_type && { doc_type }),
        ...(status && { status }),
        ...(is_default && { is_default: 1 }),
      }),
    )
  })

  // Copies the text of a clause into the block, so the block keeps its wording if the clause is
  // edited later. `clause_id` still shows where it came from.
  const getClauseFields = (id: unknown) => {
    const { title, body, jurisdiction, slug, is_stock, id: clause_id } = clauses.get(id)
    const clause = { id: clause_id, title, body, jurisdiction, slug, is_stock }
    return { title, body, clause_id, clause, source: 'clause_library' }
  }
  world.on(`POST ${root}/:id/blocks`, ({ params, json }) => {
    const { id, blocks } = getCompanyTemplate(params)
    const { block_type = '', clause_id } = json<DocumentBlock>()
    const { label } = getBlockTypeDetails(block_type)
    // The fields of a clause come last, so they replace the default title and the placeholder
    // text. `addIds` takes a list, which is why the single block is wrapped in one.
    const [added] = addIds([
      {
        ...createDocumentSection(
          block_type,
          label,
          block_type === 'section' ? 'Write your text here.' : null,
        ),
        ...(clause_id && getClauseFields(clause_id)),
      },
    ])
    return createTemplateResponse(templates.change(id, { blocks: [...blocks, added!] }))
  })
  // Finds the block in the template's own list and returns that same object. The routes below rely
  // on this when they compare blocks with `===`.
  const getTemplateAndBlock = (params: { company: string; id: string; block: string }) => {
    const template = getCompanyTemplate(params)
    const block = template.blocks.find(({ id }) => id === Number(params.block))
    if (!block) throw refuse(404, 'This section no longer exists.')
    return { template, block }
  }
  world.on(`PUT ${root}/:id/blocks/:block`, ({ params, json }) => {
    const { template, block } = getTemplateAndBlock(params)
    const { title, body, config, is_visible, clause_id } = json<DocumentBlock>()
    // Values are compared with undefined because null, 0 and empty text are valid changes. A
    // chosen clause comes last, so its title and text win over those in the request.
    const changed: DocumentBlock = {
      ...block,
      ...(title !== undefined && { title }),
      ...(body !== undefined && { body }),
      ...(config !== undefined && { config }),
      ...(is_visible !== undefined && { is_visible }),
      ...(clause_id && getClauseFields(clause_id)),
    }
    const blocks = template.blocks.map((other) => (other === block ? changed : other))
    return createTemplateResponse(templates.change(template.id, { blocks }))
  })
  world.on(`DELETE ${root}/:id/blocks/:block`, ({ params }) => {
    const { template, block } = getTemplateAndBlock(params)
    const blocks = template.blocks.filter((other) => other !== block)
    return createTemplateResponse(templates.change(template.id, { blocks }))
  })
  world.on(`POST ${root}/:id/reorder`, ({ params, json }) => {
    const { id, blocks } = getCompanyTemplate(params)
    const { order = [] } = json<{ order: number[] }>()
    // For a template with three blocks, a list of two ids is refused. A missing order counts as an
    // empty list.
    if (order.length !== blocks.length) throw refuse(422, 'List every section in its new order.')
    return createTemplateResponse(templates.change(id, { blocks: sortBlocksByIds(blocks, order) }))
  })

  // Renders the template with example prices and a client, without saving anything. An empty
  // address or email is left out of the client instead of being passed on as empty text.
  world.on(`POST ${root}/:id/preview`, ({ params, json }) => {
    const { name, doc_type, blocks, company_id } = getCompanyTemplate(params)
    const { client_name = 'Sample client', client_address, client_email } = json<Order>()
    const client = {
      name: client_name,
      ...(client_address && { address: client_address }),
      ...(client_email && { email: client_email }),
    }
    return {
      html: renderDocumentHtml({
        name,
        doc_type,
        blocks: fillInClientDetails(blocks, client),
        preview: getTemplatePreviewData(company_id),
        meta: { doc_number: null, date: formatTodayForDocument() },
      }),
    }
  })
  /** Creates a document for one customer from a template. */
  function generateDocument(template: Template, { client_name = '', ...order }: Partial<Order>) {
    const { id, company_id, doc_type, blocks } = template
    // Missing details become empty text, but the name is required, and spaces alone don't count as
    // one.
    const { client_address = '', client_email = '', tier = null } = order
    if (!client_name.trim()) throw refuse(422, 'Add a client name first.')
    // The chosen tier is written to copies of the blocks, so the template stays the same for the
    // next client.
    return createDocument({
      company_id,
      template_id: id,
      doc_type,
      title: getDocumentTypeLabel(doc_type),
      client: { name: client_name, address: client_address, email: client_email },
      blocks: blocks.map((block) =>
        block.block_type === 'tiered_options' ? { ...block, tier } : block,
      ),
    })
  }
  world.on(`POST ${root}/:id/generate`, ({ params, json }) => {
    const { id, name, html } = generateDocument(getCompanyTemplate(params), json<Order>())
    return { id, name, html }
  })

  // The order matters here: the form fields are applied to the saved design first, then the
  // artwork, then the logo of a brand. The design is stored only at the end, so a refused image
  // leaves the template unchanged.
  world.on(`POST ${root}/:id/appearance`, async ({ params, form }) => {
    const template = getCompanyTemplate(params)
    const design = getDesignWithFormChanges(form, readDocumentDesign(template.blocks))
    // Looking the slot up in the list means that an unknown name is ignored and can't add a field
    // to the design.
    const slot = ARTWORK_SLOTS.find((artworkSlot) => artworkSlot.slot === form.get('slot'))?.slot
    if (slot && form.get('remove')) delete design[slot]
    else if (slot) {
      const file = form.has('file_id')
        ? world.use(files).get(form.get('file_id')).content
        : form.get('file')
      // `form.get` can also return text or null, so the value must be a `File` before its type is
      // read.
      if (!(file instanceof File) || !/^image\/(png|jpeg|webp)$/.test(file.type))
        throw refuse(422, { errors: { file: ['Choose a PNG, JPEG or WebP image.'] } })
      // The picture is stored inside the design as a data URI, so showing it doesn't depend on the
      // file that it came from.
      design[slot] = { name: file.name, data_uri: await toDataUri(file) }
    }
    if (form.has('brand_id')) {
      const revision = Number(form.get('brand_revision'))
      // Reads the brand as it was at the given revision, so later edits to the brand don't affect
      // the result.
      const { logo_file_id } = world.use(items).getAtRevision(form.get('brand_id'), revision).data
      // The logo is used only if the form asks for it. If the brand's file can't be found, the
      // logo in the design stays as it is.
      const logo = form.get('brand_logo') === '1' && world.use(files).find(logo_file_id)?.content
      if (logo) {
        // Replace an SVG logo with a bitmap, because document pages can't contain SVG files.
        const picture =
          logo.type === 'image/svg+xml'
            ? new File([LOGO_PICTURE], logo.name, { type: 'image/png' })
            : logo
        design.logo = { name: logo.name, data_uri: await toDataUri(picture) }
      }
    }
    // There are three cases: without the field, the setting stays as it is; '1' makes this the
    // company's style; any other value turns it off.
    const isStyle = form.get('company_brand_default')
    // Clears the setting on all templates of the company, including this one, before the change
    // below sets it here. That way only one template has it.
    if (isStyle === '1')
      for (const other of templates.all())
        if (other.company_id === template.company_id)
          templates.change(other.id, { default_config: {} })
    return createTemplateResponse(
      templates.change(template.id, {
        blocks: applyDesignToBrandHeader(template.blocks, design),
        ...(isStyle !== null && { default_config: { company_brand_default: isStyle === '1' } }),
      }),
    )
  })
  /** Returns the built-in fonts, and those that were uploaded for designs. */
  const getAvailableFonts = (): { family: string; faces?: readonly { url: string }[] }[] => [
    ...FONTS,
    ...world
      .use(fonts)
      .getCatalog()
      .filter(({ source }) => source === 'uploaded'),
  ]
  world.on('GET /api/companies/:company/document-design-resources', ({ params }) => ({
    fonts: getAvailableFonts(),
    company_style: readDocumentDesign(getDefaultStyleTemplate(params.company)?.blocks),
    creatives_enabled: true,
  }))
  world.on('GET /api/companies/:company/document-font-preview', ({ query }) => {
    const family = query.get('family') ?? ''
    // The family is put into the CSS below, so it must match the name of an available font
    // exactly.
    const font = getAvailableFonts().find((it) => it.family === family)
    if (!font) throw refuse(404, 'This font isn’t available.')
    // An uploaded or built-in font with a face is loaded from the URL of its first face. Without
    // one, the CSS refers to a font installed on the device.
    const source = font.faces?.[0] ? `url("${font.faces[0].url}")` : `local("${family}")`
    const weight = query.get('bold') === '1' ? 700 : 400
    const style = query.get('italic') === '1' ? 'italic' : 'normal'
    return {
      css: `@font-face{font-family:"${family}";src:${source};font-weight:${weight};font-style:${style}}`,
    }
  })

  world.on('GET /api/companies/:company/document-pricebook', ({ params }) =>
    getPricebook(params.company),
  )
  // Contacts without a name are listed under their company. Their address comes from the customer
  // with the same email, while users have none.
  world.on('GET /api/companies/:company/document-fill-sources', () => ({
    contacts: world
      .use(contacts)
      .all()
      .map((contact) => ({
        id: contact.id,
        name: getContactName(contact) || contact.company,
        email: contact.email,
        address: getCustomerAddress(contact.email),
      })),
    users: world
      .use(people)
      .all()
      .map(({ id, name, email }) => ({ id, name, email, address: '' })),
  }))
  world.on('GET /api/companies/:company/crm-contacts', ({ query }) => ({
    provider: 'JobNimbus',
    contacts: CUSTOMERS.filter(({ name, email }) => matchesSearch(query, name, email)).map(
      ({ name, email, address }) => ({ name, email, address }),
    ),
  }))
  // Other features can create documents and apply designs through these, with the same rules as
  // the routes here.
  return {
    templates,
    generateDocument,
    applyDesign: applyDesignToBrandHeader,
    createTemplateResponse,
  }
}

/** Splits the text of a document into sections. A short line above other text is a heading. */
function splitIntoSections(text: string): Section[] {
  // Splits at line breaks and page breaks. Blank lines are dropped, because an empty string is
  // replaced by an empty array, which `flatMap` removes.
  const lines = text.split(/[\n\f]+/).flatMap((line) => line.trim() || [])
  // A heading has 2 to 60 characters, starts with a letter, and ends with a letter, a digit or a
  // closing bracket. 'Scope of work' fits, but 'We mow weekly.' doesn't because of the period.
  const isHeading = (line = '') => /^\p{L}.{0,58}[\p{L}\d)]$/u.test(line)
  const parts: { title: string | null; lines: string[] }[] = []
  lines.forEach((line, at) => {
    const next = lines[at + 1]
    // The next line must exist and not look like a heading itself. 'Scope', 'We mow weekly.',
    // 'Payment', 'Due in 30 days.' gives two sections with one line each. Of two heading-like
    // lines in a row, the first becomes ordinary text. Text before the first heading goes into a
    // section without a title.
    if (next && isHeading(line) && !isHeading(next)) parts.push({ title: line, lines: [] })
    else if (parts.length > 0) parts.at(-1)?.lines.push(line)
    else parts.push({ title: null, lines: [line] })
  })
  return parts.map((part) => createDocumentSection('section', part.title, part.lines.join('\n')))
}

/**
 * The email has to match exactly. The result is empty text if there is no such customer.
 */
const getCustomerAddress = (email: string | null) =>
  CUSTOMERS.find((customer) => customer.email === email)?.address ?? ''

/**
 * Replaces the whole design but keeps the rest of the block's config. It returns new objects and
 * leaves the given blocks alone. Without a `brand_header` block, the design isn't stored anywhere.
 */
const applyDesignToBrandHeader = (blocks: DocumentBlock[], design: object): DocumentBlock[] =>
  blocks.map((block) =>
    block.block_type === 'brand_header' ? { ...block, config: { ...block.config, design } } : block,
  )

/**
 * Reads the whole file into memory. A PNG gives text that starts with 'data:image/png;base64,'.
 */
async function toDataUri(file: File): Promise<string> {
  const bytes = Buffer.from(await file.arrayBuffer())
  return `data:${file.type};base64,${bytes.toString('base64')}`
}

/**
 * Groups that are rebuilt from the form instead of being merged with the saved ones. The form
 * names their fields with brackets, such as `table_style[color]`.
 */
const NESTED_FIELDS = ['header', 'containers', 'table_style', 'typography']
/**
 * These stay text even if they look like numbers. Otherwise, a phone number such as '0150' would
 * lose its leading zero.
 */
const TEXT_FIELDS = /^(footer_text|family|name|website|address|phone|email)$/

/**
 * Reads the design of a document template from a form. Forms only send text, so numbers and
 * booleans are converted back.
 */
function getDesignWithFormChanges(
  form: FormData,
  savedDesign: ReturnType<typeof readDocumentDesign>,
) {
  const design: Record<string, unknown> = { ...savedDesign }
  // If the form sends any field of a group, the group starts empty, so entries that were removed
  // in the form disappear. Groups that aren't sent keep their saved values. A new object also
  // means that the saved design isn't written to.
  for (const name of NESTED_FIELDS)
    if ([...form.keys()].some((key) => key.startsWith(`${name}[`))) design[name] = {}
  for (const [key, value] of form) {
    // Splits a name at its brackets: 'typography[body][size]' gives the name 'typography' and the
    // inner parts 'body' and 'size'. The filter removes the empty part after the last bracket.
    const [name = '', ...inner] = key.split(/[[\]]+/).filter(Boolean)
    if (typeof value !== 'string' || IGNORED_FIELDS.test(name)) continue
    const last = inner.at(-1)
    if (last === undefined) design[name] = parseDesignValue(name, value)
    else {
      // Follows the inner parts except the last, and creates the objects that don't exist yet. For
      // 'typography[body][size]', the target is the `body` object.
      const target = inner
        .slice(0, -1)
        .reduce(
          (record, part) => (record[part] ??= {}) as Record<string, unknown>,
          design[name] as Record<string, unknown>,
        )
      // A field called `_empty` has no value to store. It lets the form send a group without
      // entries, which then stays empty instead of keeping what was saved.
      if (last !== '_empty') target[last] = parseDesignValue(last, value)
    }
  }
  return readValidDesignFields(design)
}

/**
 * Fields that the appearance route handles itself and that aren't part of the design.
 * `company_brand_default` is listed in full because the pattern for `brand_` only matches at the
 * start of a name.
 */
const IGNORED_FIELDS = /^(_token|slot|file|file_id|remove|company_brand_default|brand_\w+)$/
/**
 * Compared with the last part of a name, so 'bold' also matches in a nested field such as
 * 'typography[title][bold]'.
 */
const BOOLEAN_FIELDS = /^(page_numbers|bold|italic|show_\w+)$/

function parseDesignValue(name: string, value: string): unknown {
  if (BOOLEAN_FIELDS.test(name)) return value === '1'
  // '12' becomes 12, while '#336699' stays text. Empty text is tested separately, because
  // `Number('')` is 0 and a cleared field would turn into 0.
  return !TEXT_FIELDS.test(name) && value !== '' && Number.isFinite(Number(value))
    ? Number(value)
    : value
}
