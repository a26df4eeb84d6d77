/*
 * Draws a one-page invitation in one of two ways. Base styles prepare their own background and
 * then share one centred text block, whose position and colour depend on the style. The remaining
 * styles draw their own upper part and then share the details and RSVP lines at the bottom.
 * Backgrounds and frames come first in both paths because later shapes cover earlier ones.
 */
import { isBaseStyle, type DrawLayout } from './sheet.ts'

const CENTERED = { align: 'center' } as const
const DETAILS = '[Day, date, and time]\n[Venue and address]'
const RSVP = 'Please RSVP by [date]: [phone or email]'
const ABOUT = '[What you’re celebrating, who’s invited, and what to expect]'

export const drawInvitation: DrawLayout = ({ pen, style }) => {
  const { ink, paper, accent, soft } = pen.look
  if (isBaseStyle(style)) {
    if (style === 'studio') {
      pen.photo('botanical', [0, 0, 1, 1])
      pen.box('Invitation paper', [0.1, 0.14, 0.8, 0.72], paper)
    } else if (style === 'editorial') {
      // The frame is two stacked boxes: the paper-coloured one is inset by 0.01 at the sides and
      // 0.008 at top and bottom, which leaves a thin accent border visible.
      pen.box('Outer frame', [0.045, 0.035, 0.91, 0.93], accent)
      pen.box('Inner frame', [0.055, 0.043, 0.89, 0.914], paper)
      // The ellipse ends at 0.13 + 0.24 = 0.37, just above the editorial headline at 0.375. The
      // host line at 0.23 is written on top of it.
      pen.box('Arch', [0.24, 0.13, 0.52, 0.24], soft, { type: 'ellipse' })
    } else {
      pen.page.background = ink
      // Dots start at x = 0.09, 0.27, 0.45, 0.63 and 0.81. Odd values of k, the second and fourth
      // dots, take the accent colour.
      for (let k = 0; k < 5; k++)
        pen.box('Celebration dot', [0.09 + k * 0.18, 0.07, 0.045, 0.032], k % 2 ? accent : paper, {
          type: 'ellipse',
        })
    }
    const textColor = style === 'bold' ? paper : ink
    pen.body('Host', '[Your name] invites you', [0.15, 0.23, 0.7, 0.05], 0.034, textColor, CENTERED)
    const headline = 'Come\ncelebrate\nwith us'
    // In the editorial style, place the headline lower, because the edge of the arch would cut
    // through its first word.
    const y = style === 'editorial' ? 0.375 : 0.33
    pen.heading('Event headline', headline, [0.14, y, 0.72, 0.25], 0.103, textColor, CENTERED)
    // Details and RSVP hang off y, so they move with the headline: 0.33 puts them at 0.64 and
    // 0.77, while the editorial 0.375 gives 0.685 and 0.815.
    pen.body('Event details', DETAILS, [0.15, y + 0.31, 0.7, 0.08], 0.036, textColor, CENTERED)
    pen.body('RSVP', RSVP, [0.15, y + 0.44, 0.7, 0.06], 0.026, textColor, CENTERED)
    return
  }
  if (style === 'guide') {
    pen.box('Top field', [0, 0, 1, 0.34])
    pen.label('[YOUR COMPANY] INVITES YOU', 0.08, 0.055, 0.84, paper)
    pen.heading('Headline', 'Our doors\nare open', [0.08, 0.12, 0.84, 0.17], 0.093, paper)
    pen.photo('interior', [0.08, 0.39, 0.34, 0.29])
    pen.heading('Event title', 'Look\naround', [0.47, 0.39, 0.45, 0.12], 0.067)
    pen.body('Event description', ABOUT, [0.47, 0.535, 0.45, 0.15], 0.027)
  } else if (style === 'showcase') {
    pen.box('Frame', [0.035, 0.025, 0.93, 0.95])
    pen.box('Paper', [0.045, 0.032, 0.91, 0.936], paper)
    pen.label('[YOUR COMPANY OR ORGANIZATION]', 0.1, 0.1, 0.8)
    pen.heading('Headline', 'An evening\namong\nfriends', [0.1, 0.2, 0.8, 0.26], 0.096)
    pen.rule(0.1, 0.52, 0.8)
    pen.body('Event description', ABOUT, [0.1, 0.56, 0.8, 0.13], 0.028)
  } else {
    pen.motif(0.17, 0.12, 0.12)
    pen.motif(0.86, 0.3, 0.1)
    pen.stripes([0.12, 0.225, 0.76, 0.015])
    const headline = 'Join us in\nthe garden'
    pen.heading('Headline', headline, [0.08, 0.42, 0.84, 0.18], 0.104, ink, CENTERED)
    pen.body('Event description', ABOUT, [0.14, 0.625, 0.72, 0.1], 0.028, ink, CENTERED)
  }
  // Shared by the three styles above, so their content has to end before 0.75. The lowest is the
  // last branch, whose description ends at 0.625 + 0.1 = 0.725.
  pen.body('Event details', DETAILS, [0.1, 0.75, 0.8, 0.08], 0.032)
  pen.body('RSVP', RSVP, [0.1, 0.9, 0.8, 0.045], 0.023)
}
