import { newCreativeDocument } from '../../../src/creatives/document/pages.ts'
import type { CreativeDocument, DesignPage } from '../../../src/creatives/document/records.ts'
import type { Answer } from '../../assistant/answer.ts'
import { changed } from '../../assistant/events.ts'
import type { Skill } from '../../assistant/skills.ts'
import { ACCOUNT } from '../../company/company.ts'
import type { World } from '../../world/world.ts'
import session from '../app/session.ts'
import designs from './designs.ts'
import { rect, text } from './sampleDesigns.ts'

const skills: Skill[] = [
  {
    // As Creatives asks for it, with the format that was chosen there.
    hears:
      /^create a new editable creatives design in (.+?) format, (\d+) × (\d+) pixels\. my brief: ([^]+?)\.? keep text and layout editable/i,
    answer: ({ world }, format = '', width = '', height = '', brief = '') =>
      makeDesign(world, drawDesign(brief, Number(width), Number(height), /card/i.test(format))),
  },
  {
    example: 'Design a flyer for our spring roof check',
    hears:
      /^design (?:me )?an? (?:new )?(flyer|poster|business card|social post)(?: for| about)? (.+)$/i,
    answer({ world }, kind = '', subject = '') {
      const [width, height] = SIZES[kind.toLowerCase()] ?? [1080, 1080]
      return makeDesign(world, drawDesign(subject, width, height, /card/i.test(kind)))
    },
  },
  {
    // Whatever the studio asks about a saved design.
    hears: /creatives design #(\d+), revision \d+/i,
    answer({ world }, id = '') {
      const document = world.use(designs).find(Number(id))?.document
      if (!document) return { text: 'I can’t find this design any more.' }
      const { title, brief, pages = [] } = document
      const count = pages.length === 0 ? 'its one page' : `all ${pages.length + 1} pages`
      const goal = brief ? `Your brief says: “${brief}”` : 'It has no brief yet.'
      return {
        steps: ['Opening the design…', 'Looking at its pages…'],
        text: `I looked at ${count} of “${title}”. ${goal}\n\n- The headline reads well from afar.\n- The smallest text could be a little larger.\n- Who should call you after seeing it, and by when?\n\nI have changed nothing.`,
      }
    },
  },
]
export default skills

const SIZES: Record<string, readonly [number, number]> = {
  flyer: [816, 1056],
  poster: [1728, 2304],
  'business card': [336, 192],
}

function makeDesign(world: World, document: CreativeDocument): Answer {
  const { id, revision } = world
    .use(designs)
    .add({ document, updated_at: new Date().toISOString() })
  const { title } = document
  return {
    steps: ['Reading your brief…', 'Laying out the page…'],
    text: `“${title}” is in Creatives. Its words and shapes can all be changed; what I didn’t know stands in brackets.`,
    events: [
      {
        ...changed('creatives', id),
        domain: 'creatives',
        resource_type: 'creative_design',
        action: 'created',
        origin: 'chat',
        account_id: ACCOUNT.id,
        user_id: world.use(session).user.id,
        revision,
        title,
      },
    ],
  }
}

const [NAVY, AMBER, PAPER] = ['#16324f', '#f5a623', '#f7f4ee']

function drawDesign(
  brief: string,
  width: number,
  height: number,
  hasBack: boolean,
): CreativeDocument {
  const words = brief.trim().replace(/^(?:an?|our|the) /i, '')
  const title = words.charAt(0).toUpperCase() + words.slice(1, 60)
  const front = drawPage(title, width, height, PAPER, NAVY)
  const back = drawPage('(555) 010-0100', width, height, NAVY, PAPER)
  return {
    ...newCreativeDocument(),
    ...front,
    brief,
    ...(hasBack && { pages: [{ ...back, title: 'Back' }] }),
  }
}

function drawPage(
  title: string,
  width: number,
  height: number,
  background: string,
  ink: string,
): DesignPage {
  const margin = Math.round(Math.min(width, height) * 0.09)
  const size = Math.round(Math.min(width, height) * 0.1)
  const wide = width - 2 * margin
  return {
    title,
    width,
    height,
    background,
    elements: [
      rect('Band', [0, height - 2 * margin, width, 2 * margin], AMBER),
      text('Headline', [margin, margin, wide, height * 0.5], title, ink, {
        font: 'Georgia',
        font_size: size,
        bold: true,
        line_height: 1.1,
      }),
      text(
        'Details',
        [margin, height - 1.6 * margin, wide, margin],
        '[Date and place] · Brightwater Roofing',
        NAVY,
        { font_size: Math.round(size * 0.4) },
      ),
    ],
  }
}
