/*
 * Draws flyers and posters with the same set of layouts. The format selects the texts and the
 * style selects the arrangement, so any layout must work with both sets of copy. Base styles go to
 * one function and the others to a second, and both fetch their texts through the same lookup.
 * Within a layout, photos and colour fields come before the text that lies on them.
 */
import { isBaseStyle, type DrawLayout } from './sheet.ts'

/**
 * Sample texts for two design formats: flyers, which offer a service, and posters, which announce
 * an event.
 */
const COPY_BY_FORMAT = {
  flyer: {
    headline: 'A home\nbuilt to last.',
    narrow: 'A home\nbuilt to\nlast.',
    promise: '[Your service], done right and finished on time.',
    heading: 'How we can help',
    details: '[Service]\n[Service]\n[Service]',
    services: [
      '[Service and what it includes]',
      '[Service and what it includes]',
      '[Service area]',
    ],
    area: 'Serving\n[town], [town],\nand [town]',
    call: 'BOOK YOUR VISIT',
    badge: 'FREE\nVISIT',
    caption: '[What makes you different]',
  },
  poster: {
    headline: 'One day.\nBig ideas.',
    narrow: 'One day.\nBig\nideas.',
    promise: '[What’s happening], open to everyone.',
    heading: 'Event schedule',
    details: '[Time]  [Activity]\n[Time]  [Activity]\n[Time]  [Activity]',
    services: ['[Time]  [Activity]', '[Time]  [Activity]', '[Time]  [Activity]'],
    area: '[Day and date]\n[Place]\n[Street, city]',
    call: 'SAVE YOUR SPOT',
    badge: '[DAY]\n[DATE]',
    caption: '[Day, time, and place]',
  },
}

/**
 * Refers to helpers defined below it, which is fine as long as nothing calls drawPoster while this
 * module is still loading.
 */
export const drawPoster: DrawLayout = (sheet) => {
  if (isBaseStyle(sheet.style)) drawPosterInStyle(sheet)
  else drawVariant(sheet)
}

/**
 * Any format other than 'poster' receives the flyer texts, so the lookup can't come back empty.
 */
const getPosterOrFlyerTexts = (format: string) =>
  COPY_BY_FORMAT[format === 'poster' ? 'poster' : 'flyer']

const drawPosterInStyle: DrawLayout = ({ pen, style, format }) => {
  const { ink, paper, accent } = pen.look
  const { headline, narrow, promise, heading, details, area, call, badge } =
    getPosterOrFlyerTexts(format)
  if (style === 'studio') {
    pen.photo('home', [0, 0, 1, 0.42])
    // A paper-coloured field on top of the photo gives the company name a plain ground. Its text
    // is inset by 0.025 at the left.
    pen.box('Company field', [0.065, 0.04, 0.53, 0.065], paper)
    pen.heading('Company name', 'YOUR COMPANY', [0.09, 0.058, 0.48, 0.035], 0.028)
    pen.heading('Headline', headline, [0.065, 0.46, 0.87, 0.14], 0.077)
    pen.body('Promise', promise, [0.065, 0.62, 0.87, 0.07], 0.026)
    pen.rule(0.065, 0.71, 0.87)
    // Heading and details are joined into one text because this layout has no separate heading.
    // The block ends at 0.515, before the service area at 0.55.
    pen.body('Service details', `${heading}\n${details}`, [0.065, 0.735, 0.45, 0.11], 0.022)
    pen.body('Service area', area, [0.55, 0.735, 0.385, 0.11], 0.022)
    pen.callToAction(call, 0.86)
    pen.footer('[yourwebsite.com]  •  [phone]', ink, 0.95)
  } else if (style === 'editorial') {
    pen.photo('interior', [0.49, 0, 0.51, 0.71])
    // Fills the left 0.49 of the page beside the photo, which takes the remaining 0.51. Both end
    // at 0.71, where the footer field starts.
    pen.box('Editorial top', [0, 0, 0.49, 0.71], paper)
    pen.body('Company', 'Your Company', [0.065, 0.06, 0.4, 0.04], 0.026)
    // Uses the copy with an extra line break, because the column is only 0.41 wide; the other
    // layouts give the headline 0.87.
    pen.heading('Headline', narrow, [0.065, 0.17, 0.41, 0.27], 0.086)
    pen.body('Promise', promise, [0.065, 0.49, 0.38, 0.17], 0.026)
    pen.box('Footer field', [0, 0.71, 1, 0.29])
    pen.heading('Service heading', heading, [0.065, 0.75, 0.87, 0.05], 0.038, paper)
    pen.body('Service details', details, [0.065, 0.82, 0.87, 0.1], 0.024, paper)
    pen.footer('[yourwebsite.com]  •  [phone]', paper, 0.95)
  } else {
    // The page is dark here, so text placed directly on it has to be given the paper colour.
    pen.page.background = ink
    pen.photo('abstract', [0, 0.33, 1, 0.38])
    pen.heading('Company', 'YOUR COMPANY', [0.065, 0.05, 0.87, 0.035], 0.026, paper)
    pen.heading('Headline', headline.toUpperCase(), [0.065, 0.12, 0.87, 0.18], 0.09, paper)
    // Covers the photo's lower right part and reaches past its edge: the photo ends at 0.71, the
    // badge box at 0.61 + 0.16 = 0.77.
    pen.box('Offer badge', [0.67, 0.61, 0.265, 0.16], accent)
    pen.heading('Badge', badge, [0.695, 0.64, 0.22, 0.11], 0.048)
    // Starts at 0.755, while the badge box is still running, so its width is limited: 0.065 + 0.57
    // = 0.635, short of the box at 0.67. The details below it start at 0.825 and can use the full
    // width.
    pen.heading('Supporting title', heading, [0.065, 0.755, 0.57, 0.05], 0.038, paper)
    pen.body('Details', details, [0.065, 0.825, 0.87, 0.1], 0.024, paper)
    pen.footer('[yourwebsite.com]  •  [phone]', paper, 0.95)
  }
}

const drawVariant: DrawLayout = ({ pen, style, format }) => {
  const { paper, soft, highlight } = pen.look
  const { headline, promise, heading, details, services, call, badge, caption } =
    getPosterOrFlyerTexts(format)
  if (style === 'guide') {
    pen.label('YOUR COMPANY  /  [NEIGHBORHOOD]')
    pen.heading('Headline', headline, [0.065, 0.11, 0.87, 0.15], 0.073)
    pen.body('Introduction', promise, [0.065, 0.265, 0.8, 0.055], 0.022)
    pen.photo('home', [0.065, 0.34, 0.87, 0.25])
    pen.heading('Section heading', heading, [0.065, 0.63, 0.87, 0.04], 0.031)
    pen.body('Service details', details, [0.065, 0.69, 0.87, 0.15], 0.024)
    // The heights above leave this strip free: the details end at 0.69 + 0.15 = 0.84 and the call
    // starts at 0.88.
    pen.action(call, [0.065, 0.88, 0.87, 0.065])
  } else if (style === 'showcase') {
    pen.box('Title field', [0, 0, 1, 0.33])
    pen.label('YOUR COMPANY', undefined, undefined, undefined, paper)
    pen.heading('Headline', headline, [0.065, 0.12, 0.87, 0.17], 0.078, paper)
    pen.badge(badge, 0.75, 0.36, 0.18)
    pen.heading('Program heading', heading, [0.065, 0.42, 0.64, 0.05], 0.033)
    // Takes the services as an array, unlike the details elsewhere, which are a single text with
    // line breaks. Both fields must be kept in step when the copy changes.
    pen.services(services, 0.065, 0.54, 0.87, 0.105)
    pen.body('Booking details', '[How to book]  •  [phone]', [0.065, 0.9, 0.87, 0.04], 0.022)
  } else {
    // The mount and the photo share the same rotation of -4, so the photo stays square on its
    // mount. The mount shows 0.015 at each side and 0.035 below, where it is widest.
    pen.box('Collage mount', [0.09, 0.3, 0.6, 0.36], soft, { rotation: -4 })
    pen.photo('abstract', [0.105, 0.305, 0.57, 0.32], { rotation: -4 })
    pen.motif(0.81, 0.43, 0.13)
    pen.label('YOUR COMPANY  /  [NEIGHBORHOOD]')
    pen.heading('Headline', headline, [0.065, 0.1, 0.87, 0.17], 0.087)
    pen.box('Paper caption', [0.28, 0.59, 0.63, 0.075], highlight, { rotation: 2 })
    // The undefined argument leaves the colour unset in order to reach the options. The rotation
    // has to match that of the paper strip beneath, or the text would run at an angle to it.
    pen.heading('Caption', caption, [0.32, 0.614, 0.55, 0.035], 0.021, undefined, { rotation: 2 })
    pen.heading('Event title', heading, [0.065, 0.72, 0.87, 0.05], 0.033)
    pen.body('Event description', details, [0.065, 0.785, 0.87, 0.125], 0.024)
    pen.footer()
  }
}
