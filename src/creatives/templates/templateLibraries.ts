/** The libraries of templates in the order of their tabs, each with its help. */
export const TEMPLATE_LIBRARIES = {
  'My Templates': {
    helpTitle: 'Using your templates',
    helpTexts: [
      'Save layouts you want to reuse. Each time, you’ll start a new design, and the template won’t change.',
      'Template artwork is a single image, so you can’t edit the text in it. Add editable text and shapes on top.',
    ],
  },
  'Company Templates': {
    helpTitle: 'Using company templates',
    helpTexts: [
      'Choose a company, then open a template as a separate design. Changing one doesn’t affect the other.',
      'Document sections become editable text in the company’s style, and tables are converted to text. Dynamic prices, signatures, and table styles stay in Company Documents. Saved Creatives layouts keep their artboards.',
      'Check page breaks, spacing and licensed fonts.',
    ],
  },
  'Starter Templates': {
    helpTitle: 'Using starter layouts',
    helpTexts: [
      'Layouts include sample artwork. The photos are only examples of what yours could look like.',
      'Animated ads use saved photos and text. Soundtracks and publishing ads are not included; for Yelp, export a still image for your photo placement.',
    ],
  },
} as const

export type TemplateLibraryName = keyof typeof TEMPLATE_LIBRARIES

export const TEMPLATE_LIBRARY_NAMES = Object.keys(TEMPLATE_LIBRARIES) as TemplateLibraryName[]
