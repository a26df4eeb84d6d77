import { DESIGN_FORMATS, type DesignFormat } from '../document/formats.ts'

const PIXELS_PER_INCH = 96

const PRINT_FORMATS: readonly string[] = [
  'card',
  'letter',
  'a4',
  'brochure',
  'tray',
  'flyer',
  'poster',
  'menu',
  'invitation',
]

/** Additional instructions for the assistant when it creates designs in these formats. */
const FORMAT_INSTRUCTIONS: Readonly<Record<string, string>> = {
  card: 'Create two editable pages: front and back. If the exact signup URL is unknown, use a labeled QR placeholder, not a pretend scannable code.',
  presentation: 'Use a coordinated set of cover, overview, content, image-led and closing slides.',
  web: 'This is a website concept; preserve paired desktop/mobile layouts. Do not publish an actual site.',
}

export const FORMAT_OPTIONS = DESIGN_FORMATS.map(({ key, name }) => ({
  value: key as string,
  label: name,
}))

export const getDesignFormat = (key: string): DesignFormat =>
  DESIGN_FORMATS.find((format) => format.key === key) ?? DESIGN_FORMATS[0]

/** Returns the prompt that asks the assistant for a new design. */
export const createDesignPrompt = ({ key, name, width, height }: DesignFormat, brief: string) =>
  `Create a new editable Creatives design in ${name} format, ${width} × ${height} pixels. My brief: ${brief}. Keep text and layout editable. Use labeled placeholders for unknown business facts. ${FORMAT_INSTRUCTIONS[key] ?? ''}`

/**
 * Returns the size of a design format as text, for example "816 × 1056 px · 8.50 × 11.00 in at 96
 * px/in · …".
 */
export function describeDesignFormat({ key, width, height }: DesignFormat): string {
  const inches = [width, height].map((pixels) => (pixels / PIXELS_PER_INCH).toFixed(2))
  const parts = [
    `${width} × ${height} px`,
    PRINT_FORMATS.includes(key) && `${inches.join(' × ')} in at 96 px/in · confirm print settings`,
    'Editable text, shapes and artwork',
  ]
  return parts.filter(Boolean).join(' · ')
}
