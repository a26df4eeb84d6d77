/*
 * Stores each mockup in the `interactive` field of a saved design, with up to two versions:
 * `current`, the working one, and `candidate`, a proposal. Generating writes only the candidate,
 * which then becomes the working version through "accept" or disappears through "discard".
 * Importing a page skips the proposal and creates a working version at once. Changes to an
 * existing mockup go through `replaceMockup`, and the request names the revision of the design
 * that it expects. The list also covers designs that have a screen flow or a linked page instead
 * of a mockup.
 */
import type { CreativeDocument, TextElement } from '../../../src/creatives/document/records.ts'
import type { Mockup, MockupVersion } from '../../../src/creatives/mockups/mockups.ts'
import { dateTimeFromNow } from '../../company/dates.ts'
import { createDownloadResponse } from '../../world/download.ts'
import { paginate } from '../../world/paging.ts'
import { refuse, type World } from '../../world/world.ts'
import files from '../files/files.ts'
import designs, { createPageSvgRenderer, toDesignResponse, type StoredDesign } from './designs.ts'
import { renderPrototypeHtml } from './screenFlow.ts'

/**
 * `design_id` and `expected_revision` belong together and point to an existing mockup. Which
 * fields of `prototype_request` are read depends on `action`: "import" reads `file_id`, "restore"
 * reads `restore_revision`, and "generate" without a saved design reads `source_design_id`.
 */
interface Order {
  design_id?: number
  expected_revision: number
  document?: { title: string }
  prototype_request: {
    action: string
    instructions: string
    screens: string[]
    file_id: number
    source_design_id: number
    restore_revision: number
  }
}

/**
 * Endpoints for interactive mockups of apps and websites. To see an error message, enter
 * instructions that contain "refuse".
 */
export default function mockups(world: World) {
  const savedDesigns = world.use(designs)
  const storedFiles = world.use(files)
  // The result is undefined for a design that isn't a mockup, and either version can be absent, so
  // callers must check for both.
  const getMockup = ({ document }: StoredDesign) =>
    document.interactive as Partial<Mockup> | undefined
  const addMockup = (title: string, mockupData: Partial<Mockup>) =>
    savedDesigns.add({ document: { ...DEFAULT_FIELDS, title, interactive: mockupData } })
  // The new data replaces the whole `interactive` field and isn't merged into it. A key that the
  // caller leaves out, such as `candidate`, is therefore gone afterwards. The rest of the document
  // is taken from the design that is passed in, not read from the store again.
  const replaceMockup = ({ id, document }: StoredDesign, newMockupData: Partial<Mockup>) =>
    savedDesigns.change(id, {
      document: { ...document, interactive: newMockupData },
      updated_at: new Date().toISOString(),
    })

  const calculated = addMockup('Roof calculator', {
    origin: 'chat',
    current: createCalculatorMockup('What will my roof cost?', '#f5a623'),
    candidate: {
      ...createCalculatorMockup('Your new roof, in two numbers', '#1f7a6d'),
      note: 'The question is shorter, and the result appears next to it.',
    },
  })
  // `addMockup` takes no date, so the sample gets its age in a second step.
  savedDesigns.change(calculated.id, { updated_at: dateTimeFromNow(-40) })
  savedDesigns.add({ document: OFFERS, updated_at: dateTimeFromNow(-55) })

  world.on('GET /api/creatives/interactive', ({ query }) => {
    // Archived designs are left out. A design qualifies through the first of the three fields that
    // isn't null or undefined.
    const all = savedDesigns
      .all()
      .filter(
        ({ archived, document }) =>
          !archived && (document.interactive ?? document.prototype ?? document.mockup_file_id),
      )
    const { rows, pagination } = paginate(all, query, 20)
    return {
      items: rows.map((design) => {
        // A mockup takes precedence over a screen flow, so a design that has both is listed as
        // "interactive". What remains after these two was let through by its linked file.
        const mockup = getMockup(design)
        return {
          id: design.id,
          title: design.document.title,
          kind: mockup ? 'interactive' : design.document.prototype ? 'screen_flow' : 'linked_html',
          origin: mockup?.origin ?? 'design',
          revision: design.revision,
          has_candidate: Boolean(mockup?.candidate),
          has_current: Boolean(mockup?.current),
        }
      }),
      next_page:
        pagination.current_page < pagination.last_page ? pagination.current_page + 1 : null,
    }
  })
  world.on('GET /api/creatives/interactive/:id/download', ({ params }) => {
    const design = savedDesigns.get(params.id)
    // Only the working version can be downloaded. A mockup that has just a candidate gets the 404
    // until the candidate is accepted.
    const page = getMockup(design)?.current?.html
    if (!page) throw refuse(404, 'There’s no working version yet.')
    return createDownloadResponse(
      new File([page], `${design.document.title}.html`, { type: 'text/html' }),
    )
  })
  world.on('POST /api/creatives/interactive', async ({ json }) => {
    const { design_id, expected_revision, document, prototype_request } = json<Order>()
    if (!prototype_request) throw refuse(422, 'Choose what should happen with the mockup.')
    const { action, instructions, ...order } = prototype_request
    // Actions such as "accept" can come without instructions: `test` turns undefined into the text
    // "undefined", which doesn't match.
    if (/refuse/i.test(instructions))
      throw refuse(422, 'This mockup couldn’t be created. Try a different description.')
    // Without a `design_id` this is null, and only "import" and "generate" can go on from there.
    const savedDesign = design_id ? savedDesigns.getAtRevision(design_id, expected_revision) : null
    const createMockupResponse = (design: StoredDesign, message: string) => ({
      success: true,
      design: toDesignResponse(design),
      message,
    })
    // An import adds a new design even if the request names an existing one.
    if (action === 'import') {
      const { content } = storedFiles.get(order.file_id)
      if (content.type !== 'text/html') throw refuse(422, 'Only pages can become mockups.')
      const page = { html: await content.text(), note: '', screens: [] }
      const title = document?.title ?? 'Chat prototype'
      return createMockupResponse(
        addMockup(title, { origin: 'chat', current: page }),
        'Saved as a mockup.',
      )
    }
    // "generate" has two meanings. Without a saved design, it renders the source layout to a page
    // and adds a new design for it, leaving the source as it is. With one, it falls through to the
    // `switch` below and proposes a change. The first page is also just a candidate, so this
    // mockup has no working version yet.
    if (action === 'generate' && !savedDesign) {
      const source = savedDesigns.get(order.source_design_id)
      const page = {
        html: await renderPrototypeHtml(source.document, createPageSvgRenderer(storedFiles)),
        note: 'Made from your layout.',
        screens: [{ id: 'home', name: 'Home' }],
      }
      const title = document?.title ?? source.document.title
      return createMockupResponse(
        addMockup(title, { origin: 'design', candidate: page }),
        'A first version is ready.',
      )
    }
    const mockup = savedDesign && getMockup(savedDesign)
    if (!savedDesign || !mockup) throw refuse(422, 'Open a mockup first.')
    const { candidate, current, origin = 'chat' } = mockup
    switch (action) {
      case 'generate': {
        // The first 60 characters of the instructions become the heading, and the note keeps the
        // full text. Spreading `mockup` preserves the working version, while an earlier candidate
        // is overwritten.
        const proposal = {
          ...createCalculatorMockup(instructions.slice(0, 60), '#5a4fcf'),
          note: instructions,
        }
        return createMockupResponse(
          replaceMockup(savedDesign, { ...mockup, candidate: proposal }),
          'A proposed version is ready.',
        )
      }
      case 'accept':
        // The new data has no `candidate` key, so accepting a second time ends in this 409.
        if (!candidate) throw refuse(409, 'There’s nothing left to accept.')
        return createMockupResponse(
          replaceMockup(savedDesign, { origin, current: candidate }),
          'This is the working version now.',
        )
      case 'discard':
        // If there was never a working version, `current` is stored as null, and the mockup then
        // has neither version. Discarding when there is no candidate isn't an error.
        return createMockupResponse(
          replaceMockup(savedDesign, { origin, current: current ?? null }),
          'The working version hasn’t changed.',
        )
      case 'restore': {
        // Only the `interactive` field of the old version is brought back; the title and layout
        // stay as they are now. A revision that was saved before the design had a mockup is
        // treated like one that doesn't exist.
        const version = savedDesign.versions.find(
          ({ revision }) => revision === order.restore_revision,
        )
        const before = version?.document.interactive as Partial<Mockup> | undefined
        if (!before) throw refuse(404, 'This version no longer exists.')
        return createMockupResponse(
          replaceMockup(savedDesign, before),
          'Restored as a new version.',
        )
      }
      case 'designer':
        // The converted background and elements are merged into a copy of the design first, so
        // that a single change saves the layout together with the unchanged mockup.
        return createMockupResponse(
          replaceMockup(
            {
              ...savedDesign,
              document: { ...savedDesign.document, ...convertMockupToLayout(current) },
            },
            mockup,
          ),
          'An editable layout is ready.',
        )
      default:
        throw refuse(422, 'Mockups don’t support this action.')
    }
  })
}

/**
 * Spreading this object copies only its top level, so the copies share one `elements` array.
 * Replace that array in a copy instead of pushing to it.
 */
const DEFAULT_FIELDS: CreativeDocument = {
  schema: 'qv_creative_v1',
  title: '',
  width: 1200,
  height: 800,
  background: '#ffffff',
  elements: [],
  brief: '',
  notes: '',
  company_id: null,
  project_id: null,
}

/**
 * The price in the page is the area times 95, so the initial output must fit the slider's initial
 * value: 120 × 95 = 11,400. The title can come from a user's instructions, and escaping "<" keeps
 * tags in it from becoming part of the page.
 */
const createCalculatorMockup = (title: string, color: string): MockupVersion => ({
  html: `<!doctype html><html lang="en"><meta charset="utf-8"><meta name="viewport" content="width=device-width"><title>Roof calculator</title><style>body{font:18px/1.5 system-ui;margin:0;display:grid;place-items:center;min-height:100vh;background:#f7f4ee;color:#16324f}main{padding:32px;max-width:440px}input{font:inherit;width:100%;accent-color:${color}}output{font-size:48px;font-weight:700;color:${color}}</style><main><h1>${title.replaceAll('<', '&lt;')}</h1><label>Roof area: <b id="area">120</b> m²<input type="range" min="40" max="400" value="120" oninput="area.textContent=this.value;sum.textContent='$'+(this.value*95).toLocaleString()"></label><p><output id="sum">$11,400</output></p></main></html>`,
  note: '',
  screens: [
    { id: 'question', name: 'Question' },
    { id: 'result', name: 'Result' },
  ],
})

/**
 * The width leaves the same margin of 96 on both sides of a page that is 1200 wide: 1200 - 2 × 96
 * = 1008. The height is one and a half times the font size, so 64 gives 96. Sizes above 40 count
 * as headings and are bold.
 */
const createTextElement = (
  id: string,
  text: string,
  y: number,
  font_size: number,
): TextElement => ({
  id,
  name: text,
  type: 'text',
  text,
  x: 96,
  y,
  width: 1008,
  height: font_size * 1.5,
  fill: '#16324f',
  font: 'Arial',
  font_size,
  bold: font_size > 40,
  wrap: true,
  align: 'left',
  locked: false,
})

/**
 * Converts a mockup to an editable layout, which contains the mockup's texts one below the other.
 */
function convertMockupToLayout(version: MockupVersion | null | undefined) {
  // `\1` requires the closing tag to match the opening one, and the `s` flag lets a text span
  // several lines. Matches don't overlap, so a label inside a paragraph becomes part of the
  // paragraph's text. The calculator page yields three parts: its heading, "Roof area: 120 m²" and
  // "$11,400".
  const parts = version?.html.matchAll(/<(h1|h2|p|label|button)\b[^>]*>(.*?)<\/\1>/gs) ?? []
  const elements = [...parts].map(([, tag, inner = ''], index) => {
    // Tags must go before "&lt;" is decoded. In the other order, a "<" that the user typed could
    // be taken for the start of a tag and removed with the text after it.
    const text = inner.replaceAll(/<[^>]+>/g, '').replaceAll('&lt;', '<')
    // The parts start at y = 160, 320, 480 and so on. The tallest element is 96 high, which leaves
    // a gap of at least 64.
    return createTextElement(`part-${index + 1}`, text, 160 + 160 * index, tag === 'h1' ? 64 : 36)
  })
  return { background: '#f7f4ee', elements }
}

/**
 * Page 0 is the document's own `elements`, and page 1 is the first entry in `pages`. Each link's
 * `object_id` must be the id of an element on the link's page, and its `target` the id of a
 * screen, so rename them together.
 */
const OFFERS: CreativeDocument = {
  ...DEFAULT_FIELDS,
  title: 'Offers, screen by screen',
  background: '#f7f4ee',
  elements: [
    createTextElement('heading', 'A roof check in April is free', 240, 72),
    createTextElement('book', 'Book a visit', 440, 36),
  ],
  pages: [
    {
      title: 'Thank you',
      width: 1200,
      height: 800,
      background: '#f7f4ee',
      elements: [
        createTextElement('thanks', 'Thank you. We’ll call you today.', 240, 72),
        createTextElement('back', 'Back to the offer', 440, 36),
      ],
    },
  ],
  prototype: {
    start: 'offer',
    screens: [
      { id: 'offer', name: 'Offer', desktop: 0, tablet: null, mobile: null },
      { id: 'thanks', name: 'Thank you', desktop: 1, tablet: null, mobile: null },
    ],
    links: [
      { screen: 'offer', page: 0, object_id: 'book', target: 'thanks', label: 'Book a visit' },
      { screen: 'thanks', page: 1, object_id: 'back', target: 'offer', label: 'Back to the offer' },
    ],
  },
}
