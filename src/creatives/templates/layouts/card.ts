/*
 * Draws a business card: a front in one of six styles, then a contact side on a second page. The
 * pen arrives with the sheet and its look supplies the colours, while addPage returns another pen
 * for the back. Areas are [x, y, width, height] as fractions of the page, and what is drawn later
 * covers what came before. The front is chosen by the switch; two back layouts then serve the six
 * styles between them.
 */
import type { DrawLayout } from './sheet.ts'

const COMPANY = 'Your\nCompany'
const SPECIALTY = '[What you do best]'

export const drawCard: DrawLayout = ({ pen, style, addPage }) => {
  const { ink, paper, accent, highlight } = pen.look
  switch (style) {
    case 'studio':
      pen.page.background = ink
      pen.box('Monogram block', [0.07, 0.13, 0.15, 0.26], accent)
      pen.heading('Initials', 'YC', [0.07, 0.18, 0.15, 0.2], 0.065, paper, { align: 'center' })
      pen.heading('Company', COMPANY, [0.27, 0.17, 0.67, 0.48], 0.088, paper)
      pen.rule(0.075, 0.76, 0.84)
      pen.body('Specialty', SPECIALTY, [0.075, 0.83, 0.85, 0.1], 0.032, paper)
      break
    case 'editorial':
      pen.page.background = ink
      pen.heading('Wordmark', 'Your Company', [0.08, 0.22, 0.84, 0.25], 0.08, paper)
      pen.body('Specialty', SPECIALTY, [0.085, 0.58, 0.82, 0.15], 0.033, paper)
      pen.box('Corner', [0.79, 0.76, 0.15, 0.1], accent)
      break
    case 'bold':
      pen.page.background = accent
      // Puts the stripes at x = 0.68, 0.745, 0.81 and 0.875. The last one ends at 0.9, and the
      // company name to their left stops at 0.065 + 0.58 = 0.645, so the two don't touch.
      for (let k = 0; k < 4; k++) pen.box('Brand stripes', [0.68 + k * 0.065, 0.08, 0.025, 0.84])
      pen.heading('Company', COMPANY, [0.065, 0.18, 0.58, 0.5], 0.09)
      pen.body('Specialty', SPECIALTY, [0.07, 0.82, 0.58, 0.12], 0.03)
      break
    case 'guide':
      pen.box('Trade strip', [0, 0, 0.28, 1])
      pen.heading('Initials', 'YC', [0.055, 0.18, 0.2, 0.25], 0.11, paper)
      pen.stripes([0.045, 0.65, 0.19, 0.2], highlight)
      pen.label('YOUR COMPANY', 0.34, 0.13, 0.6)
      pen.heading('Specialty', '[Your trade],\ndone right.', [0.34, 0.3, 0.6, 0.3], 0.055)
      pen.body('Services', '[Service]  /  [Service]\n[Service area]', [0.34, 0.7, 0.6, 0.2], 0.028)
      break
    case 'showcase':
      pen.box('Color field', [0, 0, 1, 0.72])
      pen.heading('Company', COMPANY, [0.065, 0.14, 0.66, 0.5], 0.1, paper)
      pen.badge('LET’S\nTALK', 0.77, 0.15, 0.17)
      pen.body('Specialty', SPECIALTY, [0.065, 0.8, 0.87, 0.13], 0.035)
      break
    case 'atelier':
      pen.motif(0.81, 0.34, 0.17)
      pen.heading('Wordmark', COMPANY, [0.07, 0.16, 0.54, 0.52], 0.104)
      // The band has to come before the specialty line, whose paper-coloured text starts at 0.875,
      // inside the band that begins at 0.82.
      pen.box('Print band', [0, 0.82, 1, 0.18], accent)
      pen.body('Specialty', SPECIALTY, [0.07, 0.875, 0.86, 0.1], 0.03, paper)
  }

  const back = addPage('Contact side')
  const contact = '[phone]  •  [email]\n[yourwebsite.com]'
  // These three styles share a back with a side rule. The return at the end keeps the other back
  // from being drawn over it.
  if (style === 'studio' || style === 'editorial' || style === 'bold') {
    back.box('Side rule', [0, 0, 0.025, 1], accent)
    back.heading('Name', '[Your name]', [0.08, 0.14, 0.84, 0.21], 0.074)
    back.body('Role', '[Your role]', [0.08, 0.39, 0.84, 0.13], 0.033)
    back.rule(0.08, 0.6, 0.84)
    back.body('Contact', contact, [0.08, 0.69, 0.84, 0.23], 0.032)
    return
  }
  back.label('[YOUR NAME]', 0.065, 0.1)
  back.heading('Role', '[Your role]', [0.065, 0.24, 0.87, 0.18], 0.048)
  back.rule(0.065, 0.49, 0.87)
  back.body('Contact', contact, [0.065, 0.6, 0.78, 0.25], 0.031)
  back.box('Corner accent', [0.87, 0.87, 0.065, 0.035], accent)
}
