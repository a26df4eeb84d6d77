import { expect, test } from 'vitest'
import { contrastRatio } from '../../lib/colors.ts'
import { applyBrandKit } from '../document/applyBrandKit.ts'
import { newBrandKit } from '../document/brand.ts'
import { isPointCoveredBy, getCenter } from '../document/covers.ts'
import { LIMITS, RANGES } from '../document/limits.ts'
import { getPages } from '../document/pages.ts'
import type { CreativeDocument } from '../document/records.ts'
import { sampleArtworkName, STARTER_ARTWORK } from '../document/starterArtwork.ts'
import { AD_TEMPLATES } from './ads/adTemplates.ts'
import { buildAdTemplateDesign, getAdColors } from './ads/buildAd.ts'
import { AD_PLACEMENTS } from './ads/placements.ts'
import { STARTER_LAYOUTS, starterDesignForKey } from './starterLayouts.ts'
import { applyAdArtworkTheme, applyArtworkTheme, ARTWORK_THEMES } from './themes.ts'

const photos = Array.from({ length: 8 }, (_, index) => ({
  id: index + 1,
  name: `Photo ${index}, ${'seen from the garden, '.repeat(8)}`,
}))

const layouts = STARTER_LAYOUTS.map(({ key }) => starterDesignForKey(key))
const ads = AD_TEMPLATES.flatMap(({ key }) =>
  AD_PLACEMENTS.flatMap((placement) =>
    [[], photos.slice(0, 1), photos].map((own) => buildAdTemplateDesign(key, placement.key, own)),
  ),
)

/** Returns everything that would make the service reject the design or its video. */
function findProblems(document: CreativeDocument): string[] {
  const pages = getPages(document)
  const objects = pages.flatMap(({ elements }) => elements)
  const isInRange = (value: number, [least, most]: readonly [number, number]) =>
    value >= least && value <= most
  return [
    document.title.length > LIMITS.title && 'title',
    pages.length > (document.motion ? LIMITS.scenes : LIMITS.pages) && 'pages',
    pages.some(({ elements }) => elements.length > LIMITS.elements) && 'too many objects',
    new Set(objects.map(({ id }) => id)).size < objects.length && 'the same id twice',
    ...objects.map((object) => {
      const { x, y, width, height, name } = object
      if (name.length > LIMITS.layerName || !name) return 'name'
      if (![x, y].every((value) => isInRange(value, RANGES.position))) return `${name} is outside`
      if (![width, height].every((value) => isInRange(value, RANGES.size)))
        return `${name} has no size`
      if (object.type === 'text' && !isInRange(object.font_size!, RANGES.fontSize))
        return `${name}: font`
      if (object.type !== 'image' || object.file_id) return false
      const sample = STARTER_ARTWORK.find(({ src }) => src === object.image?.data_uri)
      return (
        (!sample || object.image?.name !== sampleArtworkName(sample.key as 'home')) && 'picture'
      )
    }),
  ].filter((fault) => fault !== false)
}

test('templates: every layout and ad can be saved with every theme', () => {
  expect([layouts.length, AD_TEMPLATES.length, ARTWORK_THEMES.length]).toEqual([117, 18, 32])
  const themed = ARTWORK_THEMES.flatMap(({ key }) => [
    ...layouts.slice(0, 12).map((layout) => applyArtworkTheme(layout, key, 2)),
    applyAdArtworkTheme(ads[0]!, key),
  ])
  expect([...layouts, ...ads, ...themed].flatMap(findProblems)).toEqual([])
})

test('templates: texts stay inside their page', () => {
  const outside = [...layouts, ...ads].flatMap((document) =>
    getPages(document).flatMap((page) =>
      page.elements
        .filter(({ type }) => type === 'text')
        .filter(
          ({ x, y, width, height }) =>
            x < 0 || y < 0 || x + width > page.width + 1 || y + height > page.height * 1.01,
        )
        .map(({ name }) => `${document.title}, ${page.title}: ${name}`),
    ),
  )
  expect(outside).toEqual([])
})

const KITS = {
  none: null,
  dark: ['#f5f1e8', '#e8a33d', '#14181f'],
  pale: ['#1f2a37', '#c2410c', '#fdfbf6'],
  'a single color': ['#14243d'],
}

test.each(Object.entries(KITS))(
  'all texts of the templates are readable with any brand kit: %s',
  (_, colors) => {
    const unreadable = [...layouts, ...ads].flatMap((layout) => {
      const document = colors ? applyBrandKit(layout, { ...newBrandKit(), colors }) : layout
      return getPages(document).flatMap((page) =>
        page.elements.flatMap((element, index) => {
          if (element.type !== 'text') return []
          const objectBehind = page.elements
            .slice(0, index)
            .findLast(
              (other) => other.opacity === undefined && isPointCoveredBy(other, getCenter(element)),
            )
          if (objectBehind?.type === 'image') return []
          const backgroundColor = objectBehind?.fill ?? page.background
          const contrast = contrastRatio(element.fill, backgroundColor) ?? 0
          return contrast < (colors ? 2 : 2.9)
            ? [`${document.title}, ${page.title}: ${element.name}`]
            : []
        }),
      )
    })
    expect(unreadable).toEqual([])
  },
)

test('templates: every ad uses the accent color of the brand kit that is applied to it', () => {
  const kit = { ...newBrandKit(), colors: ['#1f2a37', '#c2410c', '#fdfbf6'] }
  const without = AD_TEMPLATES.filter((ad) => {
    const document = applyBrandKit(buildAdTemplateDesign(ad.key), kit, { colors: getAdColors(ad) })
    return !getPages(document).some(({ elements }) =>
      elements.some(({ fill }) => fill === '#c2410c'),
    )
  })
  expect(without).toEqual([])
})

test('templates: a theme changes pictures and texts but keeps the user’s photos', () => {
  const post = applyArtworkTheme(starterDesignForKey('social'), 'halloween')
  const getText = (name: string) =>
    post.elements.flatMap((object) =>
      object.type === 'text' && object.name === name ? [object.text] : [],
    )[0]
  expect(post.title).toBe('Halloween · Social campaign')
  expect(getText('Action label')).toBe('[DETAILS / WEBSITE]')
  const ad = buildAdTemplateDesign('opening', 'square', photos.slice(0, 3))
  const themed = applyAdArtworkTheme(ad, 'technology')
  const getPictures = (document: CreativeDocument) =>
    getPages(document).flatMap(({ elements }) => elements.filter(({ type }) => type === 'image'))
  expect(getPictures(themed)).toEqual(getPictures(ad))
  expect(applyArtworkTheme(ad, '')).toBe(ad)
})
