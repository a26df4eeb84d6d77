import { expect, test } from 'vitest'
import { newBrandKit } from '../../document/brand.ts'
import { newCreativeDocument } from '../../document/pages.ts'
import type { DesignElement } from '../../document/records.ts'
import { getExportUnavailableReason } from './availability.ts'
import {
  findOverflowAndBrandProblems,
  getBrandFontUpdater,
  getPrimaryColorUpdater,
} from './checks.ts'
import type { ExportFormat } from './formats.ts'

const place = { x: 0, y: 0, width: 100, height: 24, name: '', fill: '#14243D' }
const createText = (more: object = {}): DesignElement => ({
  ...{ ...place, id: 't', type: 'text', text: 'Roof', font: 'Lato' },
  ...more,
})
const photo: DesignElement = { ...place, id: 'p', type: 'image', file_id: 7 }
const glowing = createText({ effects: { kind: 'glow' } })

const ALL_RENDERERS = {
  pdfAvailable: true,
  rasterAvailable: true,
  rasterFormats: ['png', 'psd'],
  motionAvailable: true,
}

test.each<[ExportFormat, DesignElement[], Partial<typeof ALL_RENDERERS>, string | null]>([
  ['jpg', [], {}, 'needs JPEG support'],
  ['png', [], {}, null],
  ['png', [], { rasterAvailable: false }, 'image renderer'],
  ['svg', [glowing, photo], { rasterAvailable: false, pdfAvailable: false }, null],
  ['docx', [glowing], {}, 'does not preserve these effects'],
  ['docx', [photo], { rasterAvailable: false }, 'image renderer'],
  ['docx', [createText()], { rasterAvailable: false }, null],
  ['pdf', [photo], { rasterAvailable: false }, null],
  ['pdf', [glowing], { rasterAvailable: false }, 'image renderer'],
  ['pdf', [], { pdfAvailable: false }, 'PDF component'],
  ['mp4', [], { motionAvailable: false }, 'Enable animation'],
])(
  'getExportUnavailableReason returns what prevents an export to %s, if anything (case %#)',
  (format, elements, lacks, obstacle) => {
    const found = getExportUnavailableReason({ ...newCreativeDocument(), elements }, format, {
      ...ALL_RENDERERS,
      ...lacks,
    })
    if (obstacle) expect(found).toContain(obstacle)
    else expect(found).toBeNull()
  },
)

test('the design checks compare fonts and colors with the brand kit, and ignore the case of color codes', () => {
  const brand = {
    ...newBrandKit(),
    colors: ['#14243d'],
    heading_font: 'Lato',
    body_font: 'Arial',
    logo_file_id: 7,
  }
  const elements = [
    createText({ font: 'Georgia', height: 20 }),
    createText({ fill: '#ff0000' }),
    photo,
  ]
  const found = findOverflowAndBrandProblems({ ...newCreativeDocument(), elements }, brand)
  expect(found).toEqual({
    overflowing: [elements[0]],
    offFont: [elements[0]],
    offPalette: [elements[1]],
    lacksLogo: false,
  })
  expect(getPrimaryColorUpdater(brand)(elements[1]!).fill).toBe('#14243d')
  const getFontForSize = (font_size?: number) =>
    getBrandFontUpdater(brand)(createText({ font_size }))
  expect([getFontForSize(28), getFontForSize(27), getFontForSize()]).toMatchObject([
    { font: 'Lato' },
    { font: 'Arial' },
    { font: 'Arial' },
  ])
})
