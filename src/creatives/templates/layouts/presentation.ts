/*
 * Draws single presentation slides on a pen supplied by the caller. One function covers the basic
 * layouts and picks a slide by name, so any slide can be drawn alone. The other covers the
 * remaining styles and picks a slide by its index in a fixed sequence, with the style changing
 * details such as photos, motifs and text sizes. Both end on a dark slide with paper-coloured
 * text, and both take the names of the three work steps from STEPS.
 */
import type { Pen } from '../pen.ts'

/**
 * The slides of the basic presentation layouts. Users can start with one of them or with the whole
 * set.
 */
export const SLIDES = ['cover', 'overview', 'content', 'image', 'closing'] as const

/**
 * Derived from the array, so a name added to SLIDES becomes a valid kind at once. Without a branch
 * of its own in drawSlide, it would be drawn as the image slide.
 */
export type SlideKind = (typeof SLIDES)[number]

const STEPS = ['Understand', 'Plan', 'Deliver'] as const

export function drawSlide(pen: Pen, kind: SlideKind): void {
  const { ink, paper, accent, soft } = pen.look
  // Handled before the shared brand line because this slide has a dark background and needs that
  // line in the paper colour.
  if (kind === 'closing') {
    pen.page.background = ink
    pen.brandLine('YOUR COMPANY', paper)
    pen.box('Accent', [0.68, 0, 0.32, 1], accent)
    pen.heading('Closing', 'Let’s take the\nnext step.', [0.065, 0.34, 0.58, 0.3], 0.065, paper)
    pen.body('Contact', '[Your name]\n[email]  •  [phone]', [0.065, 0.72, 0.58, 0.12], 0.021, paper)
    return
  }
  pen.brandLine()
  if (kind === 'cover') {
    pen.photo('workspace', [0.57, 0, 0.43, 1])
    // Text in a column is given no position of its own: the subtitle follows the title after the
    // skipped gap. The column ends at 0.065 + 0.47 = 0.535, left of the photo at 0.57.
    const column = pen.column(0.065, 0.3, 0.47, 0.9)
    column.heading('Slide title', 'A clear plan\nfor [project]', 0.062)
    column.skip(0.03)
    column.body('Subtitle', '[Who it is for]\n[Date]', 0.022)
  } else if (kind === 'overview') {
    pen.heading('Slide title', 'How we get there', [0.065, 0.19, 0.87, 0.13], 0.055)
    for (const [k, step] of STEPS.entries()) {
      // Cards start at 0.065, 0.365 and 0.665. With a width of 0.27 they are 0.03 apart, and the
      // last ends at 0.935, matching the left margin.
      const x = 0.065 + k * 0.3
      pen.box('Step card', [x, 0.42, 0.27, 0.43], soft)
      pen.heading('Number', `0${k + 1}`, [x + 0.02, 0.46, 0.23, 0.11], 0.05, accent)
      pen.heading('Step', step, [x + 0.02, 0.6, 0.23, 0.06], 0.025)
      pen.body('Detail', '[What happens in this step]', [x + 0.02, 0.68, 0.23, 0.13], 0.018)
    }
  } else if (kind === 'content') {
    pen.heading('Slide title', 'What matters most', [0.065, 0.19, 0.87, 0.12], 0.048)
    for (const k of [0, 1, 2]) {
      // Points start at 0.42, 0.58 and 0.74, and the last detail ends at 0.74 + 0.055 + 0.08 =
      // 0.875.
      const y = 0.42 + k * 0.16
      pen.heading('Point', `[Point ${k + 1}]`, [0.065, y, 0.48, 0.05], 0.025)
      pen.body(
        'Point detail',
        '[Why it matters, in one sentence]',
        [0.065, y + 0.055, 0.48, 0.08],
        0.018,
      )
    }
    pen.box('Callout', [0.65, 0.42, 0.285, 0.43])
    const takeaway = '[The one thing\nto remember]'
    pen.heading('Key takeaway', takeaway, [0.675, 0.5, 0.235, 0.3], 0.032, paper)
  } else {
    // The kind left over at this point is 'image'.
    pen.photo('home', [0.43, 0.14, 0.505, 0.74])
    const column = pen.column(0.065, 0.24, 0.33, 0.88)
    column.heading('Slide title', 'See the\nresult', 0.065)
    column.skip(0.03)
    column.body('Caption', '[What the photo shows and what it means for the project]', 0.02)
  }
}

/**
 * Titles of the slides in all presentation layouts except the basic ones. Users can only start with
 * the whole set of these slides.
 */
export const CHAPTERS = [
  'Opening',
  'Opportunity',
  'Approach',
  'Delivery plan',
  'Next steps',
] as const

/**
 * The index counts from zero and refers to CHAPTERS, so the order of the branches below has to
 * follow the order of those titles.
 */
export function drawPresentationSlide(pen: Pen, index: number, style: string): void {
  const { ink, paper, accent, soft, highlight } = pen.look
  const isArtistic = style === 'atelier'
  const isLast = index === CHAPTERS.length - 1
  // Shared elements are drawn before the branches, so their colour has to suit the background of
  // the last slide too.
  const textColor = isLast ? paper : ink
  if (isLast) pen.page.background = ink
  pen.label('YOUR COMPANY  /  [PROJECT NAME]', undefined, undefined, undefined, textColor)
  // Shows index 0 as "01 / 05". The total is written out, so it has to be changed together with
  // the length of CHAPTERS.
  pen.body('Slide number', `0${index + 1} / 05`, [0.85, 0.94, 0.085, 0.035], 0.014, textColor)
  if (index === 0) {
    if (isArtistic) {
      pen.motif(0.81, 0.31, 0.16)
      pen.stripes([0.65, 0.69, 0.28, 0.16])
    } else pen.photo(style === 'guide' ? 'home' : 'workspace', [0.61, 0.16, 0.325, 0.67])
    const column = pen.column(0.065, 0.25, 0.51, 0.88)
    // A style without a title of its own falls back to the guide title. The exclamation mark tells
    // the compiler that this entry exists, so it must not be removed from TITLES.
    column.heading('Headline', TITLES[style] ?? TITLES['guide']!, isArtistic ? 0.079 : 0.06)
    column.skip(0.03)
    column.body('Subtitle', '[Who it is for]  •  [Date]', isArtistic ? 0.023 : 0.022)
  } else if (index === 1) {
    pen.heading('Slide title', 'The opportunity', [0.065, 0.15, 0.87, 0.11], 0.048)
    const introduction = '[Where things stand today and the cost of doing nothing]'
    pen.body('Introduction', introduction, [0.065, 0.3, 0.7, 0.12], 0.022)
    for (const k of [0, 1, 2]) {
      const x = 0.065 + k * 0.3
      // The middle card swaps the two colours to stand out: ink ground with paper text, between
      // two soft cards with ink text.
      const [ground, text] = k === 1 ? [ink, paper] : [soft, ink]
      pen.box('Insight card', [x, 0.49, 0.27, 0.35], ground)
      pen.heading('Insight title', `[Insight ${k + 1}]`, [x + 0.02, 0.54, 0.23, 0.06], 0.026, text)
      pen.body(
        'Insight detail',
        '[The evidence and what it means]',
        [x + 0.02, 0.64, 0.23, 0.16],
        0.019,
        text,
      )
    }
  } else if (index === 2) {
    pen.heading('Slide title', 'Our approach', [0.065, 0.15, 0.87, 0.12], 0.05)
    pen.photo(isArtistic ? 'abstract' : 'interior', [0.065, 0.38, 0.39, 0.46])
    for (const [k, step] of STEPS.entries()) {
      // Steps start at 0.4, 0.55 and 0.7. The last detail ends at 0.82, within the height of the
      // photo, which reaches 0.84.
      const y = 0.4 + 0.15 * k
      pen.label(`0${k + 1}`, 0.51, y, 0.055, accent)
      pen.heading('Step title', step, [0.59, y - 0.008, 0.345, 0.05], 0.025)
      pen.body(
        'Step detail',
        '[What happens and who’s involved]',
        [0.59, y + 0.05, 0.345, 0.07],
        0.018,
      )
    }
  } else if (index === 3) {
    pen.heading('Slide title', 'What happens when', [0.065, 0.15, 0.87, 0.12], 0.052)
    pen.box('Table heading', [0.065, 0.37, 0.87, 0.085])
    // The x values are repeated in the rows below (0.085, 0.38 and 0.71), so moving a column means
    // changing both places.
    const columns = [
      ['Stage column', 'STAGE', 0.085],
      ['Deliverable column', 'DELIVERABLE', 0.38],
      ['Owner column', 'OWNER / TIMING', 0.71],
    ] as const
    for (const [name, text, x] of columns)
      pen.body(name, text, [x, 0.395, 0.22, 0.045], 0.019, paper)
    for (const [k, stage] of STEPS.entries()) {
      // Rows start at 0.48, 0.61 and 0.74, the first just under the heading bar that ends at
      // 0.455. The last rule falls at 0.83.
      const y = 0.48 + 0.13 * k
      pen.heading('Stage', stage, [0.085, y + 0.01, 0.27, 0.055], 0.025)
      pen.body('Deliverable', '[What you get]', [0.38, y + 0.013, 0.3, 0.055], 0.021)
      pen.body('Timing', '[Who]  •  [Date]', [0.71, y + 0.013, 0.215, 0.055], 0.021)
      pen.rule(0.065, y + 0.09, 0.87, soft)
    }
  } else {
    if (isArtistic) pen.motif(0.8, 0.31, 0.13, highlight)
    pen.heading('Closing title', 'Let’s begin.', [0.065, 0.2, 0.58, 0.17], 0.072, paper)
    const steps = '1  [Agree on the plan]\n2  [Set a start date]\n3  [Meet on site]'
    pen.body('Next steps', steps, [0.065, 0.5, 0.58, 0.26], 0.024, paper)
    pen.body('Contact', '[Your name]\n[email]\n[phone]', [0.73, 0.68, 0.215, 0.2], 0.019, paper)
  }
}

/**
 * Line breaks are part of the titles. The three-line title belongs to the style that is also given
 * the larger text size of 0.079 on the opening slide.
 */
const TITLES: Readonly<Record<string, string>> = {
  guide: 'A proposal for\n[project]',
  showcase: 'What changed at\n[project]',
  atelier: 'An idea\nin full\ncolor',
}
