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
import { AD_TEMPLATES, PLAIN_ADS, type PlainAd } from './adTemplates.ts'
import { AD_PLACEMENTS, type AdPlacement } from './placements.ts'
import { buildPhotoAd } from './photoStory.ts'
import {
  buildDocumentFromPages,
  MAX_PHOTOS,
  getPhotoNameAndFileId,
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
  const template = AD_TEMPLATES.find((each) => each.key === key) ?? PLAIN_ADS[0]!
  const placement = AD_PLACEMENTS.find((each) => each.key === placementKey) ?? AD_PLACEMENTS[0]
  const design =
    'palette' in template
      ? buildPhotoAd(template, placement, photos)
      : buildPlainAd(template, placement, photos)
  return fitStarterText(design)
}

/**
 * Returns the colors of an ad template in the order that brand kits use: the primary color, the
 * accent and, for photo stories, the background.
 */
export function getAdColors(template: (typeof AD_TEMPLATES)[number]): readonly string[] {
  if (!('palette' in template)) return [template.color, template.accent]
  const { ink, highlight, paper } = getTemplateLook(template.palette, 'social')
  return [ink, highlight, paper]
}

const SAMPLE_PICTURES: readonly StarterArtworkKey[] = ['home', 'interior', 'workspace']

const ANIMATION_PRESETS = {
  type: 'energetic',
  frame: 'subtle',
  full: 'editorial',
  split: 'editorial',
} as const

function buildPlainAd(
  template: PlainAd,
  placement: AdPlacement,
  photos: readonly AdPhoto[],
): CreativeDocument {
  const { name, layout, transition, effect, color } = template
  const { width, height } = placement
  const count = Math.max(3, Math.min(MAX_PHOTOS, photos.length))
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
  return buildDocumentFromPages(scenes, {
    title: `${name} · ${placement.key}`,
    motion: {
      scene_seconds: 4,
      transition,
      text_effect: effect,
      photo_effect: layout === 'type' ? 'none' : 'zoom',
    },
    notes: '',
    brief:
      'Included sample artwork is illustrative, not actual customer work or proof of a before-and-after result. Adapt this template to my business. Use only approved facts. Replace bracketed placeholders after asking for essential information; sample concepts can keep clearly labeled placeholders.',
  })
}

function getSceneName(index: number, count: number): string {
  if (index === 0) return 'Hook'
  return index === count - 1 ? 'Call to action' : 'Story'
}

interface Scene {
  index: number
  count: number
  photos: readonly AdPhoto[]
}

const WHITE = '#ffffff'

/**
 * Positions and sizes of the headline and the text below it, as fractions of the ad's width and
 * height.
 */
interface TextArea {
  width: number
  headline: { y: number; height: number }
  copy: { y: number; height: number }
}

const TEXT_BELOW_PHOTO: TextArea = {
  width: 0.85,
  headline: { y: 0.63, height: 0.24 },
  copy: { y: 0.865, height: 0.07 },
}

const TEXT_AREAS: Record<PlainAd['layout'], TextArea> = {
  full: TEXT_BELOW_PHOTO,
  frame: TEXT_BELOW_PHOTO,
  split: {
    width: 0.36,
    headline: { y: 0.22, height: 0.35 },
    copy: { y: 0.67, height: 0.2 },
  },
  type: {
    width: 0.85,
    headline: { y: 0.27, height: 0.24 },
    copy: { y: 0.62, height: 0.07 },
  },
}

function createAdSceneElements(
  template: PlainAd,
  { width: W, height: H }: AdPlacement,
  scene: Scene,
) {
  const { layout, color, accent, sub, cta } = template
  const margin = 0.075 * W
  const textArea = TEXT_AREAS[layout]
  const largeFontSize = Math.min(0.085 * W, 0.087 * H)
  const isLast = scene.index === scene.count - 1
  const createBaseObject = (name: string, x: number, y: number, width: number, height: number) => ({
    id: newElementId(),
    name,
    x,
    y,
    width,
    height,
    locked: false,
  })
  const createTextElement = (
    name: string,
    text: string,
    fill: string,
    size: number,
    { x = margin, y = 0, width = 0.85 * W, height = 3 * size, bold = true },
  ): TextElement => ({
    ...createBaseObject(name, x, y, width, height),
    type: 'text',
    text,
    fill,
    bold,
    font: 'Arial',
    font_size: Math.max(8, size),
    align: 'left',
    wrap: true,
  })
  const photoOrCircle: DesignElement =
    layout === 'type'
      ? {
          ...createBaseObject('Accent circle', 0.65 * W, -0.12 * H, 0.6 * W, 0.6 * W),
          type: 'ellipse',
          fill: accent,
          opacity: 0.16,
        }
      : {
          ...createBaseObject('', ...getPhotoPositionAndSize(layout, W, H)),
          ...getScenePhoto(scene),
          type: 'image',
          fill: '#716c86',
          image_fit: 'cover',
        }
  return [
    photoOrCircle,
    {
      ...createTextElement('Brand', '[YOUR COMPANY]', WHITE, 0.023 * W, { y: 0.04 * H }),
      // In this layout, the text is on top of the photo, which may be light. A shadow keeps the
      // text legible.
      ...(layout === 'full' && {
        effects: {
          ...defaultEffect('shadow'),
          color,
          blur: 8,
          offset_x: 0,
          offset_y: 1,
          strength: 1,
        },
      }),
    },
    createTextElement(
      'Headline',
      getSceneHeadline(template, scene),
      accent,
      layout === 'split' ? 0.78 * largeFontSize : largeFontSize,
      {
        y: textArea.headline.y * H,
        width: textArea.width * W,
        height: textArea.headline.height * H,
      },
    ),
    createTextElement('Supporting copy', isLast ? cta : sub, WHITE, 0.026 * W, {
      y: textArea.copy.y * H,
      width: textArea.width * W,
      height: textArea.copy.height * H,
      bold: false,
    }),
    {
      ...createBaseObject('Scene accent', margin, 0.945 * H, 0.15 * W, 0.008 * H),
      type: 'rect',
      fill: accent,
    },
  ] satisfies DesignElement[]
}

function getPhotoPositionAndSize(
  layout: PlainAd['layout'],
  W: number,
  H: number,
): [number, number, number, number] {
  if (layout === 'full') return [0, 0, W, 0.59 * H]
  if (layout === 'frame') return [0.075 * W, 0.08 * H, 0.85 * W, 0.45 * H]
  return [0.48 * W, 0.13 * H, 0.45 * W, 0.59 * H]
}

/**
 * Returns the photo for a scene of an ad. If there are fewer photos than scenes, they are repeated.
 * Without photos, returns a sample picture.
 */
function getScenePhoto({ index, photos }: Scene): Pick<ImageElement, 'name' | 'file_id' | 'image'> {
  const photo = photos[index % photos.length]
  if (photo) return getPhotoNameAndFileId(photo)
  const image = createSamplePicture(SAMPLE_PICTURES[index % SAMPLE_PICTURES.length]!)
  return { name: image.name, image }
}

function getSceneHeadline({ key, headline }: PlainAd, { index, count }: Scene): string {
  const isLast = index === count - 1
  if (key === 'before-after' && !isLast) return index === 0 ? 'Before.' : 'After.'
  if (index === 0) return headline
  if (isLast) return 'Let’s make it happen.'
  return key === 'service' ? `Step ${index}: [Your process]` : '[One reason to choose you]'
}
