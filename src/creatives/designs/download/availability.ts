import { getPages } from '../../document/pages.ts'
import type { CreativeDocument } from '../../document/records.ts'
import type { Workspace } from '../../items/useCreativeWorkspace.ts'
import type { ExportFormat } from './formats.ts'

/** Which file formats the service can currently export designs to. */
export type Renderers = Pick<
  Workspace,
  'pdfAvailable' | 'rasterAvailable' | 'rasterFormats' | 'motionAvailable'
>

/**
 * Returns the design's objects, the number of pictures, and whether there are gradients or effects.
 * Some file formats don't support all of them.
 */
export function summarizeDesignContents(document: CreativeDocument) {
  const objects = getPages(document).flatMap(({ elements }) => elements)
  return {
    objects,
    imageCount: objects.filter(({ type }) => type === 'image').length,
    hasGradients: objects.some((object) => 'fill_gradient' in object && object.fill_gradient),
    hasEffects: objects.some(({ effects }) => effects),
  }
}

/** Returns why the design can't be exported to this format, or null if it can. */
export function getExportUnavailableReason(
  document: CreativeDocument,
  format: ExportFormat,
  { pdfAvailable, rasterAvailable, rasterFormats, motionAvailable }: Renderers,
): string | null {
  const { imageCount, hasEffects } = summarizeDesignContents(document)
  const isOffice = format === 'docx' || format === 'pptx'
  if ((format === 'jpg' || format === 'webp') && !rasterFormats.includes(format)) {
    const name = format === 'jpg' ? 'JPEG' : 'WebP'
    return `This format needs ${name} support on the server. PNG remains available when the image renderer is installed.`
  }
  if (isOffice && hasEffects)
    return 'Editable Office export does not preserve these effects. Choose PDF, PNG or SVG, or remove effects from a copy.'
  if (format === 'mp4' || format === 'gif') {
    if (!document.motion) return 'Enable animation and save the design first.'
    return motionAvailable ? null : 'Animation export needs the server animation renderer.'
  }
  const isPicture = ['png', 'jpg', 'webp', 'psd'].includes(format)
  const needsImageRenderer =
    isPicture || (format === 'pdf' && hasEffects) || (isOffice && imageCount > 0)
  if (needsImageRenderer && !rasterAvailable) return 'This format needs the server image renderer.'
  return format === 'pdf' && !pdfAvailable ? 'PDF needs the existing server PDF component.' : null
}
