import {
  brandLibrary,
  type BrandAsset,
  type BrandColor,
  type BrandKit,
} from '../../document/brand.ts'
import { csvCell, escapeHtml } from './formatting.ts'

export type ArchivedAsset = BrandAsset & {
  /** Path of the asset's file in the archive. Null if the file couldn't be included. */
  archive_path: string | null
}

type ColorRow = Omit<BrandColor, 'role'> & { role: string }

/**
 * Returns the colors of a brand kit with their names and their CMYK and Pantone values. If the kit
 * only has hex values, the colors are named "Color 1", "Color 2" and so on.
 */
function getColorRows(kit: BrandKit): ColorRow[] {
  const { palette } = brandLibrary(kit)
  if (palette.length > 0) return palette
  return kit.colors.map((hex, index) => ({
    hex,
    name: `Color ${index + 1}`,
    role: '',
    pantone: '',
    cmyk: null,
    print_notes: '',
  }))
}

const formatCmyk = ({ cmyk }: ColorRow) => cmyk?.join('/') ?? ''

export const createColorsCsv = (kit: BrandKit): string =>
  [
    ['Name', 'Role', 'Hex', 'CMYK reference', 'Pantone reference', 'Notes'],
    ...getColorRows(kit).map((row) => [
      row.name,
      row.role,
      row.hex,
      formatCmyk(row),
      row.pantone,
      row.print_notes,
    ]),
  ]
    .map((cells) => cells.map(csvCell).join(','))
    .join('\r\n')

const STYLE = `
body { max-width: 840px; margin: 40px auto; padding: 0 20px; color: #1c2430; font: 16px/1.5 system-ui, sans-serif }
h2 { margin-top: 2em; break-after: avoid }
table { width: 100%; border-collapse: collapse }
th, td { padding: 8px 10px; border: 1px solid #c9ced6; text-align: left }
dt { margin-top: 12px; font-weight: 700 }
dd { margin: 0; white-space: pre-wrap; overflow-wrap: anywhere }
.swatch { display: inline-block; width: 24px; height: 24px; border: 1px solid #999; vertical-align: middle; print-color-adjust: exact }
@media print { body { margin: 0 } }`

/** Returns the brand guide as a self-contained HTML page, for reading and printing. */
export function buildBrandGuideHtml(
  kit: BrandKit,
  revision: number,
  assets: readonly ArchivedAsset[],
): string {
  const { heading_font, body_font, notes } = kit
  const { typography, identity, guidelines, messaging } = brandLibrary(kit)
  const name = escapeHtml(kit.name)
  const sections = {
    Typography: { heading_font, body_font, ...typography },
    Identity: identity,
    Guidelines: { ...guidelines, notes },
    Messaging: messaging,
  }
  return `<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'; img-src 'self' data:">
<meta name="viewport" content="width=device-width">
<title>${name} brand guide</title>
<style>${STYLE}
</style>
</head>
<body>
<h1>${name}</h1>
<p>Brand guidelines · saved revision ${escapeHtml(revision)}</p>
<h2>Colors</h2>
<table>
<tr><th>Name / role</th><th>Hex</th><th>Print references</th></tr>
${getColorRows(kit).map(renderColorRowHtml).join('\n')}
</table>
${Object.entries(sections)
  .map(([title, texts]) => `<h2>${title}</h2>\n${renderDefinitionListHtml(texts)}`)
  .join('\n')}
<h2>Assets</h2>
<ul>
${assets.map(renderAssetItemHtml).join('\n')}
</ul>
</body>
</html>
`
}

function renderColorRowHtml(row: ColorRow): string {
  const fill = /^#[\da-f]{6}$/i.test(row.hex) ? row.hex : 'transparent'
  const swatch = `<span class="swatch" style="background: ${fill}"></span>`
  const cells = [
    `${escapeHtml(row.name)} ${escapeHtml(row.role)}`,
    `${swatch} ${escapeHtml(row.hex)}`,
    escapeHtml(`${formatCmyk(row)} ${row.pantone} ${row.print_notes}`),
  ]
  return `<tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`
}

const renderDefinitionListHtml = (texts: Readonly<Record<string, string>>): string =>
  `<dl>${Object.entries(texts)
    .filter(([, text]) => text)
    .map(([key, text]) => {
      const term = escapeHtml(key.replaceAll('_', ' '))
      return `<dt>${term}</dt><dd>${escapeHtml(text)}</dd>`
    })
    .join('')}</dl>`

const renderAssetItemHtml = ({ title, archive_path }: ArchivedAsset): string =>
  `<li>${escapeHtml(title)} — ${escapeHtml(archive_path ?? 'Not included; see README')}</li>`
