/*
 * Answers chat messages that ask for a design, a picture, advice on a website template or a
 * clickable mockup. `skills` pairs patterns with answers, whose parameters after the turn are the
 * pattern's groups. Requests for designs end in `buildDesignFromBrief`, which splits the brief
 * into a headline and details, and in `addDesignAndAnswer`, which stores the design and reports it
 * in an event. Mockups become files instead, and the advice on templates changes nothing.
 */
import { DESIGN_FORMATS, findDesignFormatInBrief } from '../../../src/creatives/document/formats.ts'
import { newCreativeDocument } from '../../../src/creatives/document/pages.ts'
import type { CreativeDocument, DesignPage } from '../../../src/creatives/document/records.ts'
import type { Answer } from '../../assistant/answer.ts'
import { startPictureGeneration } from '../../assistant/demos.ts'
import { createResourceChangedEvent } from '../../assistant/events.ts'
import { askForDetails } from '../../assistant/next.ts'
import type { Skill } from '../../assistant/skills.ts'
import { capitalize } from '../../assistant/words.ts'
import { ACCOUNT } from '../../company/company.ts'
import { makeFile } from '../../company/makeFile.ts'
import { escapeXml } from '../../company/xml.ts'
import type { World } from '../../world/world.ts'
import session from '../app/session.ts'
import files from '../files/files.ts'
import designs from './designs.ts'
import { createRectangleElement, createTextElement } from './sampleDesigns.ts'

/**
 * Supplies the alternatives in two regular expressions. It must be defined before `skills`, which
 * builds one of them while the module loads.
 */
const KIND = 'flyer|poster|yard sign|business card|logo|menu|invitation|brochure|social post'

const skills: Skill[] = [
  {
    // Matches the message that the Creatives panel sends, with the format that the user has
    // selected there.
    pattern:
      /^create a new editable creatives design in (.+?) format, (\d+) × (\d+) pixels\. my brief: ([^]+?)\.? keep text and layout editable/i,
    // The groups arrive as text, so the sizes are converted to numbers. Only a format whose name
    // contains “card” gets a back side.
    answer: ({ world }, format = '', width = '', height = '', brief = '') =>
      addDesignAndAnswer(
        world,
        buildDesignFromBrief(brief, Number(width), Number(height), /card/i.test(format)),
      ),
  },
  {
    example: 'Design a flyer for our spring roof check',
    pattern: new RegExp(
      `^(?:(?:design|make|create)(?: me)? |(?:i need )?(?=an? \\w+(?: \\w+)? (?:for|about)\\b))an? (?:new )?(${KIND})(?: for| about| with)? (.+[^?])$`,
      'i',
    ),
    // `kind` only selects the format, and `subject` becomes the text. The example above gives
    // “flyer” and “our spring roof check”.
    answer: ({ world }, kind = '', subject = '') => createDesignFromBrief(world, subject, kind),
  },
  {
    pattern:
      /^(?:make|create|draw)(?: me)? an? (?:(?:image|picture) for|concept image|logo idea)\b|^["“].+\b(?:wide|square|tall) format["”]?$/i,
    answer: startPictureGeneration,
  },
  {
    // Matches the message that the editor for site templates sends.
    pattern: /^help refine my qv site template “([^”]+)”.*?current sections: (.+?)\. suggest\b/i,
    answer(_turn, title = '', sections = '') {
      // The first section gets the advice for a headline, whatever its name is. In “Hero,
      // Services, Contact us”, only the last one gets the advice about a button.
      const [first = '', ...others] = sections.split(', ')
      const lines = [
        `**${first}**: keep it as the largest line, with your phone number directly below and one photo of a finished roof.`,
        ...others.map((name) =>
          /call|contact/i.test(name)
            ? `**${name}**: one button, “Call us now”, and your opening hours.`
            : `**${name}**: three short points with a photo each, instead of a long text.`,
        ),
      ]
      return {
        text: `Here are my suggestions for “${title}”:\n\n${lines.map((line) => `- ${line}`).join('\n')}\n\nI haven’t changed anything.`,
      }
    },
  },
  {
    pattern: /\b(?:interactive|clickable) html mockup\b/i,
    answer: () =>
      askForDetails(['which screens should it have, separated by commas'], ({ world }, words) => {
        // `words` is the user's reply to the question. Both “Home, Prices, and Contact” and “Home,
        // Prices and Contact” give three names.
        const content = makeFile('mockup.html', createMockupHtml(words.split(/, (?:and )?| and /)))
        const { id } = world.use(files).add({ content, title: 'Clickable mockup' })
        return {
          steps: ['Drawing the screens…'],
          text: `Here’s a clickable mockup: [mockup.html](/api/files/${id}/download). Replace the text in brackets with your own.`,
          events: [createResourceChangedEvent('files', id)],
        }
      }),
  },
]
export default skills

/** Creates the HTML of a page with one screen for each name, and links between all of them. */
function createMockupHtml(screenNames: readonly string[]): string {
  // Names are user input and go into the title, links and headings, so they're escaped here,
  // before any of these is built.
  const screens = screenNames.map((name) => escapeXml(capitalize(name.trim())))
  const links = screens.map((name, index) => `<a href="#s${index}">${name}</a>`).join(' ')
  // The links work without a script: CSS shows the section whose id is in the URL's fragment.
  // Until a later section is targeted, it shows the first one, so the page doesn't open empty.
  return `<!doctype html><meta name="viewport" content="width=device-width"><title>${screens[0]}</title>
<style>body{font:18px/1.5 system-ui;margin:0;color:${NAVY};background:${PAPER}}nav{display:flex;flex-wrap:wrap;gap:1rem;padding:1rem;background:${AMBER}}a{color:inherit}section{display:none;padding:2rem}section:target,section:first-of-type:not(:has(~section:target)){display:block}</style>
<nav>${links}</nav>
${screens.map((name, index) => `<section id="s${index}"><h1>${name}</h1><p>[What people read here]</p></section>`).join('\n')}`
}

/** Creates a design from a brief. Its format, such as a card, depends on the words in `kind`. */
export function createDesignFromBrief(world: World, brief: string, kind = brief): Answer {
  // Without a `kind`, the brief itself is searched for a format. If none is found, the first one
  // in `DESIGN_FORMATS` applies.
  const { key, width, height } = findDesignFormatInBrief(kind) ?? DESIGN_FORMATS[0]
  return addDesignAndAnswer(world, buildDesignFromBrief(brief, width, height, key === 'card'))
}

/**
 * Stores the design before it builds the answer, because the event needs the id and revision from
 * the table.
 */
function addDesignAndAnswer(world: World, document: CreativeDocument): Answer {
  const { id, revision } = world
    .use(designs)
    .add({ document, updated_at: new Date().toISOString() })
  const { title } = document
  return {
    steps: ['Reading your brief…', 'Laying out the page…'],
    text: `“${title}” is in Creatives. You can edit all of its text and shapes. Replace anything in brackets with your own details.`,
    events: [
      {
        ...createResourceChangedEvent('creatives', id),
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

const PHONE = '(555) 010-0100'
const MAX_HEADLINE_LENGTH = 60

/** Matches the beginning of a request, such as "a flyer for", which isn't part of the headline. */
const REQUEST_START = new RegExp(
  `^(?:an? )?(?:new )?(?:${KIND})(?: (?:for|about|with|that says)\\b|:) ?`,
  'i',
)

/**
 * Lays out a design with the text of a brief. The headline ends at the first comma of the brief, or
 * else after about 60 characters. The rest of the brief is below the headline.
 */
function buildDesignFromBrief(
  brief: string,
  width: number,
  height: number,
  hasBackSide: boolean,
): CreativeDocument {
  // The order matters: “our” is at the start only once the request before it is gone. “A flyer for
  // our spring roof check” becomes “our spring roof check”, then “spring roof check”.
  const words = capitalize(
    brief
      .trim()
      .replace(/\b(?:with )?our phone number\b/i, `call ${PHONE}`)
      .replace(REQUEST_START, '')
      .replace(/^(?:an?|our|the) /i, ''),
  )
  // A period, colon or semicolon also ends the headline. Without any of these in reach, it ends at
  // the last space that fits, so words stay whole. If there's no such place, as in a single word
  // of 70 letters, all the text becomes the headline and `rest` is empty.
  const [, title = words, rest = ''] =
    new RegExp(`^([^,.:;]{1,${MAX_HEADLINE_LENGTH}})(?:[,.:;]\\s*|\\s+|$)([^]*)$`).exec(words) ?? []
  const front = buildHeadlinePage(title, rest, width, height, PAPER, NAVY)
  const back = buildHeadlinePage(PHONE, '', width, height, NAVY, PAPER)
  return {
    ...newCreativeDocument(),
    ...front,
    brief,
    ...(hasBackSide && { pages: [{ ...back, title: 'Back' }] }),
  }
}

function buildHeadlinePage(
  title: string,
  details: string,
  width: number,
  height: number,
  background: string,
  textColor: string,
): DesignPage {
  // Margin and font size depend on the shorter side. A page of 1000 × 1400 has a margin of 90, a
  // headline size of 100 and a text width of 820.
  const margin = Math.round(Math.min(width, height) * 0.09)
  const size = Math.round(Math.min(width, height) * 0.1)
  const wide = width - 2 * margin
  // On a page of 1000 × 1400, the headline's box goes from 90 to 650, the offer's from 678 to
  // 1070, and the band from 1220 to 1400. The last line starts at 1256, inside the band, so it's
  // navy on both sides of a card, whatever `textColor` is.
  return {
    title,
    width,
    height,
    background,
    elements: [
      createRectangleElement('Band', [0, height - 2 * margin, width, 2 * margin], AMBER),
      createTextElement('Headline', [margin, margin, wide, height * 0.4], title, textColor, {
        font: 'Georgia',
        font_size: size,
        bold: true,
        line_height: 1.1,
      }),
      ...(details
        ? [
            createTextElement(
              'Offer',
              [margin, margin + height * 0.42, wide, height * 0.28],
              capitalize(details),
              textColor,
              {
                font_size: Math.round(size * 0.5),
                line_height: 1.3,
              },
            ),
          ]
        : []),
      createTextElement(
        'Details',
        [margin, height - 1.6 * margin, wide, margin],
        '[Date and place] · Brightwater Roofing',
        NAVY,
        { font_size: Math.round(size * 0.4) },
      ),
    ],
  }
}
