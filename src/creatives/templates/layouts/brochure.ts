/*
 * Draws a trifold brochure as two pages of three equal panels: the outside on the pen it is given,
 * and the inside on a page it adds. Base styles and the remaining styles have separate drawing
 * functions that share the same texts. On the outside, contact details come first, the company's
 * story second and the cover last, on the right. Each function draws the outside completely before
 * it adds the inside spread.
 */
import type { StarterArtworkKey } from '../../document/starterArtwork.ts'
import type { Pen } from '../pen.ts'
import { isBaseStyle, PHOTOS, type DrawLayout } from './sheet.ts'

const COVER = 'Good things\nstart at home.'
const PROMISE = '[Who you help and how]\n[Service area]'
const CONTACT = '[phone]\n[email]\n[yourwebsite.com]\n\n[street]\n[city]'
const STORY =
  'We’re your local team for [your service]. We listen first, explain every step, and leave your place cleaner than we found it.'
/**
 * One entry for each inside panel, from left to right. Both drawing functions look entries up by
 * panel number, so the list must keep three.
 */
const INSIDE = [
  {
    title: 'Tell us\nwhat you need',
    text: 'The first call takes ten minutes. We’ll ask about [the place], your plans, and your budget.',
    more: 'Have ready:\n[photos]\n[measurements]',
  },
  {
    title: 'See the\nwhole plan',
    text: 'You’ll get a written plan with a price and date for each step. Nothing starts until you approve it.',
    more: 'Included:\n[what’s included]\n[what’s guaranteed]',
  },
  {
    title: 'Enjoy\nthe results',
    text: 'We finish on schedule, walk you through everything, and stay in touch.',
    more: 'Afterwards:\n[check-up]\n[support]',
  },
] as const

export const drawBrochure: DrawLayout = (sheet) => {
  if (isBaseStyle(sheet.style)) drawBaseStyle(sheet)
  else drawVariant(sheet)
}

const PANELS = [0, 1, 2] as const

const drawBaseStyle: DrawLayout = ({ pen, style, addPage, note }) => {
  const { paper, soft } = pen.look
  // Panels start at 0, 1/3 and 2/3, so with the inset of 0.025 the content starts at about 0.025,
  // 0.358 and 0.692. A width of 0.28 leaves about 0.028 before the next panel.
  const drawPanelLabel = (targetPen: Pen, panel: number, text: string, fill?: string) =>
    targetPen.heading('Panel label', text, [panel / 3 + 0.025, 0.05, 0.28, 0.05], 0.017, fill, {
      font: 'Arial',
      bold: true,
      letter_spacing: 1,
    })
  const photos: StarterArtworkKey[] = [
    'workspace',
    style === 'editorial' ? 'botanical' : 'interior',
  ]
  const titles = ['Stop by\nor call.', 'We’re your\nneighbors.']
  // These are the two outside panels left of the cover. `photos` and `titles` are matched by
  // position and need the same length.
  for (const [panel, photo] of photos.entries()) {
    const x = panel / 3 + 0.025
    drawPanelLabel(pen, panel, panel === 0 ? 'LET’S TALK' : 'OUR APPROACH')
    pen.heading('Section heading', titles[panel]!, [x, 0.16, 0.28, 0.13], 0.035)
    pen.photo(photo, [x, 0.38, 0.28, 0.25])
    pen.body('Panel copy', panel === 0 ? CONTACT : STORY, [x, 0.68, 0.28, 0.24], 0.018)
  }
  pen.box('Cover panel', [2 / 3, 0, 1 / 3, 1])
  drawPanelLabel(pen, 2, 'YOUR COMPANY', paper)
  // The check narrows `style` for the lookup in `PHOTOS`. `drawBrochure` calls this function only
  // with base styles.
  pen.photo(isBaseStyle(style) ? PHOTOS[style] : 'home', [2 / 3, 0.17, 1 / 3, 0.38])
  pen.heading('Cover headline', COVER, [2 / 3 + 0.025, 0.61, 0.28, 0.15], 0.043, paper)
  pen.body('Cover promise', PROMISE, [2 / 3 + 0.025, 0.82, 0.28, 0.1], 0.018, paper)

  const inside = addPage('Inside spread')
  for (const panel of PANELS) {
    const { title, text, more } = INSIDE[panel]
    const x = panel / 3 + 0.025
    drawPanelLabel(inside, panel, `0${panel + 1}`)
    inside.heading('Section heading', title, [x, 0.16, 0.28, 0.13], 0.035)
    inside.rule(x, 0.33, 0.28)
    inside.body('Section copy', text, [x, 0.38, 0.28, 0.3], 0.019)
    inside.box('Detail card', [x, 0.74, 0.28, 0.18], soft)
    inside.body('Useful details', more, [x + 0.015, 0.765, 0.25, 0.13], 0.017)
  }
  note(
    'Equal-width concept panels. Confirm fold direction, trim and panel compensation with your printer.',
  )
}

const drawVariant: DrawLayout = ({ pen, style, addPage, note }) => {
  const { ink, paper, soft } = pen.look
  const isDark = style === 'showcase'
  const cover = 2 / 3
  const textColor = isDark ? paper : ink
  // Draws any panel except the cover, on either side of the sheet. `panel` must be 0, 1 or 2,
  // because it sets the position and also selects the text.
  const drawBrochurePanel = (targetPen: Pen, panel: number, label: string) => {
    // Any pen other than the outside one counts as the inside, which decides the texts and the
    // arrangement.
    const isInside = targetPen !== pen
    const x = panel / 3 + 0.025
    targetPen.label(label, x, 0.045, 0.28)
    targetPen.rule(x, 0.11, 0.28)
    // The cast only satisfies the type checker; the real number still selects the entry.
    const { title, text, more } = INSIDE[panel as 0]
    const outsideHeading = panel === 0 ? 'Stop by\nor call.' : 'Proudly\nlocal.'
    targetPen.heading(
      'Panel heading',
      isInside ? title : outsideHeading,
      [x, 0.16, 0.28, 0.14],
      0.035,
    )
    // A panel has either a photo with text or text with a detail field. Inside, the showcase style
    // gets photos in all three panels and so doesn't show `more`. Outside, only the story panel
    // has a photo, whatever the style.
    if (isInside ? isDark : panel === 1) {
      const photoName = (['home', 'interior', 'workspace'] as const)[panel] ?? 'home'
      targetPen.photo(photoName, [x, 0.36, 0.28, 0.26])
      targetPen.body('Panel story', isInside ? text : STORY, [x, 0.67, 0.28, 0.22], 0.017)
    } else {
      targetPen.body('Panel story', isInside ? text : CONTACT, [x, 0.36, 0.28, 0.28], 0.018)
      targetPen.box('Detail field', [x, 0.67, 0.28, 0.2], soft)
      const details = isInside ? more : 'Open:\n[days and hours]\n[parking]'
      targetPen.body('Detail checklist', details, [x + 0.015, 0.7, 0.25, 0.15], 0.017)
    }
    targetPen.body('Panel footnote', '[yourwebsite.com]', [x, 0.925, 0.28, 0.03], 0.014)
  }
  drawBrochurePanel(pen, 0, 'CONTACT / VISIT')
  drawBrochurePanel(pen, 1, 'ABOUT / OUR STORY')
  // The cover's ground is drawn before everything on it. It is `ink` in the showcase style, which
  // is why `textColor` is `paper` there.
  pen.box('Cover paper', [cover, 0, 1 / 3, 1], isDark ? ink : soft)
  if (style === 'atelier') {
    pen.motif(cover + 0.215, 0.21, 0.075)
    pen.heading('Cover headline', COVER, [cover + 0.025, 0.42, 0.29, 0.2], 0.044)
    pen.stripes([cover + 0.025, 0.75, 0.28, 0.09])
  } else {
    // The photo starts at 0.1 to leave a strip for the company label at 0.035.
    pen.photo(isDark ? 'workspace' : 'home', [cover, 0.1, 1 / 3, 0.37])
    pen.heading('Cover headline', COVER, [cover + 0.025, 0.54, 0.29, 0.2], 0.041, textColor)
  }
  pen.label('YOUR COMPANY', cover + 0.025, 0.035, 0.28, textColor)
  pen.body('Cover promise', PROMISE, [cover + 0.025, 0.885, 0.28, 0.075], 0.017, textColor)
  const inside = addPage('Inside spread')
  for (const panel of PANELS)
    drawBrochurePanel(inside, panel, ['01 / DISCOVER', '02 / PLAN', '03 / BEGIN'][panel]!)
  note(
    'Two-sided trifold concept. Confirm panel compensation, fold direction and bleed with your printer.',
  )
}
