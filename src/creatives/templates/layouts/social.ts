import { isBaseStyle, type DrawLayout } from './sheet.ts'

const HEADLINE = 'Ready for\nwhat’s next?'
const PROMISE = '[Your service] in [service area], done right and on time.'
const LABEL = 'YOUR COMPANY  /  [NEIGHBORHOOD]'

export const drawSocial: DrawLayout = (sheet) => {
  if (isBaseStyle(sheet.style)) drawBaseStyle(sheet)
  else drawVariant(sheet)
}

const drawBaseStyle: DrawLayout = ({ pen, style, format }) => {
  const { ink, paper, accent } = pen.look
  const isStory = format === 'story'
  if (style === 'studio') {
    const photo = isStory ? 0.51 : format === 'portrait' ? 0.48 : 0.47
    pen.photo('home', [0, 0, 1, photo])
    pen.box('Company field', [0.065, 0.045, 0.54, 0.055], paper)
    pen.heading('Company', 'YOUR COMPANY', [0.09, 0.06, 0.49, 0.03], 0.026)
    const column = pen.column(0.065, photo + 0.055, 0.87, 0.88)
    column.heading('Headline', HEADLINE, 0.079)
    column.skip(0.01)
    column.body('Promise', PROMISE, 0.031)
    pen.box('Action', [0.065, 0.91, 0.87, 0.06], accent)
    pen.heading('Action label', 'BOOK YOUR VISIT', [0.095, 0.927, 0.81, 0.035], 0.025)
  } else if (style === 'editorial') {
    pen.photo('interior', [0.46, 0.07, 0.475, isStory ? 0.42 : 0.55])
    pen.body('Company', 'Your Company', [0.065, 0.08, 0.36, 0.05], 0.028)
    if (!isStory) pen.box('Headline paper', [0.045, 0.325, 0.59, 0.34], paper)
    const headline = 'A place\nthat feels\nlike you.'
    if (isStory) pen.heading('Headline', headline, [0.065, 0.54, 0.87, 0.2], 0.1)
    else pen.heading('Headline', headline, [0.065, 0.36, 0.54, 0.28], 0.078)
    pen.rule(0.065, 0.79, 0.87)
    pen.body('Details', `${PROMISE}\n\n[yourwebsite.com]`, [0.065, 0.825, 0.87, 0.13], 0.029)
  } else {
    pen.page.background = ink
    pen.photo('abstract', [0, isStory ? 0.35 : 0.33, 1, isStory ? 0.35 : 0.38])
    pen.brandLine('YOUR COMPANY', paper)
    const y = isStory ? 0.15 : format === 'portrait' ? 0.11 : 0.087
    pen.heading('Headline', 'MAKE IT\nHAPPEN.', [0.065, y, 0.87, 0.222], 0.1, paper)
    pen.box('Badge', [0.64, 0.65, 0.295, 0.105], accent)
    pen.heading('Badge copy', '[OFFER]', [0.665, 0.68, 0.25, 0.06], 0.042)
    pen.heading('Support', PROMISE, [0.065, 0.79, 0.87, 0.12], 0.036, paper)
    pen.footer('[yourwebsite.com]  •  [phone]', paper, 0.95)
  }
}

const drawVariant: DrawLayout = ({ pen, style, format }) => {
  const { paper, soft } = pen.look
  const isStory = format === 'story'
  const services = [
    '[Service and what it includes]',
    '[Service and what it includes]',
    '[Service area]',
  ]
  if (style === 'guide') {
    const [y, high] = [isStory ? 0.3 : 0.34, isStory ? 0.23 : format === 'portrait' ? 0.26 : 0.29]
    pen.label(LABEL)
    pen.heading('Headline', 'Your local\nservice guide', [0.065, 0.12, 0.87, 0.19], 0.079)
    pen.photo('home', [0.065, y, 0.52, high])
    pen.box('Side panel', [0.61, y, 0.325, high])
    pen.heading('Sidebar heading', 'Good\nto know', [0.635, y + 0.035, 0.275, 0.14], 0.048, paper)
    if (isStory) pen.services(services, 0.065, 0.59, 0.87, 0.08)
    else pen.services(services.slice(0, 2), 0.065, 0.7, 0.87, 0.075)
    pen.action('ASK US ANYTHING', [0.065, 0.9, 0.87, 0.06])
  } else if (style === 'showcase') {
    pen.label('YOUR COMPANY')
    pen.heading('Headline', 'From plan\nto reality.', [0.065, 0.12, 0.87, 0.19], 0.078)
    if (isStory) {
      pen.photo('interior', [0.065, 0.31, 0.87, 0.24])
      pen.heading('Checklist title', 'Three things to check first', [0.065, 0.6, 0.87, 0.04], 0.038)
      pen.services(['[First tip]', '[Second tip]', '[Third tip]'], 0.065, 0.68, 0.87, 0.065)
    } else {
      pen.photo('interior', [0.065, 0.35, 0.54, 0.32])
      pen.photo('workspace', [0.64, 0.35, 0.295, 0.145])
      pen.photo('home', [0.64, 0.525, 0.295, 0.145])
      pen.heading('Project title', '[Project name]', [0.065, 0.72, 0.87, 0.05], 0.036)
      const detail = '[What was needed, what you did, and how it turned out]'
      pen.body('Project detail', detail, [0.065, 0.79, 0.87, 0.11], 0.028)
    }
    pen.footer()
  } else {
    const [top, photo] = isStory ? [0.32, 0.24] : [0.4, 0.3]
    pen.label(LABEL)
    pen.heading('Headline', 'Come as\nyou are.', [0.065, 0.11, 0.87, 0.24], 0.098)
    pen.box('Paper mount', [0.1, top, 0.59, photo + 0.035], soft, { rotation: -4 })
    pen.photo('botanical', [0.12, top + 0.015, 0.55, photo - 0.015], { rotation: -4 })
    pen.motif(0.81, top + 0.4 * photo, 0.13)
    pen.badge('JOIN\nUS', 0.69, top + 0.76 * photo, 0.18)
    const y = isStory ? 0.66 : 0.79
    pen.heading('Story title', '[What’s happening]', [0.065, y, 0.62, 0.05], 0.039)
    pen.body(
      'Details',
      '[Day, time, and place]\n[How to join]',
      [0.065, y + 0.06, 0.87, 0.09],
      0.028,
    )
    if (isStory) pen.action('SAVE YOUR SPOT', [0.065, 0.9, 0.87, 0.055])
  }
}
