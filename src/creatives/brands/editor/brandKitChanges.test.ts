import { expect, test } from 'vitest'
import { newBrandKit, type BrandColor, type BrandKit } from '../../document/brand.ts'
import {
  appendWhiteColor,
  appendFilesToBrandKit,
  changeBrandKitAsset,
  changeBrandKitColor,
  getBrandKitPalette,
  removeBrandKitAsset,
  removeBrandKitColor,
} from './brandKitChanges.ts'

const createKit = (part: Partial<BrandKit> = {}): BrandKit => ({ ...newBrandKit(), ...part })
const getColorNames = (kit: BrandKit) =>
  getBrandKitPalette(kit).map(({ name, role }) => `${name} ${role}`)

test('editing one color of a brand kit for the first time also stores default names for the others', () => {
  const edited = changeBrandKitColor(createKit(), 1, { name: 'Copper' })
  expect(edited.library?.palette).toHaveLength(3)
  expect(getColorNames(edited)).toEqual(['Color 1 primary', 'Copper accent', 'Color 3 background'])
})

test('two colors of a brand kit with the same hex value keep their own names', () => {
  const twice = appendWhiteColor(appendWhiteColor(createKit()))
  const named = changeBrandKitColor(changeBrandKitColor(twice, 3, { name: 'Paper' }), 4, {
    name: 'Snow',
  })
  expect(getColorNames(named).slice(3)).toEqual(['Paper secondary', 'Snow secondary'])
  expect(getColorNames(removeBrandKitColor(named, 3)).slice(3)).toEqual(['Snow secondary'])
  expect(getColorNames(removeBrandKitColor(named, 4)).slice(3)).toEqual(['Paper secondary'])
})

test('changing the hex value of a brand color clears its print references, but changing its name keeps them', () => {
  const print: Partial<BrandColor> = {
    cmyk: [10, 20, 30, 40],
    pantone: '137 C',
    print_notes: 'Matt',
  }
  const described = changeBrandKitColor(createKit(), 0, print)
  expect(getBrandKitPalette(changeBrandKitColor(described, 0, { name: 'Ink' }))[0]).toMatchObject(
    print,
  )
  expect(changeBrandKitColor(described, 0, { hex: '#ABC123' })).toMatchObject({
    colors: ['#ABC123', '#bd653e', '#faf7ef'],
    library: { palette: [{ hex: '#ABC123', cmyk: null, pantone: '', print_notes: '' }, {}, {}] },
  })
})

test('editing an asset of an old brand kit moves the kit’s logo and artwork into its asset library', () => {
  const legacyKit = createKit({ logo_file_id: 12, asset_ids: [12, 15] })
  const renamed = changeBrandKitAsset(legacyKit, 0, { title: 'Sign' })
  expect(renamed.library?.assets?.map(({ title }) => title)).toEqual(['Sign', 'Brand artwork'])
  const bare = removeBrandKitAsset(renamed, 0)
  expect(bare).toMatchObject({ logo_file_id: null, asset_ids: [15] })
  expect(bare.library?.assets).toHaveLength(1)
})

test('adding files to a brand kit skips duplicates and fails beyond 100 assets', () => {
  const files = Array.from({ length: 99 }, (_, index) => ({ id: index + 1, name: 'Logo' }))
  const full = appendFilesToBrandKit(createKit(), 'logo', files)
  expect(appendFilesToBrandKit(full, 'identity', [{ id: 7 }]).library?.assets).toHaveLength(99)
  expect(() => appendFilesToBrandKit(full, 'logo', [{ id: 200 }, { id: 201 }])).toThrow(
    'up to 100 assets',
  )
})
