/*
 * Lists the designs of the Creatives studio, opens one to get its page titles, and applies a page
 * to a template as an image. Each design comes with a revision number, which goes into the
 * thumbnail URL and, when artwork is applied, into the request beside the design, page and slot.
 * Applying returns the updated template, so the caller needn't save it again.
 */
import { createHttpClient } from '../../../../lib/http.ts'
import { id, list, number, object, text, type Read } from '../../../../lib/read.ts'
import { path } from '../../../../lib/urls.ts'
import { requestDocuments } from '../documents.ts'
import type { ArtworkSlot } from '../page/design.ts'
import type { OpenTemplate } from '../records.ts'
import { readTemplateResponse } from '../templates/templates.ts'

const readCreative = object({ id, title: text, revision: number })

export type CreativeDesign = Read<typeof readCreative>

const requestCreatives = createHttpClient({
  errorMessageSources: ['message', 'error'],
  fallbackMessage: 'Could not load Creatives.',
})

export async function loadCreativeDesigns(signal?: AbortSignal): Promise<CreativeDesign[]> {
  const { designs } = await requestCreatives('/api/creatives/designs', {
    read: object({ designs: list(readCreative) }),
    signal,
  })
  return designs
}

/**
 * With the revision in the URL, a new revision has a new address, and the browser doesn't show the
 * cached picture of an older one.
 */
export const getDesignThumbnailUrl = ({ id, revision }: CreativeDesign): string =>
  path`/api/creatives/designs/${id}/thumbnail?revision=${revision}`

/**
 * Loads a design from the Creatives studio, with the titles of its pages. The design itself is the
 * first page, and its `pages` are the others.
 */
export async function loadDesignWithPageTitles(designId: number, signal?: AbortSignal) {
  const { revision, document } = await requestCreatives(path`/api/creatives/designs/${designId}`, {
    fallbackMessage: 'Could not open this design.',
    // A numeric `revision` is what marks the response as successful.
    isSuccess: (body) => typeof body['revision'] === 'number',
    read: object({
      revision: number,
      document: object({ title: text, pages: list(object({ title: text })) }),
    }),
    signal,
  })
  const pages = [document, ...document.pages].map(({ title }) => title || 'Artboard')
  return { id: designId, revision, pages }
}

export async function applyArtworkToTemplate(
  companyId: number,
  templateId: number,
  json: { design_id: number; revision: number; page: number; slot: ArtworkSlot },
): Promise<OpenTemplate> {
  const { template } = await requestDocuments(
    path`/api/companies/${companyId}/document-templates/${templateId}/creative-artwork`,
    {
      method: 'POST',
      json,
      errorMessageSources: ['message', 'error'],
      fallbackMessage: 'Could not apply this artwork.',
      read: readTemplateResponse,
    },
  )
  return template
}
