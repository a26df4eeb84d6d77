/*
 * Lists a company's document templates and turns one into a new design. Only the template's name
 * and the labels of its blocks are carried over, as text elements on a single page; the content of
 * the blocks isn't.
 */
import type { CreativeDocument, TextElement } from '../../../src/creatives/document/records.ts'
import { getBlockTypeDetails } from '../../../src/panels/companies/documents/vocabulary.ts'
import { refuse, type World } from '../../world/world.ts'
import companyTemplates from '../companies/companyTemplates.ts'
import designs from './designs.ts'

/**
 * Endpoints for using a company's document template as a design. The design is a copy, so changes
 * don't affect the template.
 */
export default function creativeTemplates(world: World): void {
  const table = world.use(designs)
  const { templates } = world.use(companyTemplates)

  world.on('GET /api/creatives/company-templates', ({ query }) => ({
    templates: templates
      .all()
      .filter(({ company_id }) => company_id === Number(query.get('company_id')))
      .map(({ id, name, doc_type, status }) => ({ id, name, doc_type, status, updated_at: null })),
  }))
  world.on('POST /api/creatives/company-templates/import', ({ json }) => {
    const { company_id, template_id } = json<{ company_id: number; template_id: number }>()
    const template = templates.get(template_id)
    // A template of another company is reported as gone.
    if (template.company_id !== company_id) throw refuse(404, 'This template no longer exists.')
    const { id, revision, document } = table.add({
      document: createSectionListDesign(
        template.name,
        company_id,
        template.blocks.map((block) => getBlockTypeDetails(block.block_type).label),
      ),
    })
    return {
      success: true,
      design: { id, revision, document },
      message: 'Copied as a new design.',
    }
  })
}

/** Creates a design whose page lists the sections of a document template. */
function createSectionListDesign(
  title: string,
  company_id: number,
  sectionTitles: string[],
): CreativeDocument {
  // Stacks the texts 64 units apart, each 56 high, so 8 units stay free between them. Index 0 is
  // the title and gets the large bold font.
  const createTextElement = (text: string, index: number): TextElement => ({
    id: `section-${index}`,
    name: text.slice(0, 120),
    type: 'text',
    text,
    x: 72,
    y: 72 + 64 * index,
    width: 672,
    height: 56,
    fill: '#16324f',
    font: 'Arial',
    font_size: index === 0 ? 34 : 18,
    bold: index === 0,
    wrap: true,
    align: 'left',
    locked: false,
  })
  // Fifteen rows fit on the page: the last starts at 72 + 64 × 14 = 968 and ends at 1024, within
  // the height of 1056. The title and up to 14 sections are kept, and further sections are left
  // out.
  return {
    schema: 'qv_creative_v1',
    title,
    width: 816,
    height: 1056,
    background: '#ffffff',
    elements: [title, ...sectionTitles].slice(0, 15).map(createTextElement),
    brief: '',
    notes: '',
    company_id,
    project_id: null,
  }
}
