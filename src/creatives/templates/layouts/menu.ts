/*
 * Draws a restaurant menu, with base styles and the other styles handled by separate functions.
 * Base styles differ in the header and share a two-column list of dishes. The other styles each
 * arrange their sections themselves, in columns, in rows beside a sidebar, or in rows with the
 * title at the left. Dishes, short dish lists and opening hours are shared sample texts, and the
 * request about allergies appears in every layout.
 */
import { isBaseStyle, type DrawLayout } from './sheet.ts'

const DISHES =
  '[Dish]  [price]\n[Ingredients]\n\n[Dish]  [price]\n[Ingredients]\n\n[Dish]  [price]\n[Ingredients]'
const SHORT = '[Dish]  [price]\n[Dish]  [price]\n[Dish]  [price]'
const HOURS = '[Hours]  •  [yourwebsite.com]  •  Please tell us about any allergies.'
const CENTERED = { align: 'center' } as const

export const drawMenu: DrawLayout = (sheet) => {
  if (isBaseStyle(sheet.style)) drawBaseStyle(sheet)
  else drawVariant(sheet)
}

const drawBaseStyle: DrawLayout = ({ pen, style }) => {
  const { ink, paper, accent } = pen.look
  if (style === 'studio') {
    pen.photo('cafe', [0, 0, 1, 0.3])
    // Overlaps the photo on purpose of layering: the photo ends at 0.3 and this field covers 0.23
    // to 0.39, so it has to be drawn second.
    pen.box('Title field', [0.065, 0.23, 0.87, 0.16])
    pen.heading('Restaurant', 'YOUR CAFÉ', [0.095, 0.26, 0.81, 0.06], 0.063, paper)
    pen.body('Tagline', '[What guests love about you]', [0.095, 0.34, 0.81, 0.035], 0.022, paper)
  } else if (style === 'editorial') {
    pen.photo('botanical', [0, 0, 1, 0.28])
    pen.box('Title field', [0.13, 0.075, 0.74, 0.18], paper)
    pen.heading('Restaurant', 'Your Table', [0.15, 0.105, 0.7, 0.075], 0.076, ink, CENTERED)
    pen.body('Tagline', '[From garden to table]', [0.15, 0.195, 0.7, 0.035], 0.022, ink, CENTERED)
  } else {
    pen.box('Header', [0, 0, 1, 0.3], accent)
    pen.heading('Restaurant', 'YOUR\nKITCHEN', [0.065, 0.065, 0.87, 0.18], 0.085)
  }
  // Two columns of width 0.41: the first ends at 0.475, the second runs from 0.525 to 0.935. The
  // const assertion keeps each pair a tuple, so x is typed as a number and title as a string.
  for (const [x, title] of [
    [0.065, 'To start'],
    [0.525, 'To share'],
  ] as const) {
    // Sections start at 0.44 whatever the header, so a header may not reach further down. The
    // deepest now is the studio title field, which ends at 0.39.
    pen.heading('Menu section', title, [x, 0.44, 0.41, 0.05], 0.03)
    pen.rule(x, 0.51, 0.41)
    pen.body('Menu items', DISHES, [x, 0.55, 0.41, 0.34], 0.022)
  }
  pen.footer(HOURS)
}

const drawVariant: DrawLayout = ({ pen, style }) => {
  const { paper, soft } = pen.look
  const titles = ['Morning', 'Midday', 'Evening'] as const
  if (style === 'guide') {
    pen.label('[YOUR CAFÉ]  /  [NEIGHBORHOOD]')
    pen.heading('Menu title', 'All day,\nevery day.', [0.065, 0.1, 0.87, 0.14], 0.064)
    pen.photo('cafe', [0.065, 0.26, 0.87, 0.2])
    for (const [x, title] of [
      [0.065, 'Breakfast & bread'],
      [0.52, 'Lunch & sweets'],
    ] as const) {
      pen.heading('Menu section', title, [x, 0.515, 0.415, 0.05], 0.029)
      pen.body('Menu items', DISHES, [x, 0.6, 0.415, 0.31], 0.022)
    }
    pen.footer(HOURS)
  } else if (style === 'showcase') {
    pen.box('Title sidebar', [0, 0, 0.31, 1])
    pen.heading('Menu title', 'Tasting\nroom', [0.035, 0.07, 0.25, 0.12], 0.05, paper)
    pen.photo('cafe', [0.035, 0.43, 0.24, 0.22])
    pen.body('Hours', '[Days]\n[Hours]\n\n[phone]', [0.035, 0.72, 0.24, 0.15], 0.02, paper)
    for (const [k, title] of titles.entries()) {
      // Gives sections at 0.07, 0.34 and 0.61. Each takes 0.23 down to its rule, so the last rule
      // is at 0.84 and leaves room for the allergy line at 0.94.
      const y = 0.07 + k * 0.27
      pen.heading('Menu section', title, [0.37, y, 0.565, 0.04], 0.031)
      pen.body(
        'Menu items',
        `${SHORT}\n\n[A pairing]  [price]`,
        [0.37, y + 0.06, 0.565, 0.15],
        0.021,
      )
      pen.rule(0.37, y + 0.23, 0.565, soft)
    }
    // This layout shows its hours in the sidebar and draws no HOURS footer, so the allergy request
    // needs a line of its own.
    pen.body('Allergens', 'Please tell us about any allergies.', [0.37, 0.94, 0.565, 0.03], 0.016)
  } else {
    pen.motif(0.86, 0.1, 0.09)
    pen.heading('Menu title', 'A garden\nsupper', [0.065, 0.07, 0.66, 0.15], 0.069)
    const introduction = '[A sentence or two about the menu, the season, and the kitchen]'
    pen.body('Menu introduction', introduction, [0.065, 0.265, 0.76, 0.09], 0.024)
    pen.rule(0.065, 0.39, 0.87)
    for (const [k, title] of ['First', 'Then', 'Last'].entries()) {
      // Rows start at 0.43, 0.59 and 0.75, with the last rule at 0.88. The short list is used
      // because a row has a text height of only 0.11.
      const y = 0.43 + k * 0.16
      pen.heading('Menu section', title, [0.065, y, 0.28, 0.04], 0.031)
      pen.body('Menu items', SHORT, [0.37, y, 0.565, 0.11], 0.021)
      pen.rule(0.065, y + 0.13, 0.87, soft)
    }
    pen.footer(HOURS)
  }
}
