import { isBaseStyle, type DrawLayout } from './sheet.ts'

export const drawTray: DrawLayout = ({ pen, style }) => {
  if (isBaseStyle(style)) {
    const photo = { studio: 'cafe', editorial: 'botanical', bold: 'abstract' } as const
    pen.photo(photo[style], [0.55, 0, 0.45, 1])
    pen.brandLine('YOUR COMPANY')
    const column = pen.column(0.065, 0.22, 0.45, 0.9)
    column.heading('Headline', 'Take a seat.\nStay a while.', 0.062)
    column.skip(0.03)
    column.body('Details', '[Today’s special]  [price]\n[Side or drink]  [price]', 0.028)
    pen.footer('[yourwebsite.com]', pen.look.ink, 0.93)
  } else if (style === 'guide') {
    pen.photo('cafe', [0, 0, 0.41, 1])
    pen.label('TODAY AT OUR TABLE', 0.47, 0.07, 0.465)
    const column = pen.column(0.47, 0.19, 0.465, 0.92)
    column.heading('Headline', 'Fresh from\nthe oven', 0.06)
    column.skip(0.03)
    column.body(
      'Menu details',
      '[Dish]  [price]\n[Dish]  [price]\n[Dish]  [price]\n\n[Drink]  [price]',
      0.028,
    )
  } else if (style === 'showcase') {
    pen.label('YOUR COMPANY')
    pen.heading('Headline', 'While you wait,\nask us about', [0.065, 0.15, 0.87, 0.3], 0.068)
    pen.services(
      ['[Service]  [price]', '[Service]  [price]', '[Service]  [price]'],
      0.065,
      0.53,
      0.87,
      0.105,
    )
    pen.footer('[How to book]  •  [phone]', pen.look.ink, 0.92)
  } else {
    pen.motif(0.8, 0.25, 0.15)
    const column = pen.column(0.065, 0.13, 0.6, 0.86)
    column.heading('Headline', 'A little\ngathering', 0.096)
    column.skip(0.03)
    column.body('Details', '[What you’re serving]\n[Day, time, and place]', 0.029)
    pen.rule(0.065, 0.88, 0.87)
  }
}
