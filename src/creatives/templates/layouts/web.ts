import type { Pen } from '../pen.ts'
import { isBaseStyle, PHOTOS, type DrawLayout, type Sheet } from './sheet.ts'

const HEADLINE = 'Good work.\nNo surprises.'
const COPY =
  'We handle [your service] in [service area], with a clear plan and one point of contact.'
const CALL = 'PLAN YOUR PROJECT'

export const drawWeb: DrawLayout = (sheet) => {
  if (isBaseStyle(sheet.style)) drawBasicWebPage(sheet)
  else drawWebPageInVariantStyle(sheet)
}

function drawBasicWebPage({ pen, style, format, addPage, note }: Sheet) {
  const { ink, paper, accent } = pen.look
  if (style === 'studio') {
    pen.brandLine()
    pen.photo('home', [0.53, 0.17, 0.405, 0.67])
    const column = pen.column(0.065, 0.2, 0.43, 0.79, 0.24)
    column.heading('Headline', HEADLINE, 0.057)
    column.skip(0.02)
    column.body('Supporting copy', COPY, 0.021)
    pen.box('Button', [0.065, 0.83, 0.34, 0.085], accent)
    pen.heading('Button label', CALL, [0.085, 0.857, 0.3, 0.045], 0.018)
  } else if (style === 'editorial') {
    pen.photo('interior', [0, 0, 1, 1])
    pen.box('Editorial card', [0.055, 0.08, 0.45, 0.84], paper)
    pen.body('Company', 'Your Company', [0.09, 0.14, 0.38, 0.05], 0.018)
    const column = pen.column(0.09, 0.25, 0.385, 0.79, 0.25)
    column.heading('Headline', HEADLINE, 0.058)
    column.skip(0.02)
    column.body('Supporting copy', COPY, 0.02)
    pen.body('Action', 'See how we work  →', [0.09, 0.82, 0.38, 0.05], 0.019, accent)
  } else {
    pen.page.background = ink
    pen.photo('abstract', [0.52, 0, 0.48, 1])
    pen.brandLine('YOUR COMPANY', paper)
    const column = pen.column(0.065, 0.18, 0.42, 0.81, 0.22)
    column.heading('Headline', 'BUILT\nTO LAST.', 0.064, paper)
    column.skip(0.02)
    column.body('Supporting copy', COPY, 0.021, paper)
    pen.box('Button', [0.065, 0.84, 0.36, 0.08], accent)
    pen.heading('Button label', CALL, [0.085, 0.865, 0.32, 0.04], 0.018)
  }
  if (format !== 'web') return
  const phone = addPage('Mobile layout', { width: 390, height: 844 })
  phone.brandLine()
  phone.heading('Headline', HEADLINE, [0.065, 0.13, 0.87, 0.15], 0.105)
  phone.body('Copy', COPY, [0.065, 0.29, 0.87, 0.13], 0.04)
  phone.photo(isBaseStyle(style) ? PHOTOS[style] : 'home', [0.065, 0.45, 0.87, 0.33])
  phone.callToAction(CALL, 0.84)
  phone.footer('[yourwebsite.com]')
  note('Desktop and mobile compositions. Review responsive export and links before sharing.')
}

function drawWebPageInVariantStyle({ pen, style, format, addPage, note }: Sheet) {
  const { soft } = pen.look
  const isArtistic = style === 'atelier'
  const headline = isArtistic ? 'Ideas\nthat stand\nout.' : HEADLINE
  pen.label('YOUR COMPANY', undefined, undefined, 0.5)
  pen.body(
    'Navigation',
    'Work     Services     About     Contact',
    [0.6, 0.045, 0.335, 0.035],
    0.016,
  )
  const drawHeadlineAndCopy = (width: number, bottom: number, headlineSize: number) => {
    const column = pen.column(0.065, 0.15, width, bottom, 0.2)
    column.heading('Headline', headline, headlineSize)
    column.skip(0.015)
    column.body('Supporting copy', COPY, 0.022)
  }
  if (style === 'guide') {
    drawHeadlineAndCopy(0.53, 0.6, 0.057)
    pen.photo('home', [0.64, 0.19, 0.295, 0.48])
    pen.action(CALL, [0.065, 0.63, 0.45, 0.08])
    for (const [k, service] of ['Repair', 'Replace', 'Maintain'].entries()) {
      const x = 0.065 + k * 0.3
      pen.rule(x, 0.8, 0.27)
      pen.heading('Service label', service, [x, 0.825, 0.27, 0.05], 0.024)
      pen.body('Service note', '[What it includes, in one line]', [x, 0.89, 0.27, 0.06], 0.017)
    }
  } else if (style === 'showcase') {
    drawHeadlineAndCopy(0.48, 0.65, 0.06)
    pen.photo('interior', [0.59, 0.19, 0.345, 0.41])
    pen.photo('workspace', [0.59, 0.64, 0.16, 0.25])
    pen.photo('home', [0.775, 0.64, 0.16, 0.25])
    pen.label('OUR APPROACH', 0.065, 0.69, 0.46)
    const process = '1  We look and listen\n2  We plan it with you\n3  We finish on time'
    pen.body('Process', process, [0.065, 0.75, 0.46, 0.18], 0.021)
  } else {
    pen.box('Poster field', [0.58, 0.16, 0.355, 0.7], soft)
    pen.photo('abstract', [0.62, 0.21, 0.275, 0.36], { rotation: 3 })
    pen.motif(0.86, 0.68, 0.09)
    drawHeadlineAndCopy(0.48, 0.78, 0.071)
    pen.action(CALL, [0.065, 0.82, 0.45, 0.075])
    pen.label('[CURRENT WORK]', 0.6, 0.9, 0.335)
  }
  if (format !== 'web') return
  const phone = addPage('Mobile composition', { width: 390, height: 1000 })
  drawPhonePage(phone, headline, style)
  note(
    'Desktop and mobile website concepts. Review responsive export and replace navigation placeholders before sharing.',
  )
}

function drawPhonePage(phonePen: Pen, headline: string, style: string) {
  phonePen.label('YOUR COMPANY')
  phonePen.heading('Headline', headline, [0.065, 0.1, 0.87, 0.15], 0.097)
  phonePen.body('Supporting copy', COPY, [0.065, 0.28, 0.87, 0.12], 0.036)
  const photo = style === 'guide' ? 'home' : style === 'showcase' ? 'interior' : 'abstract'
  phonePen.photo(photo, [0.065, 0.43, 0.87, 0.23])
  phonePen.action(CALL, [0.065, 0.7, 0.87, 0.055])
  for (const [k, service] of ['Repair', 'Replace', 'Maintain'].entries())
    phonePen.body('Service', `${service}  →`, [0.065, 0.8 + k * 0.05, 0.87, 0.035], 0.032)
  if (style === 'atelier') phonePen.motif(0.84, 0.58, 0.09)
}
