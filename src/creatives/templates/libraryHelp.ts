/** The template libraries, in the order of their tabs, with their help. */
export const LIBRARY_HELP = {
  'My Templates': {
    title: 'Using your templates',
    text: [
      'Save layouts you want to reuse. Each time, you’ll start a new design, and the template won’t change.',
      'Template artwork is a single image, so you can’t edit the text in it. Add editable text and shapes on top.',
    ],
  },
  'Company Templates': {
    title: 'Using company templates',
    text: [
      'Choose a company, then open a template as a separate design. Changing one doesn’t affect the other.',
      'Document sections become editable text in the company’s style, and tables are converted to text. Dynamic prices, signatures, and table styles stay in Company Documents. Saved Creatives layouts keep their artboards.',
      'Check page breaks, spacing and licensed fonts.',
    ],
  },
  'Starter Templates': {
    title: 'Using starter layouts',
    text: [
      'Layouts include sample artwork. The photos are only examples of what yours could look like.',
      'Animated ads use saved photos and text. Soundtracks and publishing ads are not included; for Yelp, export a still image for your photo placement.',
    ],
  },
} as const

export type TemplateLibrary = keyof typeof LIBRARY_HELP

export const LIBRARIES = Object.keys(LIBRARY_HELP) as TemplateLibrary[]
