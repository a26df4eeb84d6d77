/** How the company wants to look and sound, as it was shared into a project. */
export const BRAND = {
  colors: ['#16324f', '#f5a623', '#f7f4ee', '#8aa1b1'],
  palette: [
    { name: 'Slate blue', hex: '#16324f', role: 'Headings, vans', cmyk: [90, 70, 40, 35] },
    { name: 'Copper', hex: '#f5a623', role: 'One accent', pantone: '137 C' },
  ],
  heading_font: 'Lato Black',
  body_font: 'Lato',
  typography: { hierarchy: 'One heading, then plain text.', bold: 'For prices alone.' },
  messaging: {
    tagline: 'Dry by tonight.',
    tone: 'Short and friendly. No superlatives.',
  },
  guidelines: {
    clear_space: 'The height of the ridge on every side.',
    donts: 'Never on a photo of shingles.',
  },
  identity: { photography: 'Finished roofs in daylight, with people.' },
}
