/*
 * Draws a logo concept: a mark built from simple shapes, a wordmark below it and a descriptor
 * line. The switch draws the mark and wordmark for the chosen style. Afterwards, base styles
 * receive a common descriptor, while the others, which have already placed their own, attach a
 * note to the design instead.
 */
import { isBaseStyle, type DrawLayout } from './sheet.ts'

const CENTERED = { align: 'center' } as const
const DESCRIPTOR = '[WHAT YOU DO]  •  [WHERE]'

export const drawLogo: DrawLayout = ({ pen, style, note }) => {
  const { ink, paper, accent, highlight } = pen.look
  const ROUND = { type: 'ellipse' } as const
  switch (style) {
    case 'studio':
      pen.box('Mark left', [0.34, 0.19, 0.12, 0.28], ink, { rotation: -35, radius: 18 })
      pen.box('Mark right', [0.49, 0.19, 0.12, 0.28], accent, { rotation: 35, radius: 18 })
      pen.heading('Wordmark', 'YOUR COMPANY', [0.08, 0.62, 0.84, 0.11], 0.075, ink, CENTERED)
      break
    case 'editorial':
      pen.box('Outer seal', [0.32, 0.13, 0.36, 0.36], ink, ROUND)
      // The paper-coloured circle is inset by 0.015 on every side, so what remains visible of the
      // outer one is a ring.
      pen.box('Inner seal', [0.335, 0.145, 0.33, 0.33], paper, ROUND)
      pen.heading('Monogram', 'YC', [0.32, 0.235, 0.36, 0.18], 0.14, ink, CENTERED)
      pen.heading('Wordmark', 'Your Company', [0.08, 0.62, 0.84, 0.13], 0.09, ink, {
        ...CENTERED,
        font: 'Georgia',
      })
      break
    case 'bold':
      // Each bar starts 0.08 higher and is 0.08 taller than the one before, so the bottoms line
      // up: 0.37 + 0.18 = 0.55 for the first and 0.21 + 0.34 = 0.55 for the last.
      for (let k = 0; k < 3; k++)
        pen.box(
          'Rising mark',
          [0.31 + k * 0.14, 0.37 - k * 0.08, 0.1, 0.18 + k * 0.08],
          k === 1 ? accent : ink,
          { radius: 14 },
        )
      pen.heading('Wordmark', 'YOUR\nCOMPANY', [0.08, 0.61, 0.84, 0.25], 0.1, ink, CENTERED)
      break
    case 'guide':
      pen.stripes([0.23, 0.14, 0.575, 0.27])
      // Clears a field in the middle of the stripes so that the monogram stays readable. It has to
      // be drawn between the two.
      pen.box('Monogram field', [0.33, 0.22, 0.34, 0.23], paper)
      pen.heading('Monogram', 'YC', [0.33, 0.245, 0.34, 0.19], 0.15, ink, CENTERED)
      pen.heading('Wordmark', 'YOUR COMPANY', [0.08, 0.56, 0.84, 0.11], 0.075, ink, CENTERED)
      // The call passes only text, position and width, so the alignment is set on the object that
      // label returns.
      pen.label(DESCRIPTOR, 0.15, 0.73, 0.7).align = 'center'
      break
    case 'showcase':
      for (let k = 0; k < 3; k++)
        pen.box('Modular tile', [0.25 + k * 0.18, 0.16, 0.14, 0.14], k === 1 ? highlight : accent, {
          radius: 12,
        })
      pen.heading('Wordmark', 'your\ncompany', [0.12, 0.39, 0.8, 0.33], 0.14)
      pen.rule(0.12, 0.79, 0.76)
      pen.body('Descriptor', DESCRIPTOR, [0.12, 0.83, 0.76, 0.05], 0.026)
      break
    case 'atelier':
      pen.motif(0.5, 0.3, 0.205)
      pen.heading('Wordmark', 'Your Company', [0.06, 0.63, 0.88, 0.14], 0.096, ink, CENTERED)
      pen.body('Descriptor', DESCRIPTOR, [0.1, 0.82, 0.8, 0.05], 0.026, accent, CENTERED)
  }
  // A style added to the switch that isn't a base style must draw its own descriptor, because this
  // branch skips it.
  if (isBaseStyle(style))
    pen.body('Descriptor', DESCRIPTOR, [0.1, 0.9, 0.8, 0.05], 0.024, ink, CENTERED)
  else
    note(
      'Editable logo concept. Replace the sample wordmark and review distinctiveness before adopting it as your identity.',
    )
}
