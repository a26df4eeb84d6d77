/*
 * Draws a business letter with sample text, sending base styles to one function and the others to
 * a second. Each function draws a style-specific letterhead first, then a shared sequence of
 * recipient, letter text and contact line at fixed heights. A new letterhead therefore has to stay
 * clear of the area where that shared part begins. Both paths use the same LETTER text.
 */
import { isBaseStyle, type DrawLayout } from './sheet.ts'

const LETTER = `Dear [name],

Thank you for [what this letter is about]. We enjoyed learning more about your plans.

Next, we’ll [your next step] and make sure [the detail that matters most] is taken care of.

If you have any questions, call or email us anytime.

Best regards,
[Your name]`

/**
 * The two helpers are constants defined further down. That works because they are looked up when
 * drawLetter is called, after the module has finished loading.
 */
export const drawLetter: DrawLayout = (sheet) => {
  if (isBaseStyle(sheet.style)) drawBaseStyle(sheet)
  else drawVariant(sheet)
}

const drawBaseStyle: DrawLayout = ({ pen, style }) => {
  const { paper, accent } = pen.look
  switch (style) {
    case 'editorial':
      pen.heading('Wordmark', 'Your Company', [0.065, 0.05, 0.87, 0.08], 0.055)
      pen.body('Company details', '[street]\n[city]\n[phone]', [0.64, 0.15, 0.3, 0.08], 0.017)
      pen.rule(0.065, 0.26, 0.87)
      break
    case 'bold':
      pen.box('Header', [0, 0, 1, 0.19])
      pen.brandLine('YOUR COMPANY', paper)
      pen.body('Specialty', '[What you do, in one line]', [0.1, 0.105, 0.68, 0.04], 0.02, paper)
      // Straddles the lower edge of the header: it runs from 0.16 to 0.205, while the header ends
      // at 0.19.
      pen.box('Accent corner', [0.82, 0.16, 0.18, 0.045], accent)
      break
    // Takes whichever base style the cases above don't name.
    default:
      pen.box('Side stripe', [0, 0, 0.025, 1], accent)
      pen.brandLine()
      pen.heading(
        'Company statement',
        'Quality work.\nClear answers.',
        [0.065, 0.135, 0.87, 0.12],
        0.047,
      )
      pen.rule(0.065, 0.28, 0.87)
  }
  const recipient = '[Date]\n\n[Recipient]\n[Street and city]'
  // The letterheads above end by 0.28, where the lowest rule sits, so the recipient block can
  // start at 0.32 in any of them.
  pen.body('Date and recipient', recipient, [0.065, 0.32, 0.87, 0.115], 0.021)
  pen.body('Letter', LETTER, [0.065, 0.47, 0.85, 0.41], 0.022)
  pen.rule(0.065, 0.91, 0.87)
  pen.footer('[yourwebsite.com]  •  [phone]', pen.look.ink, 0.93)
}

const drawVariant: DrawLayout = ({ pen, style }) => {
  const { ink, paper, soft, highlight } = pen.look
  // Sets the text column for the whole function. In the guide style it runs from 0.31 to 0.93,
  // beside the sidebar that ends at 0.255; otherwise it spans 0.065 to 0.935.
  const [x, width] = style === 'guide' ? [0.31, 0.62] : [0.065, 0.87]
  if (style === 'guide') {
    pen.box('Contact sidebar', [0, 0, 0.255, 1])
    pen.heading('Company', 'Your\nCompany', [0.035, 0.05, 0.2, 0.08], 0.032, paper)
    const contact = '[phone]\n[email]\n[yourwebsite.com]\n\n[street]\n[city]'
    pen.body('Sidebar contact', contact, [0.035, 0.18, 0.2, 0.2], 0.016, paper)
    pen.stripes([0.035, 0.83, 0.18, 0.08], highlight)
    pen.heading('Letter title', 'A note about\nyour project', [x, 0.06, width, 0.11], 0.044)
  } else if (style === 'showcase') {
    pen.box('Header', [0, 0, 1, 0.18])
    // The undefined arguments skip the position and width so that the colour can be passed. Paper
    // is needed because the label lies on the header box.
    pen.label('YOUR COMPANY', undefined, undefined, undefined, paper)
    pen.heading('Letter title', 'Your project handover', [x, 0.095, width, 0.06], 0.042, paper)
    pen.box('Reference panel', [0.65, 0.23, 0.285, 0.15], soft)
    const reference = 'Project  [name]\nReference  [number]\nCompleted  [date]'
    pen.body('Reference', reference, [0.67, 0.255, 0.245, 0.11], 0.018)
  } else {
    pen.motif(0.87, 0.075, 0.07)
    pen.heading('Company', 'Your Company', [x, 0.05, 0.68, 0.07], 0.052)
    pen.body('Specialty', '[What you make and who it’s for]', [x, 0.125, 0.68, 0.03], 0.017)
    pen.rule(x, 0.2, width)
    pen.stripes([0.065, 0.9, 0.15, 0.025])
  }
  const isNarrow = style === 'showcase'
  const recipient = '[Date]\n\n[Recipient]\n[Street and city]'
  // In the showcase style the block ends at 0.065 + 0.52 = 0.585, which keeps it out of the
  // reference panel starting at 0.65.
  pen.body('Recipient', recipient, [x, 0.24, isNarrow ? 0.52 : width, 0.13], 0.021)
  pen.heading('Subject', '[What this letter is about]', [x, 0.41, width, 0.04], 0.027)
  // Ends at 0.48 + 0.36 = 0.84, above the showcase strip at 0.86 and the stripes at 0.9.
  pen.body('Letter body', LETTER, [x, 0.48, width, 0.36], 0.021)
  if (isNarrow) {
    pen.box('Next step strip', [0.065, 0.86, 0.87, 0.055], soft)
    pen.body('Next step', 'Next step: [what the customer should do]', [0.085, 0.875, 0.83, 0.035])
  }
  pen.body('Contact details', '[yourwebsite.com]  /  [phone]', [x, 0.948, width, 0.03], 0.016, ink)
}
