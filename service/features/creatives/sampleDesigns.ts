/*
 * Builds the sample designs, from a nearly empty one to one with 12 full pages, along with small
 * functions that create their elements. Those functions set common defaults and let each design
 * override them, and derive element IDs from names. A design is a list of versions, and most have
 * just one; the flyer is built once and cut down to get its earlier versions. The constants
 * further down are read when createSampleDesigns is called, so it mustn't be called before this
 * module has loaded.
 */
import { newBrandKit } from '../../../src/creatives/document/brand.ts'
import type {
  CreativeDocument,
  DesignElement,
  DesignPage,
} from '../../../src/creatives/document/records.ts'

const [NAVY, AMBER, PAPER, SLATE] = ['#16324f', '#f5a623', '#f7f4ee', '#8aa1b1']

/**
 * IDs of uploaded files, which end up as the file_id of image elements and as the logo of a brand.
 */
interface SamplePictures {
  house: number
  logo: number
}

/**
 * What a sample has to provide: the fields of a page, without its editor state. All other fields
 * of a document are optional.
 */
type Drawing = Partial<CreativeDocument> & Omit<DesignPage, 'editor'>

/**
 * One design with its history. The type of the versions demands at least one, so there is no
 * design without content.
 */
export interface SampleDesign {
  /** All versions of the design, oldest first. */
  versions: readonly [Drawing, ...Drawing[]]
  archived?: boolean
}

/** Creates the sample designs, oldest first. */
export const createSampleDesigns = (pictures: SamplePictures): SampleDesign[] => [
  { versions: [createLargeSampleDesign()] },
  { versions: [createWinterOfferDesign()], archived: true },
  ...createSingleVersionSampleDesigns(pictures).map((drawing): SampleDesign => ({
    versions: [drawing],
  })),
  { versions: createFlyerVersions(pictures) },
]

const createSingleVersionSampleDesigns = ({ house, logo }: SamplePictures): Drawing[] => [
  {
    title: 'Yard sign',
    width: 1728,
    height: 1152,
    background: NAVY,
    brief: 'For the front yard while we’re working. It should be readable from a passing car.',
    elements: [
      createRectangleElement('Accent', [0, 960, 1728, 192], AMBER),
      createImageElement('Logo', [624, 90, 480, 240], logo, { locked: true, image_fit: 'contain' }),
      createTextElement('Headline', [100, 380, 1528, 400], 'A new roof\nby Brightwater', PAPER, {
        font_size: 170,
        bold: true,
        align: 'center',
        line_height: 1.1,
      }),
      createTextElement('Phone', [100, 985, 1528, 130], '(555) 010-0100', NAVY, {
        font_size: 110,
        bold: true,
        align: 'center',
      }),
    ],
  },
  {
    title: 'Storm season',
    width: 1080,
    height: 1080,
    background: NAVY,
    brief: 'Three short scenes before the fall storms. Message: Call us before the rain gets in.',
    motion: { scene_seconds: 4, transition: 'fade', text_effect: 'rise', photo_effect: 'zoom' },
    elements: [
      createEllipseElement('Sun', [640, -140, 620, 620], AMBER),
      createTextElement('Headline', [90, 420, 900, 420], 'Storms are coming.', PAPER, HEADLINE),
      createTextElement('Hint', [90, 900, 900, 80], 'Is your roof ready?', SLATE, {
        font_size: 48,
      }),
    ],
    pages: [
      {
        title: 'What we do',
        width: 1080,
        height: 1080,
        background: PAPER,
        elements: [
          createImageElement('House', [0, 0, 1080, 640], house),
          createTextElement('Offer', [90, 700, 900, 260], 'We check every shingle.', NAVY, {
            ...HEADLINE,
            font_size: 92,
          }),
        ],
      },
      {
        title: 'Call us',
        width: 1080,
        height: 1080,
        background: AMBER,
        elements: [
          createTextElement(
            'Call',
            [90, 300, 900, 260],
            'Call before\nit rains in.',
            NAVY,
            HEADLINE,
          ),
          createRectangleElement('Button', [90, 680, 660, 150], NAVY, { radius: 75 }),
          createTextElement('Phone', [90, 718, 660, 90], '(555) 010-0100', PAPER, {
            font_size: 62,
            bold: true,
            align: 'center',
          }),
        ],
      },
    ],
  },
  {
    title: 'Maya’s business card',
    width: 336,
    height: 192,
    background: PAPER,
    bleed_mm: 3,
    brand: {
      ...newBrandKit(),
      name: 'Brightwater brand',
      // Use uppercase colors in this sample, because users can enter them that way, too.
      colors: [NAVY, AMBER, PAPER].map((color) => color.toUpperCase()),
      heading_font: 'Georgia',
      body_font: 'Arial',
      logo_file_id: logo,
    },
    elements: [
      createRectangleElement('Edge', [0, 0, 12, 192], AMBER),
      createTextElement('Name', [32, 34, 280, 30], 'Maya Lindqvist', NAVY, {
        font: 'Georgia',
        font_size: 24,
        bold: true,
      }),
      createTextElement(
        'Contact',
        [32, 108, 190, 56],
        'Brightwater Roofing\n(555) 010-0100',
        NAVY,
        {
          font_size: 14,
          line_height: 1.5,
        },
      ),
      createImageElement('Logo', [226, 112, 84, 42], logo, { image_fit: 'contain' }),
    ],
  },
]

/** Creates the versions of a flyer. The first one only has a photo and a headline. */
function createFlyerVersions(pictures: SamplePictures): SampleDesign['versions'] {
  const flyer = createFlyerDesign(pictures)
  // The versions are cut from the finished list, so the order of elements in createFlyerDesign
  // decides what each one shows.
  const { elements } = flyer
  // The first version has the photo, the band and the headline, the second adds the details, and
  // the third adds the offer and the paper background. Only the last one has the contact text.
  // Elements keep their IDs from one version to the next.
  return [
    { ...flyer, background: '#ffffff', elements: elements.slice(0, 3) },
    { ...flyer, background: '#ffffff', elements: elements.slice(0, 4) },
    { ...flyer, elements: elements.slice(0, 6) },
    flyer,
  ]
}

/**
 * The sample feedback in reviews.ts looks for this title, so change it in both places. Add new
 * elements at the end, or adjust the numbers in createFlyerVersions.
 */
const createFlyerDesign = ({ house }: SamplePictures): Drawing => ({
  title: 'Spring roof check',
  width: 816,
  height: 1056,
  background: PAPER,
  brief: 'A flyer for the mailboxes around Harbor Street.',
  notes: 'Maya: Ask Tom if the date still works.',
  elements: [
    createImageElement('House', [0, 0, 816, 470], house),
    createRectangleElement('Band', [0, 470, 816, 14], AMBER),
    createTextElement('Headline', [64, 520, 688, 170], 'Spring roof check', NAVY, {
      font_size: 76,
      bold: true,
      line_height: 1.05,
    }),
    createTextElement(
      'Details',
      [64, 640, 688, 170],
      'Winter takes its toll. We check shingles, flashing, and gutters, and tell you what can wait.',
      NAVY,
      { font_size: 27, line_height: 1.4 },
    ),
    createRectangleElement('Offer field', [64, 838, 330, 132], NAVY, { radius: 12 }),
    createTextElement('Offer', [64, 858, 330, 90], 'Free until\nApril 30', PAPER, {
      font_size: 36,
      bold: true,
      align: 'center',
    }),
    createTextElement('Contact', [430, 858, 330, 90], 'Brightwater Roofing\n(555) 010-0100', NAVY, {
      font_size: 24,
      line_height: 1.5,
    }),
  ],
})

const createWinterOfferDesign = (): Drawing => ({
  title: 'Winter offer',
  width: 1080,
  height: 1080,
  background: SLATE,
  elements: [
    createTextElement(
      'Headline',
      [90, 380, 900, 300],
      'Snow load?\nWe clear roofs.',
      PAPER,
      HEADLINE,
    ),
  ],
})

/** Creates the largest design that can be saved, to check that the editor is still fast. */
function createLargeSampleDesign(): Drawing {
  // Each page has 80 elements: a text, a wave and 78 shapes. The text is a phrase of 29 characters
  // repeated 137 times, which makes 3,973.
  const createPage = (place: number): DesignPage => ({
    title: `Page ${place}`,
    width: 1600,
    height: 1000,
    background: PAPER,
    elements: [
      createTextElement(
        'Long text',
        [40, 20, 1520, 120],
        'Shingles, flashing, gutters. '.repeat(137),
        SLATE,
        {
          font_size: 5,
        },
      ),
      createWavePath(),
      ...Array.from({ length: 78 }, (_each, index) => {
        // Places the shapes in 6 rows of 13. Shape 14 is in the second column and row, at 40 + 118
        // = 158 and 330 + 108 = 438. The last one, 77, starts at 1456 and 870 and ends at 1556 and
        // 960, just inside the page of 1600 by 1000.
        const box: Box = [40 + (index % 13) * 118, 330 + Math.floor(index / 13) * 108, 100, 90]
        // The remainder is always 0, 1 or 2, so the fallback is never used. It's there for the
        // type checker.
        const fill = [NAVY, AMBER, SLATE][index % 3] ?? NAVY
        // Odd numbers become rectangles and even ones ellipses. The number in the name keeps the
        // IDs unique, such as "box-1" and "disc-2".
        return index % 2
          ? createRectangleElement(`Box ${index}`, box, fill)
          : createEllipseElement(`Disc ${index}`, box, fill)
      }),
    ],
  })
  // The first of the 12 pages becomes the document itself, and the other 11 go into its list of
  // pages.
  const [first, ...pages] = Array.from({ length: 12 }, (_each, index) => createPage(index + 1))
  // The title has to follow the spread, or the design would be called "Page 1".
  return { ...first!, title: 'Every page full', pages }
}

/**
 * A sine curve of 256 points. Dividing by 255 instead of 256 makes the last point land exactly on
 * 1, and halving and shifting the sine keeps the height between 0 and 1 as well.
 */
const createWavePath = (): DesignElement => ({
  type: 'path',
  ...createElementFields('Wave', [40, 160, 1520, 140], AMBER),
  path: {
    points: Array.from({ length: 256 }, (_each, index) => [
      index / 255,
      0.5 + 0.5 * Math.sin(index / 6),
    ]),
    closed: false,
    stroke: AMBER,
    stroke_width: 4,
  },
})

type Box = [x: number, y: number, width: number, height: number]

/**
 * Shared look of large headlines. It's spread after the defaults of createTextElement, so it
 * replaces Arial with Lato. A design can still override single values after it, such as a font
 * size of 92.
 */
const HEADLINE = { font: 'Lato', font_size: 120, bold: true, line_height: 1.05 }

/**
 * Fields that all kinds of elements share. The ID comes from the name, so "Offer field" becomes
 * "offer-field", and two elements on a page mustn't have the same name.
 */
const createElementFields = (name: string, [x, y, width, height]: Box, fill: string) => ({
  id: name.toLowerCase().replaceAll(' ', '-'),
  name,
  x,
  y,
  width,
  height,
  fill,
  locked: false,
})

export function createRectangleElement(
  name: string,
  box: Box,
  fill: string,
  extraFields: object = {},
): DesignElement {
  return { type: 'rect', ...createElementFields(name, box, fill), ...extraFields }
}

export function createEllipseElement(name: string, box: Box, fill: string): DesignElement {
  return { type: 'ellipse', ...createElementFields(name, box, fill) }
}

/**
 * Unlike with the other shapes, the extra fields are required, because there is no default font
 * size and each caller has to choose one.
 */
export function createTextElement(
  name: string,
  box: Box,
  words: string,
  fill: string,
  extraFields: object,
): DesignElement {
  return {
    type: 'text',
    ...createElementFields(name, box, fill),
    text: words,
    font: 'Arial',
    wrap: true,
    ...extraFields,
  }
}

/**
 * Pictures fill their box by default, which may crop them. Logos are passed 'contain' instead, so
 * they're shown whole.
 */
function createImageElement(
  name: string,
  box: Box,
  file_id: number,
  extraFields: object = {},
): DesignElement {
  return {
    type: 'image',
    ...createElementFields(name, box, SLATE),
    file_id,
    image_fit: 'cover',
    ...extraFields,
  }
}
