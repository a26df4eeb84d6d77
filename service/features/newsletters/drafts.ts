/*
 * Stores newsletter drafts in a table and serves them, their rendered HTML and their images over
 * HTTP. A draft holds blocks, and the HTML is rendered from them for each response. Changing an
 * image takes two requests: the first stores a generated file and returns its id, and the second
 * puts a stored file into the blocks. Both requests pass the same check of access, revision and
 * status. The table is also returned, so that other features can work with the same drafts.
 */
import { ACCOUNT } from '../../company/company.ts'
import { refuse, type Table, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import media from '../creatives/media.ts'
import { findIllustrationForTags } from '../creatives/pictures.ts'
import files from '../files/files.ts'
import teamAccess from '../publishing/access.ts'
import audiences from '../publishing/audiences.ts'
import {
  getNewsletterImageUrl,
  renderNewsletterEmail,
  findImageBlocks,
  type Block,
} from './email.ts'

/**
 * The order of the blocks is the order in the email. Image requests are accepted only while the
 * status is “review”.
 */
export interface NewsletterDraft {
  id: number
  subject: string
  /**
   * Null means that no audience is chosen yet. The audience name is then sent as an empty string.
   */
  list_id: number | null
  status: 'review' | 'approved'
  revision: number
  blocks: Block[]
  /**
   * Whether the draft was copied from the design studio. The studio lists these drafts until they
   * are approved.
   */
  isFromStudio: boolean
}

/**
 * The shape is only asserted when the JSON is read, so the handler fills in a missing revision or
 * prompt itself.
 */
interface ImageRequest {
  revision: number
  block_id: string
  mode: string
  prompt: string
}

/**
 * An empty or missing block_id means that the image is new. The placement matters only in that
 * case.
 */
interface ImageChange {
  revision: number
  block_id: string
  file_id: number
  alt: string
  placement: 'top' | 'bottom'
}

/**
 * Types that may be put into a newsletter. This is narrower than the upload route below, which
 * serves any image type.
 */
const PICTURES = ['image/jpeg', 'image/png', 'image/webp']

/**
 * Endpoints for newsletter drafts and their images. To see an error message, use an image
 * description that contains "refuse".
 */
export default function newsletterDrafts(world: World): Table<NewsletterDraft> {
  const storedFiles = world.use(files)
  const lists = world.use(audiences)
  const { pictures, registerDestination } = world.use(media)
  // The two audiences are picked by position, and either can be undefined if there are fewer. The
  // samples then fall back to a list_id of null.
  const [customers, neighbors] = lists.all()
  const createImageBlock = (id: string, file_id: number, alt: string): Block => ({
    kind: 'image',
    id,
    file_id,
    alt,
  })
  const table = world.table<NewsletterDraft>({
    item: 'draft',
    revision: true,
    // The samples leave out the status, and templates.ts adds drafts without status or
    // isFromStudio, so new drafts depend on these values.
    blank: () => ({ status: 'review', isFromStudio: false, list_id: null }),
    check: { subject: (subject) => !subject?.trim() && 'Give the newsletter a subject.' },
    // The highest id comes first, so a draft that was just added leads the list.
    sort: (one, other) => other.id - one.id,
    sample: [
      {
        subject: 'Ice dams, and how to stop them',
        list_id: customers?.id ?? null,
        blocks: [
          { kind: 'text', text: 'Ice dams, and how to stop them', isHeading: true },
          {
            kind: 'text',
            text: 'Warm air melts the snow on your roof, and the water freezes again at the gutter. Any water behind the ice ends up in your house.',
          },
          {
            kind: 'text',
            text: 'Seal the gaps around your attic hatch, and keep the vents at the eaves clear. If water is already dripping, call us. We’ll come the same day.',
          },
        ],
      },
      {
        subject: 'Spring roof check for your street',
        list_id: neighbors?.id ?? null,
        isFromStudio: true,
        blocks: [
          { kind: 'text', text: 'Free in April', isHeading: true },
          createImageBlock('house', pictures.house, 'A house on Harbor Street'),
          { kind: 'text', text: 'We’ll inspect your roof and send you the photos.' },
        ],
      },
      {
        subject: 'Three roofs before the storms',
        list_id: customers?.id ?? null,
        blocks: [
          createImageBlock('logo', pictures.logo, 'Brightwater Roofing'),
          { kind: 'text', text: 'Three roofs before the storms', isHeading: true },
          {
            kind: 'text',
            text: 'Harbor Street has new shingles, Oak Lane has new gutters, and the chapel on Dunmore Hill can keep its slate for another hundred years.',
          },
          createImageBlock('harbor', pictures.house, 'The new roof on Harbor Street'),
          {
            kind: 'text',
            text: 'How old is yours? Reply to this email, and we’ll come take a look.',
          },
          createImageBlock('oak', pictures.house, 'Gutters on Oak Lane'),
        ],
      },
    ],
  })
  // The audiences are read inside the callback, so each call sees the current list and not the one
  // from startup.
  registerDestination('newsletter', () => lists.all().map(({ id, name }) => ({ id, name })))

  const getAudienceName = ({ list_id }: NewsletterDraft) => lists.find(list_id)?.name ?? ''
  const getDraftSummary = (draft: NewsletterDraft) => ({
    id: draft.id,
    subject_line: draft.subject,
    list_name_cached: getAudienceName(draft),
  })
  // Returns a draft only if it may be changed. Access is checked first (403), then the draft is
  // fetched for the revision that the client saw, and last an approved draft is turned down (422).
  // Handlers call this before they store or change anything.
  const getEditableDraft = (id: string, revision: number) => {
    if (world.use(teamAccess).getPermission('newsletters') !== 'work')
      throw refuse(403, 'Ask an administrator for Work access to make changes.')
    const draft = table.getAtRevision(id, revision)
    if (draft.status === 'review') return draft
    throw refuse(422, 'This newsletter is already approved.')
  }

  const PATH = '/api/marketing/mailchimp/draft-designs'
  world.on(`GET ${PATH}`, () => ({ drafts: table.all().map(getDraftSummary) }))
  world.on(`GET ${PATH}/:id`, ({ params }) => {
    const draft = table.get(params.id)
    const { id, subject, revision, status, blocks } = draft
    return {
      ...{ id, subject, revision, status },
      audience: getAudienceName(draft),
      html: renderNewsletterEmail(subject, blocks),
      images: findImageBlocks(blocks).map((block) => ({
        id: block.id,
        url: getNewsletterImageUrl(block),
        alt: block.alt,
      })),
      account_id: ACCOUNT.id,
      user_id: world.use(session).user.id,
    }
  })
  world.on('GET /uploads/newsletters/:file', ({ params }) => {
    const { content } = storedFiles.get(params.file)
    // The file storage also holds files that aren’t newsletter images, so the type is checked
    // before any content is returned.
    if (!content.type.startsWith('image/')) throw refuse(404, 'This file isn’t an image.')
    return new Response(content)
  })

  world.on(`POST ${PATH}/:id/generate-image`, ({ params, json }) => {
    const { revision = 0, block_id, mode, prompt = '' } = json<ImageRequest>()
    const { blocks } = getEditableDraft(params.id, revision)
    // The source can be undefined here. That is an error only in edit mode, because other modes
    // don’t need an existing image.
    const source = findImageBlocks(blocks).find(({ id }) => id === block_id)
    if (!prompt.trim()) throw refuse(422, 'Describe what the image should show.')
    if (mode === 'edit' && !source) throw refuse(422, 'Choose the image to edit.')
    // This is a normal response with success set to false, not a thrown error, so clients have to
    // check that field. It returns before a file is stored.
    if (/refuse/i.test(prompt))
      return {
        success: false,
        status: 'failed',
        message: 'This image couldn’t be generated. Try a different description.',
      }
    // Only the file is stored, and the draft stays as it is until apply-image is called with this
    // id. The title is cut to 60 characters. An edited image records the file it was made from,
    // while other modes record none, even if block_id matches an image.
    const { id } = storedFiles.add({
      content: new File([findIllustrationForTags(prompt.toLowerCase())], 'newsletter-image.webp', {
        type: 'image/webp',
      }),
      title: prompt.slice(0, 60),
      origin: 'outputs',
      madeFrom: mode === 'edit' && source ? [source.file_id] : [],
    })
    return {
      success: true,
      status: 'succeeded',
      file_id: id,
      message: 'Your image is ready. Review it before you use it.',
    }
  })
  world.on(`POST ${PATH}/:id/apply-image`, ({ params, json }) => {
    const change = json<ImageChange>()
    const { id, blocks } = getEditableDraft(params.id, change.revision ?? 0)
    const { content } = storedFiles.get(change.file_id)
    // The type comes from the stored file and not from the request, because file_id can name any
    // stored file.
    if (!PICTURES.includes(content.type)) throw refuse(422, 'Use a JPEG, PNG or WebP image.')
    if (!change.alt?.trim()) throw refuse(422, 'Describe the image.')
    const isNew = !change.block_id
    // A replacement needs a block to replace. Without this check, the mapping below would change
    // nothing and the reply would still report success.
    if (!isNew && !findImageBlocks(blocks).some((image) => image.id === change.block_id))
      throw refuse(422, 'This image is no longer in the newsletter.')
    // A replacement keeps the id of the old block, so later requests can still address the image
    // by it. A new image gets a generated id.
    const block: Block = {
      kind: 'image',
      id: change.block_id || `image-${world.nextId()}`,
      file_id: Number(change.file_id),
      alt: change.alt,
    }
    // Replacing keeps the position: with the blocks text, logo, text, a change to the logo gives
    // text, new image, text. A new array is built because a draft may share its blocks with the
    // template it came from.
    let changed = blocks.map((existingBlock) =>
      existingBlock.kind === 'image' && existingBlock.id === block.id ? block : existingBlock,
    )
    // Any placement other than “bottom”, including a missing one, puts the new image first.
    if (isNew) changed = change.placement === 'bottom' ? [...blocks, block] : [block, ...blocks]
    table.change(id, { blocks: changed })
    return {
      success: true,
      status: 'succeeded',
      message: isNew
        ? 'The image was added to your newsletter.'
        : 'The image in your newsletter was replaced.',
    }
  })

  world.on('GET /api/creatives/newsletter-drafts', () => ({
    drafts: table
      .all()
      .filter(({ isFromStudio, status }) => isFromStudio && status === 'review')
      .map((draft) => ({
        ...getDraftSummary(draft),
        html_content: renderNewsletterEmail(draft.subject, draft.blocks),
      })),
  }))
  return table
}
