/** The formats for downloading a design, in the order of the select field. */
export const EXPORT_FORMATS = {
  mp4: {
    label: 'MP4 · animated ad',
    about:
      'All equal-sized scenes with saved timing, text entrances, photo motion and transitions. Silent H.264 video at 24 fps.',
  },
  gif: {
    label: 'GIF · Google Display animation',
    about:
      'All scenes at 4 fps, played once. Google Display export enforces supported dimensions, 30 seconds and 150 KB; complex photos may need simplifying.',
  },
  pdf: {
    label: 'PDF · artwork sample',
    about:
      'All artboards in their saved layout. RGB, with your selected bleed and crop marks; not certified CMYK/PDF-X.',
  },
  png: {
    label: 'PNG · image',
    about:
      'Selected artboard at its saved pixel dimensions. A flattened image for sharing. Legacy system fonts use the server’s documented substitutes.',
  },
  jpg: {
    label: 'JPG · image',
    about: 'Selected artboard as a high-quality flattened JPEG. Transparent areas use white.',
  },
  webp: {
    label: 'WebP · image',
    about: 'Selected artboard as a compact flattened WebP image.',
  },
  svg: {
    label: 'SVG · Illustrator-compatible',
    about:
      'Selected artboard with editable text and named vector objects. Photos remain images. This is SVG, not a native .ai file.',
  },
  psd: {
    label: 'PSD · Photoshop layers',
    about:
      'Selected artboard with named text, shape and image layers. Install the font pack. Legacy system fonts use Open Sans, Lora or Source Code Pro.',
  },
  docx: {
    label: 'Word · editable document',
    about:
      'All artboards in editable text/image reading order. Shapes, canvas positions, rotation and text effects are omitted; layout may reflow. Use PDF to preserve the artwork.',
  },
  pptx: {
    label: 'PowerPoint · editable slides',
    about:
      'One slide per artboard, with editable text, shapes and images. Mixed sizes fit the first slide size. Install matching fonts and check text fit in PowerPoint.',
  },
  html: {
    label: 'HTML · responsive preview',
    about: 'A visual preview using the first artboard for desktop and the second for mobile.',
  },
  prototype: {
    label: 'HTML · clickable prototype',
    about: 'All artboards and saved interactions in a portable clickable preview.',
  },
  handoff: {
    label: 'ZIP · prototype handoff',
    about:
      'Prototype preview and source files for your developer. Review the package before sharing.',
  },
  fonts: {
    label: 'ZIP · matching fonts',
    about:
      'Available font files and licenses used by this design. System fonts use the documented substitutes.',
  },
} as const

export type ExportFormat = keyof typeof EXPORT_FORMATS

/**
 * Format of backups. They contain the design with all its files, and can be restored in another
 * account.
 */
export const BACKUP = 'qvdesign'

const PREVIEWABLE: ReadonlySet<string> = new Set(['pdf', 'docx', 'png', 'jpg', 'webp', 'svg'])

/** Returns whether files of this format can be displayed and printed in the app. */
export const isPreviewableExportFormat = (format: string): boolean => PREVIEWABLE.has(format)
