/*
 * Keeps a log of feedback on designs and a list of the copies that were sent to other tools, and
 * serves both over the API. A text key ties each log entry to one version or one copy, and
 * getReviewedDesignVersion builds that key for reading and writing alike. Decisions and resolved
 * comments have no state of their own: they are worked out from the log on each request. Sending a
 * design first adds it to the other tool and then records a copy with its revision and page, so
 * feedback on the copy stays with what was sent.
 */
import sharp from 'sharp'
import type {
  CreativeHandoff,
  CopyTarget,
} from '../../../src/creatives/designs/connections/designCopies.ts'
import type { ReviewAction, ReviewAnchor } from '../../../src/creatives/designs/review/review.ts'
import type { DesignPage } from '../../../src/creatives/document/records.ts'
import { PEOPLE } from '../../company/company.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { refuse, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import campaignPieces from '../campaigns/pieces.ts'
import { createDocumentSection } from '../companies/documentSample.ts'
import companyTemplates from '../companies/companyTemplates.ts'
import companyDocuments from '../companies/documents.ts'
import files from '../files/files.ts'
import newsletterDrafts from '../newsletters/drafts.ts'
import { convertDesignPageToEmailBlocks } from '../newsletters/email.ts'
import people from '../users/people.ts'
import hostedMedia from '../websites/hostedMedia.ts'
import designs, { createPageSvgRenderer, type StoredDesign } from './designs.ts'

/**
 * One row of the feedback log. Comments, decisions and resolutions share this type, and rows are
 * only added here, so a change of mind is a further row that outweighs the earlier one.
 */
interface Entry {
  id: number
  /**
   * What the feedback is about: "design 12 3" is version 3 of design 12, and "copy 4" is a copy
   * that was sent to another tool.
   */
  about: string
  action: ReviewAction
  text: string
  /**
   * Place on the design that a comment points at, or null if it's about the design as a whole.
   */
  anchor: ReviewAnchor | null
  user_id: number
  created_at: string
  /**
   * For an entry that changes the state of a comment, such as 'resolve', the ID of that comment.
   * The comment itself isn't touched.
   */
  comment_id: number | null
}

interface Copy {
  id: number
  design_id: number
  revision: number
  /**
   * Position of the page in the design, where 0 is the document itself and 1 is the first of its
   * further pages.
   */
  page: number
  destination: string
  /**
   * Depends on the destination: a mailing list for a newsletter, a company for a document,
   * otherwise the project or campaign.
   */
  target_id: number
  /**
   * ID of the record that was created in the other tool for this copy. Copies in a project have no
   * record of their own, so this is the ID of the project.
   */
  resource_id: number
  message: string
  created_at: string
  /**
   * Null while the copy is shared. Revoking only sets this date, so the row and the feedback on it
   * stay.
   */
  revoked_at: string | null
}

/** Panels that have to reload after copies of a design were sent to other tools. */
const CHANGED_PANELS = ['creatives', 'projects', 'newsletters', 'campaigns', 'companies']

/**
 * Endpoints for feedback on saved versions of designs, and for copies of designs that were sent to
 * other tools.
 */
export default function reviews(world: World) {
  const currentSession = world.use(session)
  const savedDesigns = world.use(designs)
  const entries = world.table<Entry>({ item: 'comment' })
  const copies = world.table<Copy>({ item: 'copy' })
  const [maya, tom] = PEOPLE

  // The given fields come last and replace the defaults. Without a user_id, the entry belongs to
  // the signed-in user; the samples below pass one to write in somebody else's name.
  const addFeedback = (about: string, entry: Partial<Entry>) =>
    entries.add({
      about,
      action: 'comment',
      text: '',
      anchor: null,
      user_id: currentSession.user.id,
      created_at: new Date().toISOString(),
      comment_id: null,
      ...entry,
    })
  // Stores the revision along with the design, so the copy keeps pointing at this version after
  // later edits. If no resource ID is given, the target's own ID is used, which is right for
  // projects.
  const addSharedDesignCopy = (
    { id, revision }: StoredDesign,
    destination: string,
    targetId: number,
    page = 0,
    resourceId = targetId,
  ) =>
    copies.add({
      design_id: id,
      revision,
      page,
      destination,
      target_id: targetId,
      resource_id: resourceId,
      message: 'Copied.',
      created_at: new Date().toISOString(),
      revoked_at: null,
    })

  // The sample feedback depends on this exact title. If no design has it, the feedback is left
  // out.
  const flyer = savedDesigns.all().find(({ document }) => document.title === 'Spring roof check')
  if (flyer) {
    const about = `design ${flyer.id} ${flyer.revision}`
    const first = addFeedback(about, {
      text: 'The phone number could be larger.',
      user_id: maya.id,
      created_at: dateTimeFromNow(-3),
    })
    // Settles the first comment by referring to its ID. The one about the color has no such entry
    // and stays open, so there is a sample of both states.
    addFeedback(about, { action: 'resolve', comment_id: first.id, user_id: maya.id })
    addFeedback(about, {
      text: 'I like this blue.',
      anchor: { page: 0, object_id: '', x: 0.5, y: 0.25 },
      user_id: maya.id,
      created_at: dateTimeFromNow(-2),
    })
  }

  /**
   * Returns the design that is being reviewed. If it was shared as a copy, it only includes the
   * shared page.
   */
  function getReviewedDesignVersion(designReference: {
    design_id?: unknown
    handoff_id?: unknown
    revision?: unknown
  }) {
    // A copy takes precedence: its design and revision are used, and those in the request are
    // ignored.
    const shared = designReference.handoff_id ? copies.get(designReference.handoff_id) : null
    if (shared?.revoked_at) throw refuse(403, 'This copy is no longer shared.')
    const design = savedDesigns.get(shared?.design_id ?? designReference.design_id)
    // The revision arrives as text in a query, but versions are compared with ===, so it has to be
    // a number. A missing revision becomes NaN, which equals nothing and leads to the 404 below.
    const revision = shared?.revision ?? Number(designReference.revision)
    const version = design.versions.find((each) => each.revision === revision)
    if (!version) throw refuse(404, 'This version no longer exists.')
    // The first page is the document itself, so index 2 here is document.pages[1]. The index is
    // attached before filtering, so a copy of page 2 still reports it as 2, and links to its
    // artwork and anchors keep matching.
    const all: DesignPage[] = [version.document, ...(version.document.pages ?? [])]
    return {
      about: shared ? `copy ${shared.id}` : `design ${design.id} ${revision}`,
      design,
      revision,
      pages: all
        .map((page, index) => ({ page, index }))
        .filter(({ index }) => !shared || index === shared.page),
    }
  }

  world.on('GET /api/creatives/reviews', ({ query }) => {
    const { about, design, revision, pages } = getReviewedDesignVersion(Object.fromEntries(query))
    // The whole key has to match, so feedback on version 2 doesn't show up on version 3, nor on a
    // copy of version 2.
    const matchingEntries = entries.all().filter((entry) => entry.about === about)
    const getAuthorName = (id: number) => world.use(people).getName(id) ?? ''
    // A map by user keeps one decision per person, and later entries replace earlier ones. If user
    // 5 approves and then requests changes, only the request is left. A withdrawal also counts as
    // the latest decision and is returned as such.
    const decisions = new Map(
      matchingEntries
        .filter(({ action }) => ['approve', 'request_changes', 'withdraw'].includes(action))
        .map((entry) => [entry.user_id, entry]),
    )
    // Pairs of a comment ID and the time when it was resolved, or null. When they are turned into
    // an object below, the last pair for an ID wins: if comment 7 is resolved and a later entry
    // with another action refers to it, its value is null again.
    const resolved = matchingEntries.flatMap(({ action, comment_id: comment, created_at }) =>
      comment ? [[comment, action === 'resolve' ? created_at : null] as const] : [],
    )
    // The title comes from the current document, even if an older version is reviewed. The current
    // revision is null for a copy, which is reviewed on its own. Pages are keyed by their index in
    // the design, so a copy of page 2 has the single key 2.
    return {
      source: {
        title: design.document.title,
        current_revision: query.get('handoff_id') ? null : design.revision,
        pages: Object.fromEntries(
          pages.map(({ page, index }) => [
            index,
            {
              title: page.title,
              width: page.width,
              height: page.height,
              artwork_url: `/api/creatives/designs/${design.id}/revisions/${revision}/artwork?page=${index}`,
              objects: page.elements.map(({ id, name, x, y, width, height }) => ({
                id,
                name,
                x,
                y,
                width,
                height,
              })),
            },
          ]),
        ),
      },
      draft_scope: `user-${currentSession.user.id}`,
      events: matchingEntries.map((entry) => ({
        ...entry,
        author: getAuthorName(entry.user_id),
        can_resolve: true,
      })),
      decisions: [...decisions.values()].map(({ user_id, action, created_at }) => ({
        user_id,
        author: getAuthorName(user_id),
        action,
        created_at,
      })),
      resolved: Object.fromEntries(resolved),
    }
  })
  // Only the four fields picked here are saved. Everything else in the request just serves to find
  // the version, so a user_id that is sent along has no effect on the author.
  world.on('POST /api/creatives/reviews', ({ json }) => {
    const {
      action = 'comment',
      text = '',
      anchor = null,
      comment_id = null,
      ...asked
    } = json<Entry & { design_id: number; handoff_id: number; revision: number }>()
    // Has to run before anything is added, because it refuses revoked copies and missing versions.
    const { about } = getReviewedDesignVersion(asked)
    // Decisions and resolutions speak for themselves and may have no text, but a comment of mere
    // spaces is refused.
    if (action === 'comment' && !text.trim()) throw refuse(422, 'Write your feedback first.')
    addFeedback(about, { action, text, anchor, comment_id })
    const message = action === 'comment' ? 'Feedback saved.' : 'Saved with this version.'
    const ui_events = [{ type: 'resource_changed', panels: ['creatives'] }]
    return { success: true, message, tool_result: { status: 'succeeded', ui_events } }
  })

  // Revoked copies are listed as well, with their date. The message and the resource ID move into
  // a receipt, while the other fields stay at the top level.
  world.on('GET /api/creatives/designs/:id/handoffs', ({ params }) => ({
    handoffs: copies
      .all()
      .filter(({ design_id }) => design_id === Number(params.id))
      .map(({ message, resource_id, ...rest }) => ({
        ...rest,
        receipt: { message, resource_id },
      })),
  }))
  // Uses the same page numbers as getReviewedDesignVersion: 0 is the document and 1 is pages[0].
  // An index outside the design finds nothing and is refused.
  const getDesignPage = ({ document }: StoredDesign, pageIndex: number): DesignPage => {
    const shown = pageIndex === 0 ? document : document.pages?.[pageIndex - 1]
    if (!shown) throw refuse(422, 'This version doesn’t have this page.')
    return shown
  }
  // Joins the text elements in the order in which the page lists them, one below the other. A page
  // that only has pictures and shapes gives an empty string.
  const getPageText = (design: StoredDesign, page: number) =>
    getDesignPage(design, page)
      .elements.flatMap((each) => (each.type === 'text' ? each.text : []))
      .join('\n')
  // Draws the page as SVG, which gets the files store for the pictures it refers to, and lets
  // sharp turn that into pixels.
  async function renderPageAsWebp(design: StoredDesign, page: number): Promise<Buffer> {
    const shown = getDesignPage(design, page)
    const drawn = await createPageSvgRenderer(world.use(files))(shown)
    return sharp(Buffer.from(drawn)).webp().toBuffer()
  }
  /**
   * Copies a design to another tool, and returns the ID of the new record. In a project, no record
   * is created, so the ID of the project is returned.
   */
  async function copyDesignToTool(design: StoredDesign, target: CopyTarget): Promise<number> {
    const { destination, page, subject, paper = 'letter', orientation = 'portrait' } = target
    // The meaning of this ID changes with the destination, as the branches below show. The site
    // branch doesn't need it.
    const id = Number(target.target_id)
    const { title } = design.document
    const name = `${title}.webp`
    // The address contains the revision, so a campaign image isn't tied to whichever version is
    // newest.
    const artwork = `/api/creatives/designs/${design.id}/revisions/${design.revision}/artwork?page=${page}`
    if (destination === 'newsletter')
      return world.use(newsletterDrafts).add({
        subject: subject?.trim() || title,
        list_id: id,
        blocks: convertDesignPageToEmailBlocks(getDesignPage(design, page)).blocks,
        isFromStudio: true,
      }).id
    // The page becomes two blocks: its picture is embedded in the header as a data URI, and its
    // text follows as a section of its own, where it can be edited.
    if (destination === 'document') {
      const picture = await renderPageAsWebp(design, page)
      const data_uri = `data:image/webp;base64,${picture.toString('base64')}`
      const { templates } = world.use(companyTemplates)
      return templates.add({
        company_id: id,
        name: title,
        doc_type: target.doc_type ?? 'letter',
        blocks: world.use(companyDocuments).addIds([
          createDocumentSection('brand_header', null, null, {
            design: { paper, orientation, header_graphic: { data_uri, name } },
          }),
          createDocumentSection('section', title, getPageText(design, page)),
        ]),
      }).id
    }
    if (destination === 'site') {
      const { width, height } = getDesignPage(design, page)
      const facts = { alt_text: title, width, height }
      const picture = await renderPageAsWebp(design, page)
      return world.use(hostedMedia).addImage(name, 'image/webp', picture, facts).id
    }
    // Projects end here, with the ID of the project itself. Everything below is for campaigns.
    if (destination !== 'campaign') return id
    const pieces = world.use(campaignPieces)
    // A campaign gets two pieces, the image and then the text. Only the ID of the text piece is
    // returned and ends up in the copy.
    pieces.add({
      campaign_id: id,
      type: 'image_generated',
      content: artwork,
    })
    // An ad needs some text, so a page without any falls back to the title of the design.
    const content = getPageText(design, page).trim() || title
    return pieces.add({ campaign_id: id, type: 'ad_copy', content }).id
  }
  // Creates nothing. It reads the page text in the same way as the real copy, so one target with a
  // page that doesn't exist refuses the whole preview.
  world.on('POST /api/creatives/handoffs/preview', ({ json }) => {
    const { design_id, expected_revision, targets = [] } = json<CreativeHandoff>()
    const design = savedDesigns.getAtRevision(design_id, expected_revision)
    return {
      targets: targets.map(({ destination, target_id, page }) => ({
        destination,
        target_id,
        page,
        description:
          destination === 'project'
            ? 'An image of this page that members can view and comment on.'
            : 'A copy with its images and text.',
        copy: getPageText(design, page),
      })),
    }
  })
  world.on('POST /api/creatives/handoffs', async ({ json }) => {
    const { design_id, expected_revision, targets = [] } = json<CreativeHandoff>()
    const design = savedDesigns.getAtRevision(design_id, expected_revision)
    // Targets are handled one at a time. The copy is only recorded once copyDesignToTool has
    // returned an ID, so a failed target leaves no row, but the targets before it stay copied.
    for (const target of targets) {
      const { destination, target_id, page } = target
      addSharedDesignCopy(
        design,
        destination,
        Number(target_id),
        page,
        await copyDesignToTool(design, target),
      )
    }
    return {
      success: true,
      message: targets.length === 1 ? 'The copy is ready.' : `${targets.length} copies are ready.`,
      status: 'succeeded',
      tool_result: { ui_events: [{ type: 'resource_changed', panels: CHANGED_PANELS }] },
    }
  })
  // Ends access to the copy: its reviews are refused with a 403, and getProjectCopies skips it.
  // What was created in the other tool isn't removed.
  world.on('POST /api/creatives/handoffs/:id/revoke', ({ params }) => {
    copies.change(Number(params.id), { revoked_at: new Date().toISOString() })
  })

  return {
    copies,
    /** Returns all comments on a design, including those on its earlier versions and copies. */
    getComments(designId: number) {
      // Includes revoked copies, so their comments don't disappear from the design. The space
      // after the ID in the check below matters: without it, design 1 would also match "design 12
      // 3".
      const designCopies = copies.all().filter(({ design_id }) => design_id === designId)
      const isAboutDesign = ({ about }: Entry) =>
        about.startsWith(`design ${designId} `) ||
        designCopies.some(({ id }) => about === `copy ${id}`)
      const matchingEntries = entries.all().filter(isAboutDesign)
      // Entries are narrowed down to comments only here, because the full list is needed to find
      // the last entry that refers to each comment. The comment is settled if that entry is a
      // 'resolve', and open if there is none.
      return matchingEntries
        .filter(({ action }) => action === 'comment')
        .map(({ id, text, user_id, created_at }) => ({
          ...{ text, created_at, by: world.use(people).getName(user_id) ?? 'Somebody' },
          isSettled:
            matchingEntries.findLast(({ comment_id }) => comment_id === id)?.action === 'resolve',
        }))
    },
    /** Returns the copies of designs that were sent to a project. */
    getProjectCopies: (project: number) =>
      copies
        .all()
        .filter(
          ({ destination, target_id, revoked_at }) =>
            destination === 'project' && target_id === project && !revoked_at,
        ),
    // Shares the first page of the current version. For the sample flyer, it also adds a question
    // from Tom to the new copy, so each call gives that copy a comment of its own.
    shareWithProject: (designId: number, project: number) => {
      const shared = addSharedDesignCopy(savedDesigns.get(designId), 'project', project)
      if (tom && flyer?.id === designId)
        addFeedback(`copy ${shared.id}`, { text: 'Can we show the van, too?', user_id: tom.id })
      return shared
    },
  }
}
