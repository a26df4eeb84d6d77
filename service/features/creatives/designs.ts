import { readDocumentDesign } from '../../../src/panels/companies/documents/page/design.ts'
import { PHOTO } from '../../company/photo.ts'
import { refuse, type World } from '../../world/world.ts'
import companyTemplates from '../companies/documentTemplates.ts'

const DESIGNS = [
  { id: 41, title: 'House at the harbor', revision: 3, pages: ['Front', 'Back'] },
  { id: 42, title: 'Spring flyer', revision: 1, pages: ['Flyer'] },
]

/** Saved designs, as far as documents use them as pictures. */
export default function documentArtwork(world: World) {
  const { templates, withDesign, answer } = world.use(companyTemplates)
  const find = (id: unknown) => {
    const design = DESIGNS.find((known) => known.id === Number(id))
    if (!design) throw refuse(404, 'There is no such design.')
    return design
  }

  world.on('GET /api/creatives/designs', () => ({
    designs: DESIGNS.map(({ pages: _, ...design }) => design),
  }))
  world.on('GET /api/creatives/designs/:id', ({ params }) => {
    const { id, title, revision, pages } = find(params.id)
    const [, ...others] = pages
    return {
      id,
      revision,
      document: {
        schema: 'qv_creative_v1',
        title: pages[0] ?? title,
        pages: others.map((name) => ({ title: name })),
      },
    }
  })
  world.on('GET /api/creatives/designs/:id/thumbnail', ({ params }) => {
    find(params.id)
    return new Response(PHOTO, { headers: { 'Content-Type': 'image/png' } })
  })
  world.on(
    'POST /api/companies/:company/document-templates/:id/creative-artwork',
    ({ params, json }) => {
      const { design_id, revision, slot = '' } = json<Record<string, string | number>>()
      const design = find(design_id)
      if (design.revision !== revision)
        throw refuse(409, 'This design has changed. Open it again, then choose its page.')
      const template = templates.get(params.id)
      const data_uri = `data:image/png;base64,${PHOTO.toString('base64')}`
      const blocks = withDesign(template.blocks, {
        ...readDocumentDesign(template.blocks),
        [slot]: { name: design.title, data_uri },
      })
      return answer(templates.change(template.id, { blocks }))
    },
  )
}
