/*
 * Turns an ad template, a placement and optional photos into a design with one page per scene.
 * `buildAdTemplateDesign` looks up the template and the placement, and lets either the magazine
 * builder or `buildPlainAd` create the pages. The helpers for plain ads keep positions as
 * fractions and multiply them by the size of the placement, so one template serves all shapes.
 * Both paths end in `fitStarterText`, which gets the finished document.
 */
import { defaultEffect } from '../../document/effects.ts'
import { newElementId } from '../../document/pages.ts'
import type {
  CreativeDocument,
  DesignElement,
  DesignPage,
  ImageElement,
  TextElement,
} from '../../document/records.ts'
import type { StarterArtworkKey } from '../../document/starterArtwork.ts'
import { createSamplePicture } from '../pen.ts'
import { getTemplateLook } from '../looks.ts'
import { fitStarterText } from '../starterLayouts.ts'
import {
  AD_TEMPLATES,
  isMagazineAd,
  PLAIN_ADS,
  type AdTemplate,
  type PlainAd,
} from './adTemplates.ts'
import { AD_PLACEMENTS, type AdPlacement } from './placements.ts'
import { buildMagazineAd } from './magazineAd.ts'
import {
  buildDocumentFromPages,
  getPhotoNameAndFileId,
  getSceneCount,
  type AdPhoto,
} from './scenes.ts'

/**
 * Creates an animated ad from a template. The scenes use the photos in their order. Without photos,
 * they show sample pictures.
 */
export function buildAdTemplateDesign(
  key: string,
  placementKey: string = 'square',
  photos: readonly AdPhoto[] = [],
): CreativeDocument {
  // An unknown key gives the first plain ad instead of an error, and an unknown placement gives
  // the first placement.
  const template = AD_TEMPLATES.find((each) => each.key === key) ?? PLAIN_ADS[0]!
  const placement = AD_PLACEMENTS.find((each) => each.key === placementKey) ?? AD_PLACEMENTS[0]
  const design = isMagazineAd(template)
    ? buildMagazineAd(template, placement, photos)
    : buildPlainAd(template, placement, photos)
  // Has to come last, because it works on the texts and boxes that the builders have created.
  return fitStarterText(design)
}

/**
 * Returns the colors of an ad template in the order that brand kits use: the primary color, the
 * accent and, for magazine ads, the background.
 */
export function getAdColors(template: AdTemplate): readonly string[] {
  // For example, `opening` gives `#14243d` and `#e4b38e`, without a background as a third color.
  if (!isMagazineAd(template)) return [template.color, template.accent]
  // Uses the same arguments as `buildMagazineAd`, so these are the colors that the ad is drawn
  // with. If they differed, a brand kit would be given colors that don't occur in the design.
  const { ink, highlight, paper } = getTemplateLook(template.palette, 'social')
  return [ink, highlight, paper]
}

/**
 * The pictures take turns when there are more scenes than pictures: the fourth scene has index 3,
 * and 3 % 3 is 0, so it shows `home` again.
 */
const SAMPLE_PICTURES: readonly StarterArtworkKey[] = ['home', 'interior', 'workspace']

const ANIMATION_PRESETS = {
  textOnly: 'energetic',
  frame: 'subtle',
  full: 'editorial',
  split: 'editorial',
} as const

/**
 * Builds each scene separately from its index. The position in the sequence decides the title, the
 * headline and whether the supporting text is `sub` or `cta`.
 */
function buildPlainAd(
  template: PlainAd,
  placement: AdPlacement,
  photos: readonly AdPhoto[],
): CreativeDocument {
  const { name, layout, transition, effect, color } = template
  const { width, height } = placement
  const count = getSceneCount(template, photos)
  // With a count of 4, the titles end in "Hook", "Story", "Story" and "Call to action".
  const scenes = Array.from({ length: count }, (_, index): DesignPage => ({
    title: `Scene ${index + 1} · ${getSceneName(index, count)}`,
    width,
    height,
    background: color,
    elements: createAdSceneElements(template, placement, { index, count, photos }),
    animation: {
      preset: ANIMATION_PRESETS[layout],
      phase: 'both',
      duration: 0.65,
      stagger: 0.16,
    },
  }))
  // The zoom is switched off for `textOnly`, whose scenes have a circle in place of a photo.
  return buildDocumentFromPages(scenes, {
    title: `${name} · ${placement.key}`,
    motion: {
      scene_seconds: 4,
      transition,
      text_effect: effect,
      photo_effect: layout === 'textOnly' ? 'none' : 'zoom',
    },
    notes: '',
    brief:
      'Included sample artwork is illustrative, not actual customer work or proof of a before-and-after result. Adapt this template to my business. Use only approved facts. Replace bracketed placeholders after asking for essential information; sample concepts can keep clearly labeled placeholders.',
  })
}

/**
 * The first scene is tested before the last one, so a single scene would be called "Hook".
 */
function getSceneName(index: number, count: number): string {
  if (index === 0) return 'Hook'
  return index === count - 1 ? 'Call to action' : 'Story'
}

/**
 * `index` starts at 0, so the last scene is the one where `index` is `count - 1`.
 */
interface Scene {
  index: number
  count: number
  photos: readonly AdPhoto[]
}

/** Distance of the texts from the left edge, as a fraction of the ad's width. */
const MARGIN = 0.075

/**
 * The unit depends on the use: `createObject` expects page units, while `PHOTO_BOXES` holds
 * fractions that have to be multiplied by the width and height first.
 */
interface Box {
  x: number
  y: number
  width: number
  height: number
}

/**
 * Takes a new ID on each call, so that the same object in different scenes can be told apart.
 */
const createObject = (name: string, box: Box) => ({
  id: newElementId(),
  name,
  ...box,
  locked: false,
})

/**
 * `fontSize` is in page units, not a fraction.
 */
interface TextOptions {
  box: Box
  text: string
  fill: string
  fontSize: number
  bold?: boolean
}

/**
 * The font size has a lower limit of 8, which matters for small placements. On a page 320 wide,
 * the brand text would be 0.023 * 320 = 7.36 and is raised to 8.
 */
const createText = (
  name: string,
  { box, text, fill, fontSize, bold = true }: TextOptions,
): TextElement => ({
  ...createObject(name, box),
  type: 'text',
  text,
  fill,
  bold,
  font: 'Arial',
  font_size: Math.max(8, fontSize),
  align: 'left',
  wrap: true,
})

const WHITE = '#ffffff'

/** Creates the objects of a scene. The first one is in the background. */
function createAdSceneElements(
  template: PlainAd,
  placement: AdPlacement,
  scene: Scene,
): DesignElement[] {
  const { layout, accent, sub, cta } = template
  const { width: W, height: H } = placement
  // The last scene shows the call to action where the other scenes show the supporting text.
  const isLast = scene.index === scene.count - 1
  // The order of the array is the stacking order. In the `full` layout, the photo covers the top
  // 59% of the page and the brand text sits inside that area, so the photo has to come first.
  return [
    layout === 'textOnly'
      ? createAccentCircle(accent, placement)
      : createPhoto(layout, placement, scene),
    createBrandText(template, placement),
    createHeadline(template, placement, getSceneHeadline(template, scene)),
    createSupportingCopy(template, placement, isLast ? cta : sub),
    {
      ...createObject('Scene accent', {
        x: MARGIN * W,
        y: 0.945 * H,
        width: 0.15 * W,
        height: 0.008 * H,
      }),
      type: 'rect',
      fill: accent,
    },
  ]
}

/**
 * Both sides are derived from the width, so the shape stays a circle on any placement. It runs
 * from 0.65 to 1.25 of the width and starts above the page, so the edges cut it off. The low
 * opacity keeps texts on top of it readable.
 */
const createAccentCircle = (fill: string, { width: W, height: H }: AdPlacement): DesignElement => ({
  ...createObject('Accent circle', {
    x: 0.65 * W,
    y: -0.12 * H,
    width: 0.6 * W,
    height: 0.6 * W,
  }),
  type: 'ellipse',
  fill,
  opacity: 0.16,
})

/** Positions and sizes of the photo, as fractions of the ad's width and height. */
const PHOTO_BOXES: Record<Exclude<PlainAd['layout'], 'textOnly'>, Box> = {
  full: { x: 0, y: 0, width: 1, height: 0.59 },
  frame: { x: 0.075, y: 0.08, width: 0.85, height: 0.45 },
  split: { x: 0.48, y: 0.13, width: 0.45, height: 0.59 },
}

/**
 * The empty name is a placeholder. `getScenePhoto` is spread after `createObject` and replaces it,
 * so the order of the two matters.
 */
function createPhoto(
  layout: keyof typeof PHOTO_BOXES,
  { width: W, height: H }: AdPlacement,
  scene: Scene,
): ImageElement {
  const { x, y, width, height } = PHOTO_BOXES[layout]
  return {
    ...createObject('', { x: x * W, y: y * H, width: width * W, height: height * H }),
    ...getScenePhoto(scene),
    type: 'image',
    fill: '#716c86',
    image_fit: 'cover',
  }
}

/**
 * The font size and the height of the box both follow the width of the page, so the box keeps room
 * for the text on wide and tall placements alike.
 */
function createBrandText(
  { layout, color }: PlainAd,
  { width: W, height: H }: AdPlacement,
): TextElement {
  const fontSize = 0.023 * W
  const text = createText('Brand', {
    box: { x: MARGIN * W, y: 0.04 * H, width: 0.85 * W, height: 3 * fontSize },
    text: '[YOUR COMPANY]',
    fill: WHITE,
    fontSize,
  })
  if (layout !== 'full') return text
  // In this layout, the text is on top of the photo, which may be light. A shadow keeps the text
  // legible.
  const shadow = { color, blur: 8, offset_x: 0, offset_y: 1, strength: 1 }
  // The default shadow comes first and supplies the settings that aren't given here. The values of
  // `shadow` then override the rest.
  return { ...text, effects: { ...defaultEffect('shadow'), ...shadow } }
}

/**
 * Positions and sizes of the headline and the text below it, as fractions of the ad's width and
 * height.
 */
interface TextArea {
  /**
   * Shared by the headline and the copy. There is no x, because both start at `MARGIN`.
   */
  width: number
  headline: { y: number; height: number }
  copy: { y: number; height: number }
}

/**
 * The photos above end at 0.59 (`full`) and 0.53 (`frame`), so the headline starts below them at
 * 0.63. The copy ends at 0.935, just above the accent bar at 0.945.
 */
const TEXT_BELOW_PHOTO: TextArea = {
  width: 0.85,
  headline: { y: 0.63, height: 0.24 },
  copy: { y: 0.865, height: 0.07 },
}

/**
 * In `split`, the texts end at 0.075 + 0.36 = 0.435 of the width, left of the photo that starts at
 * 0.48. Changing that photo's box means checking this width too.
 */
const TEXT_AREAS: Record<PlainAd['layout'], TextArea> = {
  full: TEXT_BELOW_PHOTO,
  frame: TEXT_BELOW_PHOTO,
  split: {
    width: 0.36,
    headline: { y: 0.22, height: 0.35 },
    copy: { y: 0.67, height: 0.2 },
  },
  textOnly: {
    width: 0.85,
    headline: { y: 0.27, height: 0.24 },
    copy: { y: 0.62, height: 0.07 },
  },
}

function createHeadline(
  { layout, accent }: PlainAd,
  { width: W, height: H }: AdPlacement,
  text: string,
): TextElement {
  const { width, headline } = TEXT_AREAS[layout]
  // The smaller value wins, so that the headline fits both tall and wide pages. At 1080 x 1080 the
  // width decides (91.8); at 1920 x 1080 the height does (93.96 instead of 163.2). The narrow
  // column of `split` takes 78% of that.
  const largeFontSize = Math.min(0.085 * W, 0.087 * H)
  return createText('Headline', {
    box: { x: MARGIN * W, y: headline.y * H, width: width * W, height: headline.height * H },
    text,
    fill: accent,
    fontSize: layout === 'split' ? 0.78 * largeFontSize : largeFontSize,
  })
}

function createSupportingCopy(
  { layout }: PlainAd,
  { width: W, height: H }: AdPlacement,
  text: string,
): TextElement {
  const { width, copy } = TEXT_AREAS[layout]
  return createText('Supporting copy', {
    box: { x: MARGIN * W, y: copy.y * H, width: width * W, height: copy.height * H },
    text,
    fill: WHITE,
    fontSize: 0.026 * W,
    bold: false,
  })
}

/**
 * Returns the photo for a scene of an ad. If there are fewer photos than scenes, they are repeated.
 * Without photos, returns a sample picture.
 */
function getScenePhoto({ index, photos }: Scene): Pick<ImageElement, 'name' | 'file_id' | 'image'> {
  // With two photos, four scenes show photos 0, 1, 0 and 1. Without photos, the remainder is
  // `NaN`, the lookup gives undefined and the sample picture is used.
  const photo = photos[index % photos.length]
  if (photo) return getPhotoNameAndFileId(photo)
  const image = createSamplePicture(SAMPLE_PICTURES[index % SAMPLE_PICTURES.length]!)
  return { name: image.name, image }
}

/**
 * The order of the checks matters. `before-after` replaces the headline of the first scene with
 * "Before." and that of the middle scenes with "After.", but its last scene gets the common
 * closing line.
 */
function getSceneHeadline({ key, headline }: PlainAd, { index, count }: Scene): string {
  const isLast = index === count - 1
  if (key === 'before-after' && !isLast) return index === 0 ? 'Before.' : 'After.'
  if (index === 0) return headline
  if (isLast) return 'Let’s make it happen.'
  // The opening scene has index 0, so the index is already the number of the step: the second
  // scene shows "Step 1".
  return key === 'service' ? `Step ${index}: [Your process]` : '[One reason to choose you]'
}
