/*
 * Manages newsletter templates, which are made from a design page or from an existing draft, and
 * starts new drafts from them. An import takes two requests: the preview converts the page and
 * returns a hash, and the import converts it again and goes ahead only if the hash still matches.
 * Templates keep the converted blocks, and HTML is rendered from those on request. A map in memory
 * remembers the default template of each audience, which the list response reports.
 */
import { ACCOUNT } from '../../company/company.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import designs from '../creatives/designs.ts'
import teamAccess from '../publishing/access.ts'
import audiences from '../publishing/audiences.ts'
import newsletterDrafts from './drafts.ts'
import { convertDesignPageToEmailBlocks, renderNewsletterEmail, type Block } from './email.ts'

/**
 * The blocks are converted once, at import, so later edits to the design don’t reach the template.
 * The source revision belongs to the design, or to the draft if the template was saved from one.
 */
interface Template {
  id: number
  name: string
  source_revision: number
  source_page: number
  blocks: Block[]
}

/**
 * Page 0 is the design document itself, and page 1 is the first entry of its pages array.
 */
interface ImportRequest {
  design_id: number
  expected_revision: number
  page: number
  preview_hash: string
  name: string
}

/** Endpoints for newsletter templates. Users create them from pages of their saved designs. */
export default function newsletterTemplates(world: World) {
  const studio = world.use(designs)
  const drafts = world.use(newsletterDrafts)
  const lists = world.use(audiences)
  const table = world.table<Template>({
    item: 'template',
    check: { name: (name) => !name?.trim() && 'Give the template a name.' },
    sort: (one, other) => other.id - one.id,
  })
  /** For each audience, by ID, the ID of the template that its new newsletters use. */
  const defaultTemplates = new Map<number, number>()

  // The sample depends on a design with this exact title. Without it, the table starts empty and
  // no audience has a default.
  const flyer = studio.all().find(({ document }) => document.title === 'Spring roof check')
  if (flyer) {
    const { id } = table.add({
      name: 'Spring roof check',
      source_revision: flyer.revision,
      source_page: 0,
      blocks: convertDesignPageToEmailBlocks(flyer.document).blocks,
    })
    const [customers] = lists.all()
    if (customers) defaultTemplates.set(customers.id, id)
  }

  // Throws instead of returning a result, so a handler has to call it before it changes anything.
  // The two GET routes don’t call it.
  const requireNewsletterAccess = () => {
    if (world.use(teamAccess).getPermission('newsletters') !== 'work')
      throw refuse(403, 'Ask an administrator for Work access to make changes.')
  }
  // Shared by preview and import, so that both convert a page in the same way and compute the same
  // hash. The design is fetched for the revision that the client expects.
  const convertRequestedDesignPage = ({
    design_id,
    expected_revision,
    page = 0,
  }: Partial<ImportRequest>) => {
    requireNewsletterAccess()
    const { document, revision } = studio.getAtRevision(design_id, expected_revision)
    // Page 2 reads pages[1], while 0 or a missing page uses the document. A page past the end
    // gives undefined and leads to the 404.
    const shown = page ? document.pages?.[page - 1] : document
    if (!shown) throw refuse(404, 'This page no longer exists.')
    // The hash names what was converted: design 7 at revision 3, page 1 gives “7-3-1”. A preview
    // of another page or revision therefore doesn’t match.
    return {
      ...convertDesignPageToEmailBlocks(shown),
      title: document.title,
      hash: `${design_id}-${revision}-${page}`,
    }
  }
  // Leaves out the blocks. Clients get the rendered HTML from the route for a single template
  // instead.
  const toTemplateResponse = ({ blocks: _blocks, ...template }: Template) => template

  const PATH = '/api/marketing/mailchimp/design-templates'
  world.on(`GET ${PATH}`, () => ({
    ready: true,
    can_import: world.use(session).role !== 'client',
    account_id: ACCOUNT.id,
    user_id: world.use(session).user.id,
    templates: table.all().map(toTemplateResponse),
    audiences: lists
      .all()
      .map(({ id, name }) => ({ id, name, template_id: defaultTemplates.get(id) ?? null })),
  }))
  // Saves nothing. The client has to send the returned preview_hash back when it imports the page.
  world.on(`POST ${PATH}/preview`, ({ json }) => {
    const { blocks, warnings, title, hash } = convertRequestedDesignPage(json<ImportRequest>())
    return {
      success: true,
      warnings,
      html: renderNewsletterEmail(title, blocks),
      preview_hash: hash,
    }
  })
  world.on(`POST ${PATH}`, ({ json }) => {
    const order = json<ImportRequest>()
    const { blocks, hash } = convertRequestedDesignPage(order)
    if (order.preview_hash !== hash) throw refuse(422, 'Preview this page again first.')
    // A missing name becomes an empty string, for which the table’s name check has a message.
    const { name = '', expected_revision: source_revision = 0, page: source_page = 0 } = order
    const { id } = table.add({ name, source_revision, source_page, blocks })
    return { success: true, message: `“${name}” is ready for newsletters.`, template_id: id }
  })
  world.on(`GET ${PATH}/:id`, ({ params }) => {
    const template = table.get(params.id)
    return {
      ...toTemplateResponse(template),
      html: renderNewsletterEmail(template.name, template.blocks),
    }
  })
  world.on(`POST ${PATH}/:id/use`, ({ params, json }) => {
    requireNewsletterAccess()
    const { blocks, id, name } = table.get(params.id)
    const {
      list_id,
      subject = '',
      set_default,
    } = json<{
      list_id: string
      subject: string
      set_default: boolean
    }>()
    // The audience is looked up before the draft is added, so an unknown list_id leaves no draft
    // behind.
    const audience = lists.find(list_id)
    if (!audience) throw refuse(422, 'Choose an audience.')
    const draft = drafts.add({ subject, list_id: audience.id, blocks })
    // Set after the draft was added, so the default stays unchanged if adding throws. A later
    // choice for the same audience replaces the earlier one.
    if (set_default) defaultTemplates.set(audience.id, id)
    const message = `Your newsletter for ${audience.name} starts with “${name}”. Nothing was sent.`
    return { success: true, message, draft_id: draft.id }
  })
  world.on('POST /api/marketing/mailchimp/draft-designs/:id/save-template', ({ params, json }) => {
    requireNewsletterAccess()
    const { revision, name = '' } = json<{ revision: number; name: string }>()
    const { blocks } = drafts.getAtRevision(params.id, revision)
    // The draft can be in any status, because only its revision is checked. A draft has no pages,
    // so the source page is 0.
    const { id } = table.add({ name, source_revision: revision ?? 0, source_page: 0, blocks })
    return { success: true, message: `Saved as the template “${name}”.`, template_id: id }
  })
  return table
}
