/*
 * Draws a one-page banner from a single column of text, with a box, photo, motif or action placed
 * beside it according to the style. The base styles share the first branch, and styles without a
 * branch of their own get the motif version.
 */
import { isBaseStyle, type DrawLayout } from './sheet.ts'

/**
 * Sample texts of the banner layout. They have two lines, like the texts of the themes that replace
 * them in the same boxes.
 */
const HEADLINE = 'Get ready for\nthe season.'
const COPY = '[Your offer] in [service area]\nUntil [date]'

export const drawBanner: DrawLayout = ({ pen, style }) => {
  const { paper, accent } = pen.look
  const drawBannerText = (
    x: number,
    width: number,
    bodyName: string,
    headingSize: number,
    bodySize = 0.018,
  ) => {
    // The order of the calls is the order down the column: headline, gap, then body text.
    const column = pen.column(x, 0.2, width, 0.88)
    column.heading('Headline', HEADLINE, headingSize)
    column.skip(0.03)
    column.body(bodyName, COPY, bodySize)
  }
  if (isBaseStyle(style)) {
    if (style === 'editorial') pen.box('Editorial edge', [0, 0, 0.025, 1], accent)
    else pen.photo(style === 'studio' ? 'home' : 'abstract', [0.65, 0, 0.35, 1])
    drawBannerText(0.065, 0.55, 'Supporting copy', 0.034)
    // Only the editorial style has room for an action field. In the other base styles, the photo
    // already fills the page from 0.65 to the right edge.
    if (style !== 'editorial') return
    pen.box('Action field', [0.72, 0.24, 0.23, 0.52])
    pen.heading('Action', 'Book\nyour visit', [0.745, 0.34, 0.18, 0.34], 0.027, paper)
  } else if (style === 'guide') {
    pen.box('Label field', [0, 0, 0.21, 1])
    pen.heading('Company', 'Your\nCompany', [0.03, 0.34, 0.16, 0.34], 0.025, paper)
    drawBannerText(0.25, 0.48, 'Details', 0.032)
    pen.action('BOOK', [0.77, 0.3, 0.2, 0.38])
  } else if (style === 'showcase') {
    pen.photo('workspace', [0, 0, 0.24, 1])
    drawBannerText(0.28, 0.46, 'Details', 0.034, 0.019)
    pen.box('Action strip', [0.78, 0, 0.22, 1])
    pen.heading('Action', 'See the\ndetails  →', [0.805, 0.36, 0.18, 0.34], 0.022, paper)
  } else {
    pen.motif(0.1, 0.5, 0.08)
    drawBannerText(0.21, 0.72, 'Details', 0.041, 0.02)
  }
}
