import { rethrowVersionErrorAsConflict } from '../../../lib/rethrowVersionErrorAsConflict.ts'
import {
  anyId,
  readAnyValue,
  flag,
  id,
  idAsIs,
  list,
  optional,
  number,
  object,
  text,
  toTextOrEmpty,
  type Fields,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import { newsletterRequest, sendNewsletterWriteOnce, type Owner } from '../requests.ts'

const readListedTemplate = object({
  id: anyId,
  name: text,
  /**
   * Version of the design that the template was created from, and the index of the design's page.
   */
  source_revision: number,
  source_page: number,
})

export type OpenTemplate = Read<typeof readOpenTemplate>
const readOpenTemplate = object({ id: anyId, name: text, html: text })

export type TemplateAudience = Read<typeof readTemplates>['audiences'][number]
const readTemplates = object({
  /** Whether the service can store templates. */
  ready: flag,
  /** Whether the account can create email templates from saved designs. */
  can_import: flag,
  account_id: text,
  user_id: text,
  templates: list(readListedTemplate),
  /**
   * The audiences (lists of recipients). `template_id` is the default template for new newsletters
   * to the audience.
   */
  audiences: list(object({ id: idAsIs, name: text, template_id: optional(anyId) })),
})

export async function loadNewsletterTemplates(signal: AbortSignal) {
  const { account_id, user_id, ...response } = await newsletterRequest(
    '/api/marketing/mailchimp/design-templates',
    { signal, cache: 'no-store', read: readTemplates },
  )
  const owner: Owner = { account_id, user_id }
  return { ...response, owner }
}

export const loadNewsletterTemplate = (templateId: number | string, signal: AbortSignal) =>
  newsletterRequest(path`/api/marketing/mailchimp/design-templates/${templateId}`, {
    signal,
    cache: 'no-store',
    read: readOpenTemplate,
  })

const readListedDesign = object({ id, title: text, revision: number })
const readDesigns = object({
  designs: list(readListedDesign),
  pagination: object({ next_page: optional(number) }),
})

export async function loadDesigns(page: number, signal: AbortSignal) {
  const { designs, pagination } = await newsletterRequest('/api/creatives/designs', {
    query: { page, per_page: 24 },
    signal,
    cache: 'no-store',
    read: readDesigns,
  })
  return { items: designs, hasMore: pagination.next_page !== null }
}

export type Design = Read<typeof readDesign>
const readDesign = object({
  id: idAsIs,
  revision: readAnyValue,
  document: object({ title: text, pages: list(object({ title: text })) }),
})

export const loadDesign = (designId: number, signal: AbortSignal) =>
  newsletterRequest(path`/api/creatives/designs/${designId}`, {
    signal,
    cache: 'no-store',
    read: readDesign,
  })

/** Options for selecting a page of a design. The design itself is the first page. */
export const getDesignPageOptions = ({ document }: Design) =>
  [document, ...document.pages].map(({ title }, index) => ({
    value: index,
    label: `${index + 1}. ${title || 'Page'}`,
  }))

/**
 * The email that the service has created from a page of a design, with a reference to that page.
 */
export type DesignPreview = Awaited<ReturnType<typeof loadDesignPreview>>
const readDesignPreview = object({ warnings: list(text), html: text, preview_hash: readAnyValue })

export async function loadDesignPreview({ id: designId, revision }: Design, page: number) {
  const source = { design_id: designId, expected_revision: revision, page }
  const preview = await newsletterRequest('/api/marketing/mailchimp/design-templates/preview', {
    method: 'POST',
    json: source,
    read: readDesignPreview,
  }).catch(rethrowVersionErrorAsConflict)
  return { ...preview, source }
}

/**
 * Returns a function that reads a response with the id of a newly created record and a message. It
 * returns null if there is no id, because the record may not have been created.
 */
const buildReceiptReader = (idField: string) => (answer: Fields) => {
  const createdId = anyId(answer[idField])
  return createdId ? { id: createdId, message: toTextOrEmpty(answer['message']) } : null
}

export const importDesignAsTemplate = (
  owner: Owner,
  { source, preview_hash }: DesignPreview,
  name: string,
) =>
  sendNewsletterWriteOnce(
    {
      owner,
      action: 'import',
      address: '/api/marketing/mailchimp/design-templates',
      json: { ...source, preview_hash, name: name.trim() },
      unconfirmedMessage:
        'We couldn’t confirm that the template was saved. Refresh, then look for it below.',
    },
    buildReceiptReader('template_id'),
  )

interface NewDraft {
  list_id: string | number
  subject: string
  set_default: boolean
}

export const startDraftFromTemplate = (
  owner: Owner,
  templateId: number | string,
  { list_id, subject, set_default }: NewDraft,
) =>
  sendNewsletterWriteOnce(
    {
      owner,
      action: `use-${templateId}`,
      address: path`/api/marketing/mailchimp/design-templates/${templateId}/use`,
      json: { list_id, subject: subject.trim(), set_default },
      unconfirmedMessage: 'We couldn’t confirm that the draft was created. Look for it in Drafts.',
    },
    buildReceiptReader('draft_id'),
  )
