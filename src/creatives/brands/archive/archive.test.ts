import { unzipSync } from 'fflate'
import { expect, test } from 'vitest'
import { newBrandKit, type BrandAsset, type BrandKit } from '../../document/brand.ts'
import { buildBrandKitArchive } from './archive.ts'
import { csvCell, toSafeFileName } from './formatting.ts'

const MB = 1024 * 1024
const createAsset = (part: Partial<BrandAsset>): BrandAsset => ({
  title: 'Sign',
  category: 'logo',
  role: 'other',
  notes: '',
  ...part,
})
const createKit = (assets: BrandAsset[], part: Partial<BrandKit> = {}): BrandKit => ({
  ...newBrandKit(),
  ...part,
  library: { assets },
})
const megabyte = new Uint8Array(MB)
/**
 * Returns a fake `load` function for `buildBrandKitArchive`. `sizes` contains the sizes of the
 * files in MB, by file id. Each file is streamed in chunks, so that tests of large files need
 * little memory.
 */
const createFileLoader =
  (sizes: Record<number, number>) =>
  async (id: number): Promise<Response> => {
    let remainingBytes = sizes[id] ?? 0
    if (!remainingBytes) throw new Error('download unavailable (404)')
    const body = new ReadableStream({
      pull: (stream) => (remainingBytes-- > 0 ? stream.enqueue(megabyte) : stream.close()),
    })
    return new Response(body, { headers: { 'Content-Type': 'image/png; charset=x' } })
  }

async function buildAndUnzipArchive(brand: BrandKit, sizes: Record<number, number> = {}) {
  const { blob, ...rest } = await buildBrandKitArchive(brand, 3, createFileLoader(sizes))
  const entries = unzipSync(new Uint8Array(await blob.arrayBuffer()))
  const decoder = new TextDecoder('utf-8', { ignoreBOM: true })
  const text = (name: string) => decoder.decode(entries[name])
  return { ...rest, names: Object.keys(entries), text }
}

test('a brand archive leaves out a file that would exceed the limit of 50 MB, but includes later files that still fit', async () => {
  const brand = createKit([
    createAsset({ file_id: 1 }),
    createAsset({ file_id: 2, title: 'Film' }),
    createAsset({ file_id: 3, title: 'Second.PNG' }),
    createAsset({ file_id: 4, title: 'Gone' }),
    createAsset({ design_id: 9, title: 'Flyer' }),
  ])
  const { names, omissions, text } = await buildAndUnzipArchive(brand, { 1: 1, 2: 50, 3: 1 })
  expect(names).toEqual([
    'assets/1-Sign.png',
    'assets/3-Second.PNG',
    'brand-kit.json',
    'assets.json',
    'colors.csv',
    'brand-guide.html',
    'README.txt',
  ])
  expect(omissions).toEqual([
    'Film: exceeds the 50 MB archive limit; download this original separately',
    'Gone: download unavailable (404)',
    'Flyer: linked design 9; export the design separately.',
  ])
  expect(text('README.txt')).toContain(`Omissions:\n${omissions.join('\n')}`)
  expect(text('brand-guide.html')).toContain('<li>Film — Not included; see README</li>')
})

test('the brand guide in the archive escapes HTML in names and colors', async () => {
  const brand = createKit([], { name: '<img src=x>', colors: ['#12345', 'red"><script>'] })
  const { text, filename } = await buildAndUnzipArchive(brand)
  expect(filename).toBe('_img src_x_-brand-kit.zip')
  const guide = text('brand-guide.html')
  expect(guide).not.toMatch(/<img|<script/)
  expect(guide.match(/background: transparent/g)).toHaveLength(2)
  expect(text('README.txt')).toMatch(/None\.$/)
  expect(text('colors.csv')).toBe(
    '\uFEFF"Name","Role","Hex","CMYK reference","Pantone reference","Notes"\r\n' +
      '"Color 1","","#12345","","",""\r\n"Color 2","","red""><script>","","",""',
  )
})

test('a brand archive uses safe file names and prevents formulas in CSV cells', () => {
  expect(toSafeFileName('Café/Bar: 2025')).toBe('Café_Bar_ 2025')
  expect(toSafeFileName('')).toBe('Brand kit')
  expect(csvCell('=SUM(A1)')).toBe(`"' =SUM(A1)"`)
})
