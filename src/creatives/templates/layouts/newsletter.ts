/*
 * Draws the front page of a newsletter. Base styles share one complete layout that differs only in
 * its photo, and the function returns once it is drawn. For the other styles, a common label and
 * issue line come first, then a style-specific upper part, then two story columns and a footer.
 * The variable y connects those last two stages, since the stories must start below whatever the
 * upper part used.
 */
import type { DrawLayout } from './sheet.ts'

const HEADLINE = 'What we learned\nthis month.'
const LEAD =
  '[Your main story in three or four sentences: what happened, who was involved, and what readers can take away from it.]'
const ISSUE = '[Month and year]  •  Issue [number]'

export const drawNewsletter: DrawLayout = ({ pen, style }) => {
  const { soft } = pen.look
  const photo = { studio: 'home', editorial: 'interior', bold: 'workspace' } as const
  // Naming the three styles here also narrows the type of style, which is what lets photo[style]
  // below be looked up without a fallback.
  if (style === 'studio' || style === 'editorial' || style === 'bold') {
    pen.brandLine('THE LOCAL EDIT')
    pen.body('Issue', ISSUE, [0.065, 0.115, 0.87, 0.035], 0.018)
    pen.rule(0.065, 0.17, 0.87)
    pen.heading('Headline', HEADLINE, [0.065, 0.21, 0.87, 0.16], 0.064)
    pen.photo(photo[style], [0.065, 0.4, 0.87, 0.25])
    pen.heading('Lead title', '[Your main story]', [0.065, 0.69, 0.52, 0.04], 0.032)
    pen.body('Lead story', LEAD, [0.065, 0.745, 0.52, 0.14], 0.019)
    pen.box('Side note', [0.64, 0.72, 0.295, 0.16], soft)
    const dates = 'Save the date\n\n[date]  [event]\n[date]  [event]'
    pen.body('Side note copy', dates, [0.66, 0.745, 0.255, 0.12], 0.018)
    pen.rule(0.065, 0.91, 0.87)
    pen.footer()
    return
  }
  pen.label(style === 'atelier' ? 'THE STUDIO JOURNAL' : 'THE NEIGHBORHOOD EDIT')
  pen.body('Issue', ISSUE, [0.065, 0.09, 0.87, 0.03], 0.017)
  pen.rule(0.065, 0.14, 0.87)
  if (style === 'guide') {
    pen.heading('Headline', HEADLINE, [0.065, 0.175, 0.58, 0.17], 0.062)
    pen.box('In this issue', [0.68, 0.17, 0.255, 0.15], soft)
    const contents = 'In this issue\n\n[Story]\n[Story]\n[Calendar]'
    pen.body('Contents', contents, [0.7, 0.19, 0.215, 0.12], 0.018)
    pen.photo('home', [0.065, 0.37, 0.54, 0.24])
    pen.heading('Side headline', 'What’s\ncoming up', [0.64, 0.37, 0.295, 0.06], 0.028)
    const calendar = '[date]\n[What happens]\n\n[date]\n[What happens]'
    pen.body('Calendar', calendar, [0.64, 0.46, 0.295, 0.15], 0.02)
  } else if (style === 'showcase') {
    pen.photo('workspace', [0.065, 0.18, 0.36, 0.3])
    pen.heading('Headline', 'What we\nlearned this\nmonth.', [0.47, 0.18, 0.465, 0.18], 0.062)
    pen.body('Introduction', LEAD, [0.47, 0.385, 0.465, 0.12], 0.019)
    pen.rule(0.065, 0.54, 0.87)
  } else {
    pen.photo('botanical', [0.6, 0.18, 0.335, 0.29])
    // Drawn after the photo so that it can lie over the photo's left edge at 0.6.
    pen.motif(0.57, 0.27, 0.075)
    pen.heading('Headline', 'What we\nlearned this\nmonth.', [0.065, 0.18, 0.42, 0.2], 0.067)
    pen.body('Introduction', LEAD, [0.065, 0.41, 0.48, 0.12], 0.019)
    pen.rule(0.065, 0.55, 0.87)
  }
  // The guide photo and calendar reach down to 0.61, so its stories start at 0.66. The other two
  // upper parts close with a rule at 0.54 or 0.55, and 0.59 is enough.
  const y = style === 'guide' ? 0.66 : 0.59
  for (const [x, title] of [
    [0.065, '[A story worth telling]'],
    [0.52, '[Something useful]'],
  ] as const) {
    pen.heading('Story title', title, [x, y, 0.415, 0.04], 0.028)
    // The height 0.84 - y makes the text end at 0.895 for either start, just above the rule at
    // 0.915. With y = 0.66 the text starts at 0.715 and is 0.18 high; with 0.59 it starts at 0.645
    // and is 0.25 high.
    pen.body('Story', `${LEAD}\n\n[Where to read more]`, [x, y + 0.055, 0.415, 0.84 - y], 0.02)
  }
  pen.rule(0.065, 0.915, 0.87)
  pen.footer()
}
