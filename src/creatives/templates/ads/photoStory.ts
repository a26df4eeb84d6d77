/*
 * Turns an ad template, a placement and the user's photos into a document of five-second scenes.
 * Each scene starts as an empty page, gets its texts by its position in the sequence, is drawn on
 * in place, and has animations added only once its elements exist. Positions and sizes are
 * fractions of the page, with different numbers for tall, wide and other shapes. Photos in the
 * layouts show sample artwork unless the user has supplied some.
 */
import type {
  CreativeDocument,
  DesignElement,
  DesignPage,
  ItemAnimation,
} from '../../document/records.ts'
import type { StarterArtworkKey } from '../../document/starterArtwork.ts'
import { createPagePen, type Box, type Look } from '../pen.ts'
import { getTemplateLook } from '../looks.ts'
import type { AdGroup, PhotoStory } from './adTemplates.ts'
import type { AdPlacement } from './placements.ts'
import {
  buildDocumentFromPages,
  getPhotoNameAndFileId,
  getSceneCount,
  type AdPhoto,
} from './scenes.ts'

/**
 * The same three slots serve every scene, but the last scene shows `note` as its contact line
 * inside the action box instead of as a small scene note.
 */
type Copy = readonly [headline: string, line: string, note: string]

/**
 * Texts for the scenes between the first and the last, in the order shown. An ad with four scenes
 * has two such scenes and uses only the first two entries of its group; six scenes use all four.
 */
const COPY: Record<AdGroup, readonly Copy[]> = {
  'Photo stories': [
    ['Look closer.', '[A detail people love]', '[Where it comes from]'],
    ['Made slowly.', '[How it’s made]', '[Material or method]'],
    ['Used daily.', '[How people use it]', '[A care tip]'],
    ['Built to last.', '[What makes it last]', '[Sizes, colors, or prices]'],
  ],
  'Service campaigns': [
    ['We come to you.', '[What you check first]', 'Photos help us prepare.'],
    ['You get a plan.', '[What’s in the plan]', '[Price and how long it’s valid]'],
    ['We get it done.', '[Who does the work]', 'One contact for all your questions.'],
    ['We stay in touch.', '[Guarantee or follow-up]', '[How to reach you afterward]'],
  ],
  'Type & offers': [
    ['Here’s the deal.', '[What people get]', '[Terms in one line]'],
    ['Good to know.', '[What’s included]', '[What isn’t]'],
    ['Bring a friend.', '[What they get]', '[How it works]'],
    ['Don’t miss out.', '[Offer end date]', '[What happens after that]'],
  ],
}

/**
 * Only the first and third entries are read. `getSceneCopy` puts the template's `cta` in the
 * middle.
 */
const LAST: Copy = ['Let’s take\nthe next step.', '', '[Contact / booking details]']

/** Creates an animated ad with four to six scenes, each laid out like a page of a magazine. */
export function buildPhotoStory(
  template: PhotoStory,
  placement: AdPlacement,
  photos: readonly AdPhoto[],
): CreativeDocument {
  const { name, palette, layout, transition, effect } = template
  const { width, height } = placement
  // This one palette switches several things together: serif type, the energetic preset, texts
  // that rise instead of fade, and a motif instead of stripes in the closing scene.
  const isArtistic = palette === 'atelier'
  // The palette's look is spread first so that the serif setting and the motif chosen here replace
  // its own.
  const look: Look = {
    ...getTemplateLook(palette, 'social'),
    isSerif: isArtistic,
    motif: layout === 'type-play' ? 'rays' : layout === 'craft' ? 'orbit' : 'flower',
  }
  const count = getSceneCount(template, photos)
  const scenes = Array.from({ length: count }, (_, index): DesignPage => {
    // There are at least three scenes, so the first scene is never also the last.
    const isLast = index === count - 1
    const copy = getSceneCopy(template, index, isLast)
    const part = index === 0 ? 'Introduction' : isLast ? 'Next step' : 'Details'
    const page: DesignPage = {
      title: `Scene ${index + 1} · ${part}`,
      width,
      height,
      background: look.paper,
      elements: [],
      animation: {
        preset: isArtistic ? 'energetic' : 'editorial',
        phase: 'in',
        duration: 0.5,
        stagger: 0,
        seconds: 5,
      },
    }
    // Drawing fills `page.elements` and can change `page.background`, so the page must be copied
    // and its elements animated after this call, not before.
    drawAdScene(page, look, { template, copy, index, isLast, photos })
    return { ...page, elements: addElementAnimations(page.elements, isArtistic) }
  })
  // The first scene's page becomes the document itself, and these details are applied over it. The
  // document is therefore called after the template and placement, not "Scene 1 · Introduction".
  return buildDocumentFromPages(scenes, {
    title: `${name} · ${placement.key}`,
    motion: { scene_seconds: 5, transition, text_effect: effect, photo_effect: 'none' },
    brief:
      'Editable sample campaign. Replace bracketed information with approved facts. Sample images illustrate a layout, not actual customer work. Review the full sequence, dates, offer terms and contact details before publishing.',
    notes:
      'Includes illustrative server-hosted sample photos unless you supply your own. Review platform cropping and export size for your chosen placement.',
  })
}

function getSceneCopy(
  { headline, sub, cta, group }: PhotoStory,
  index: number,
  isLast: boolean,
): Copy {
  if (isLast) return [LAST[0], cta, LAST[2]]
  if (index === 0) return [headline, sub, '[Add your short introduction.]']
  // With six scenes, the indexes 1 to 4 select entries 0 to 3, and index 5 is the last scene,
  // handled above. No text repeats unless the limit on photos is raised; the remainder then starts
  // the list again.
  return COPY[group][(index - 1) % 4]!
}

interface Scene {
  template: PhotoStory
  copy: Copy
  index: number
  isLast: boolean
  photos: readonly AdPhoto[]
}

/**
 * Draws one scene by changing `page`. The closing scene has a design of its own and returns early;
 * the others go through the template's layout, then the extra photo and the note that layouts
 * share.
 */
function drawAdScene(page: DesignPage, look: Look, scene: Scene): void {
  const { template, copy, index, isLast, photos } = scene
  const [headline, line, note] = copy
  const { ink, paper, accent, soft, highlight } = look
  const { width: W, height: H } = page
  const { layout, group } = template
  // A 1920 × 1080 page is wide because 1920 exceeds 1512. A 1080 × 1920 page is tall because 1920
  // exceeds 1620, but 1080 × 1350 is not, so it shares its numbers with the square. The 300 × 250
  // page is neither wide nor tall, only small.
  const isWide = W > 1.4 * H
  const isTall = H > 1.5 * W
  const isSmall = W <= 320
  const large = isWide ? 0.063 : isTall ? 0.086 : 0.078
  const small = isWide ? 0.023 : isSmall ? 0.035 : 0.029
  /** Returns the first number for tall pages, and the second for all others. */
  const pickValueByPageShape = (valueForTall: number, valueOtherwise: number) =>
    isTall ? valueForTall : valueOtherwise
  const pen = createPagePen(page, look)

  // Keep exactly three samples per list, because `drawPhoto` wraps its index at 3.
  const samples: readonly StarterArtworkKey[] =
    group === 'Service campaigns'
      ? ['home', 'interior', 'workspace']
      : ['retail', 'cafe', 'botanical']
  // Draws sample artwork first, then turns that same object into the user's photo by swapping its
  // image for a file ID. Photos repeat when there are fewer than scenes: with two photos, index 3
  // shows photo 1. With none, the remainder is NaN, the lookup gives undefined, and the sample
  // stays.
  const drawPhoto = (box: Box, photoIndexOffset = 0, details = {}) => {
    const object = pen.photo(samples[(index + photoIndexOffset) % 3]!, box, details)
    const userPhoto = photos[(index + photoIndexOffset) % photos.length]
    if (!userPhoto) return
    delete object.image
    Object.assign(object, getPhotoNameAndFileId(userPhoto))
  }
  const drawHeadline = (box: Box, fill = ink) => pen.heading('Headline', headline, box, large, fill)
  const drawSupportingText = (box: Box, fill = ink) =>
    pen.body('Supporting copy', line, box, small, fill)

  // The closing scene has `ink` as its background, so text placed directly on it must use `paper`.
  pen.label('[YOUR COMPANY]', 0.075, pickValueByPageShape(0.1, 0.06), 0.85, isLast ? paper : ink)
  if (isLast) {
    page.background = ink
    if (look.isSerif) pen.motif(0.8, 0.23, 0.13, highlight)
    else pen.stripes([0.75, 0.22, 0.17, 0.23], highlight)
    drawHeadline([0.075, 0.24, isWide ? 0.62 : 0.64, pickValueByPageShape(0.18, 0.29)], paper)
    // With a photo, the text ends at 0.075 + 0.59 = 0.665, clear of the photo that starts at 0.73.
    // Without one, it takes the full width.
    drawSupportingText(
      [0.075, pickValueByPageShape(0.53, 0.59), photos.length > 0 ? 0.59 : 0.85, 0.12],
      paper,
    )
    // The check keeps sample artwork out of the closing scene, since `drawPhoto` would fall back
    // to it.
    if (photos.length > 0)
      drawPhoto([0.73, pickValueByPageShape(0.49, 0.55), 0.195, pickValueByPageShape(0.13, 0.17)])
    pen.box('Closing action', [0.075, pickValueByPageShape(0.7, 0.77), 0.85, 0.09], highlight)
    pen.body('Contact', note, [0.095, pickValueByPageShape(0.722, 0.79), 0.81, 0.05], small)
    return
  }

  // Wide pages get their own side-by-side arrangement in some layouts and leave the case early. In
  // the others, they use the second number of each pair, like square pages.
  switch (layout) {
    case 'journal':
      if (isWide) {
        drawPhoto([0.56, 0.18, 0.365, 0.57])
        drawHeadline([0.075, 0.22, 0.43, 0.27])
        drawSupportingText([0.075, 0.58, 0.43, 0.14])
        pen.label('A CLOSER LOOK', 0.56, 0.8, 0.365)
        break
      }
      drawHeadline([0.075, pickValueByPageShape(0.18, 0.16), 0.85, pickValueByPageShape(0.15, 0.2)])
      drawPhoto([0.075, pickValueByPageShape(0.37, 0.4), 0.61, pickValueByPageShape(0.31, 0.32)])
      pen.box('Caption strip', [
        0.72,
        pickValueByPageShape(0.37, 0.4),
        0.205,
        pickValueByPageShape(0.31, 0.32),
      ])
      // A single leading zero is enough, because the closing scene never gets here and the highest
      // number is 05.
      pen.heading(
        'Frame number',
        `0${index + 1}`,
        [0.74, pickValueByPageShape(0.42, 0.44), 0.165, 0.1],
        0.09,
        paper,
      )
      pen.body(
        'Caption',
        '[Place]\n[Date]',
        [0.74, pickValueByPageShape(0.58, 0.6), 0.165, 0.08],
        0.026,
        paper,
      )
      drawSupportingText([0.075, pickValueByPageShape(0.75, 0.79), 0.85, 0.1])
      break
    case 'mosaic': {
      // The two small photos and the gap between them add up to the large one: 0.138 + 0.024 +
      // 0.138 = 0.3. Change these heights and the 0.162 offset together. The offsets 1 and 2
      // choose the next photos in the list, which repeat if the user has fewer than three.
      const y = pickValueByPageShape(0.36, 0.41)
      drawHeadline([0.075, pickValueByPageShape(0.18, 0.16), 0.85, pickValueByPageShape(0.14, 0.2)])
      drawPhoto([0.075, y, 0.48, 0.3])
      drawPhoto([0.58, y, 0.345, 0.138], 1)
      drawPhoto([0.58, y + 0.162, 0.345, 0.138], 2)
      drawSupportingText([0.075, pickValueByPageShape(0.73, 0.78), 0.85, 0.1])
      break
    }
    case 'scrapbook':
    case 'craft': {
      // The paper and the photo on it share one rotation, so that their edges stay parallel.
      const turned = { rotation: -3 }
      if (isWide) {
        drawHeadline([0.075, 0.22, 0.44, 0.3])
        drawSupportingText([0.075, 0.65, 0.43, 0.13])
        pen.box('Photo paper', [0.57, 0.2, 0.33, 0.57], soft, turned)
        drawPhoto([0.59, 0.23, 0.29, 0.43], 0, turned)
        pen.motif(0.88, 0.73, 0.07)
        break
      }
      const [y, high] = [pickValueByPageShape(0.39, 0.4), pickValueByPageShape(0.27, 0.29)]
      drawHeadline([0.075, pickValueByPageShape(0.18, 0.16), 0.85, pickValueByPageShape(0.15, 0.2)])
      // The paper reaches 0.015 above the photo, 0.02 beyond it on each side and 0.035 below it,
      // which gives the deeper lower border of an instant print.
      pen.box('Photo paper', [0.1, y, 0.58, high + 0.035], soft, turned)
      drawPhoto([0.12, y + 0.015, 0.54, high - 0.015], 0, turned)
      pen.motif(0.8, y + 0.45 * high, 0.13)
      drawSupportingText([0.075, pickValueByPageShape(0.74, 0.8), 0.85, 0.1])
      break
    }
    case 'directory':
      if (isWide) {
        drawHeadline([0.075, 0.2, 0.46, 0.27])
        drawPhoto([0.62, 0.18, 0.305, 0.45])
        drawSupportingText([0.075, 0.58, 0.47, 0.14])
        break
      }
      drawHeadline([
        0.075,
        pickValueByPageShape(0.18, 0.16),
        0.85,
        pickValueByPageShape(0.15, 0.21),
      ])
      // Photo and field form one row within the margins: 0.075 + 0.37 = 0.445, a gap of 0.035,
      // then 0.48 + 0.445 = 0.925.
      drawPhoto([0.075, pickValueByPageShape(0.38, 0.43), 0.37, pickValueByPageShape(0.25, 0.24)])
      pen.box(
        'Service field',
        [0.48, pickValueByPageShape(0.38, 0.43), 0.445, pickValueByPageShape(0.25, 0.24)],
        soft,
      )
      pen.body(
        'Service list',
        '[Service]\n[Service]\n[Service]',
        [0.505, pickValueByPageShape(0.42, 0.47), 0.395, 0.16],
        small,
      )
      drawSupportingText([0.075, pickValueByPageShape(0.73, 0.79), 0.85, 0.1])
      break
    case 'case-study':
      if (isWide) {
        drawPhoto([0.075, 0.2, 0.4, 0.55])
        drawHeadline([0.53, 0.21, 0.395, 0.3])
        drawSupportingText([0.53, 0.59, 0.395, 0.15])
        break
      }
      drawPhoto([0.075, pickValueByPageShape(0.18, 0.16), 0.85, pickValueByPageShape(0.28, 0.3)])
      // One position suits both shapes, because the photo above ends at 0.46 either way: 0.18 +
      // 0.28 or 0.16 + 0.3.
      pen.label('PROJECT / [NAME]', 0.075, 0.51, 0.85)
      drawHeadline([
        0.075,
        pickValueByPageShape(0.58, 0.59),
        0.85,
        pickValueByPageShape(0.14, 0.18),
      ])
      drawSupportingText([0.075, pickValueByPageShape(0.77, 0.81), 0.85, 0.08])
      break
    case 'offer-cards':
      drawHeadline([0.075, 0.19, 0.85, pickValueByPageShape(0.16, 0.24)])
      for (const [row, text] of ['[THE OFFER]', '[WHAT’S INCLUDED]', '[DATES / TERMS]'].entries()) {
        // On pages that aren't tall, rows start at 0.49, 0.595 and 0.7. The last one ends at 0.78,
        // above the supporting text at 0.84. A fourth row would run into that text.
        const y = pickValueByPageShape(0.43, 0.49) + row * pickValueByPageShape(0.115, 0.105)
        const [ground, letters] = row === 0 ? [ink, paper] : [soft, ink]
        pen.box('Offer row', [0.075, y, 0.85, pickValueByPageShape(0.09, 0.08)], ground)
        pen.body('Offer detail', text, [0.1, y + 0.022, 0.8, 0.045], small, letters)
      }
      drawSupportingText([0.075, pickValueByPageShape(0.81, 0.84), 0.85, 0.065])
      break
    case 'program':
      drawHeadline([
        0.075,
        pickValueByPageShape(0.18, 0.17),
        0.85,
        pickValueByPageShape(0.16, 0.23),
      ])
      for (const [row, text] of ['Welcome', '[Main activity]', 'Questions'].entries()) {
        // The rows are 0.1 apart, with the text taking 0.07 and the rule following at 0.08, so
        // each rule falls between two rows.
        const y = pickValueByPageShape(0.42, 0.46) + 0.1 * row
        pen.body('Program item', `[Time]   ${text}`, [0.075, y, 0.85, 0.07], small)
        pen.rule(0.075, y + 0.08, 0.85, soft)
      }
      drawSupportingText([0.075, pickValueByPageShape(0.8, 0.83), 0.85, 0.07])
      break
    case 'type-play':
      pen.motif(isWide ? 0.85 : 0.8, pickValueByPageShape(0.4, 0.51), isWide ? 0.09 : 0.12)
      // The field comes before the headline and is larger on all sides, so that the headline stays
      // within it despite the slight turn.
      pen.box(
        'Type field',
        [0.065, pickValueByPageShape(0.24, 0.23), 0.69, pickValueByPageShape(0.22, 0.3)],
        highlight,
        {
          rotation: -2,
        },
      )
      drawHeadline([
        0.09,
        pickValueByPageShape(0.265, 0.255),
        0.62,
        pickValueByPageShape(0.18, 0.25),
      ])
      pen.stripes([0.075, pickValueByPageShape(0.62, 0.66), 0.35, 0.025], accent)
      drawSupportingText([0.075, pickValueByPageShape(0.73, 0.77), 0.85, 0.13])
  }
  // The offer, program and type layouts draw no photo themselves, so this small one in the top
  // corner is where the user's photos appear in them. Samples are never used here.
  if (photos.length > 0 && group === 'Type & offers')
    drawPhoto([0.76, pickValueByPageShape(0.12, 0.09), 0.165, pickValueByPageShape(0.06, 0.08)])
  // Pages up to 320 wide, such as the 300 × 250 display ad, leave out the note.
  if (!isSmall)
    pen.body(
      'Scene note',
      note,
      [0.075, pickValueByPageShape(0.85, 0.92), 0.85, pickValueByPageShape(0.045, 0.05)],
      isWide ? 0.018 : 0.024,
    )
}

/**
 * Animates the objects in a scene of an ad: texts appear one after the other, and pictures grow
 * slightly.
 */
function addElementAnimations(
  elements: readonly DesignElement[],
  isArtistic: boolean,
): DesignElement[] {
  // Counts the texts animated so far. It must start at zero for each scene, and `map` must visit
  // the elements in drawing order, because the count decides when each text appears.
  let texts = 0
  return elements.map((element) => ({ ...element, animation: getElementAnimation(element) }))

  function getElementAnimation({ type }: DesignElement): ItemAnimation {
    // Texts start at 0.08, 0.125, 0.17 and so on. The seventh starts at 0.35, and all later ones
    // at the cap of 0.36, so crowded scenes don't keep the reader waiting. The end matches the
    // scene length of 5 seconds and must change with it.
    if (type === 'text')
      return {
        mode: 'custom',
        enter: isArtistic ? 'rise' : 'fade',
        exit: 'none',
        start: Math.min(0.36, 0.08 + 0.045 * texts++),
        end: 5,
        duration: 0.38,
        easing: 'ease-out',
      }
    // Elements that are neither text nor image, such as boxes, are there from the start, so texts
    // never appear before the field behind them.
    if (type !== 'image') return { mode: 'still' }
    return {
      mode: 'custom',
      enter: 'fade',
      exit: 'none',
      start: 0.04,
      end: 5,
      duration: 0.45,
      easing: 'ease-in-out',
      from: { scale: 1 },
      to: { scale: 1.025 },
    }
  }
}
