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

/** Pages of saved designs, as images for documents. */
export default function documentArtwork(world: World) {
  const { templates, applyDesign, answer } = world.use(companyTemplates)
  const known = world.use(designs)

  world.on(
    'POST /api/companies/:company/document-templates/:id/creative-artwork',
    ({ params, json }) => {
      const { design_id, revision, slot = '' } = json<Choice>()
      const design = known.get(design_id)
      if (design.revision !== revision)
        throw refuse(409, 'This design has changed. Open it again, then choose its page.')
      const template = templates.get(params.id)
      const data_uri = `data:image/png;base64,${PHOTO.toString('base64')}`
      const blocks = applyDesign(template.blocks, {
        ...readDocumentDesign(template.blocks),
        [slot]: { name: design.document.title, data_uri },
      })
      return answer(templates.change(template.id, { blocks }))
    },
  )
}
