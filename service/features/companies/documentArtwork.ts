/*
 * Puts an image into a named slot of a document template's design and returns the changed
 * template. The request names a saved design and the revision the user saw; the design's title and
 * the image, embedded as a data URI, go through applyDesign into the template's blocks.
 */
import { readDocumentDesign } from '../../../src/panels/companies/documents/page/design.ts'
import { PHOTO } from '../../company/photo.ts'
import { refuse, type World } from '../../world/world.ts'
import designs from '../creatives/designs.ts'
import companyTemplates from './companyTemplates.ts'

interface Choice {
  design_id: number
  revision: number
  slot: string
}

/** Endpoints for using the pages of saved designs as images in document templates. */
export default function documentArtwork(world: World) {
  const { templates, applyDesign, createTemplateResponse } = world.use(companyTemplates)
  const savedDesigns = world.use(designs)

  world.on(
    'POST /api/companies/:company/document-templates/:id/creative-artwork',
    ({ params, json }) => {
      const { design_id, revision, slot = '' } = json<Choice>()
      const design = savedDesigns.get(design_id)
      if (design.revision !== revision)
        throw refuse(409, 'This design has changed. Open it again, then choose its page.')
      const template = templates.get(params.id)
      const data_uri = `data:image/png;base64,${PHOTO.toString('base64')}`
      // The template's current design is spread first, so images in other slots stay; the computed
      // key then overwrites the requested slot.
      const blocks = applyDesign(template.blocks, {
        ...readDocumentDesign(template.blocks),
        [slot]: { name: design.document.title, data_uri },
      })
      return createTemplateResponse(templates.change(template.id, { blocks }))
    },
  )
}
