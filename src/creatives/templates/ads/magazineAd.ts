/*
 * Builds the magazine-style ads. For each scene, `buildMagazineAd` chooses the texts, creates an
 * empty page and has `drawMagazineAdScene` fill it in place. Afterwards, each object on the page
 * gets its own animation, which depends on its type and, for texts, on its position among the
 * texts. The finished pages are then joined into one document.
 */
import type {
  CreativeDocument,
  DesignElement,
  DesignPage,
  ItemAnimation,
} from '../../document/records.ts'
import type { Look } from '../pen.ts'
import { getTemplateLook } from '../looks.ts'
import type { AdGroup, MagazineAd } from './adTemplates.ts'
import type { AdPlacement } from './placements.ts'
import { drawMagazineAdScene, type SceneCopy } from './magazineAdLayouts.ts'
import { buildDocumentFromPages, getSceneCount, type AdPhoto } from './scenes.ts'

/** Texts for the scenes between the first and the last one. */
const MIDDLE_SCENES: Record<AdGroup, readonly SceneCopy[]> = {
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

/** Creates an animated ad with four to six scenes, each laid out like a page of a magazine. */
export function buildMagazineAd(
  template: MagazineAd,
  placement: AdPlacement,
  photos: readonly AdPhoto[],
): CreativeDocument {
  const { name, palette, layout, transition, effect } = template
  const { width, height } = placement
  // The `atelier` palette stands for the artistic style, which changes the typeface, the preset of
  // the page and the way texts enter.
  const isArtistic = palette === 'atelier'
  // The palette's look is spread first, so that the template's typeface and motif replace the ones
  // it may contain.
  const look: Look = {
    ...getTemplateLook(palette, 'social'),
    isSerif: isArtistic,
    motif: layout === 'type-play' ? 'rays' : layout === 'craft' ? 'orbit' : 'flower',
  }
  const count = getSceneCount(template, photos)
  const scenes = Array.from({ length: count }, (_, index): DesignPage => {
    const isLast = index === count - 1
    const copy = getSceneCopy(template, index, isLast)
    const part = index === 0 ? 'Introduction' : isLast ? 'Next step' : 'Details'
    // Starts without elements, because the drawing code adds them to this object. The 5 seconds
    // match `scene_seconds` below and the `end` of the item animations, so these three need to
    // change together.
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
    // Has to run before the animations are added, since the delays of the texts depend on the
    // finished list. It can also change the background, as it does for the last scene, and the
    // copy on the next line keeps that change.
    drawMagazineAdScene(page, look, { template, copy, index, isLast, photos })
    return { ...page, elements: addElementAnimations(page.elements, isArtistic) }
  })
  // `photo_effect` is off because the pictures already grow through `PICTURE_ANIMATION`.
  return buildDocumentFromPages(scenes, {
    title: `${name} · ${placement.key}`,
    motion: { scene_seconds: 5, transition, text_effect: effect, photo_effect: 'none' },
    brief:
      'Editable sample campaign. Replace bracketed information with approved facts. Sample images illustrate a layout, not actual customer work. Review the full sequence, dates, offer terms and contact details before publishing.',
    notes:
      'Includes illustrative server-hosted sample photos unless you supply your own. Review platform cropping and export size for your chosen placement.',
  })
}

/**
 * The last scene is tested first, so its closing texts take precedence.
 */
function getSceneCopy(
  { headline, sub, cta, group }: MagazineAd,
  index: number,
  isLast: boolean,
): SceneCopy {
  if (isLast) return ['Let’s take\nthe next step.', cta, '[Contact / booking details]']
  if (index === 0) return [headline, sub, '[Add your short introduction.]']
  // Each group has four texts, so the remainder has to match that length. The first middle scene
  // has index 1 and gets text 0. In an ad with six scenes, the middle ones have indexes 1 to 4 and
  // use each text once.
  return MIDDLE_SCENES[group][(index - 1) % 4]!
}

/**
 * Animates the objects in a scene of an ad: texts appear one after the other, and pictures grow
 * slightly.
 */
function addElementAnimations(
  elements: readonly DesignElement[],
  isArtistic: boolean,
): DesignElement[] {
  // Counting texts apart from other objects keeps their delays even, however many boxes and
  // pictures lie between them.
  const texts = elements.filter(({ type }) => type === 'text')
  return elements.map((element) => {
    if (element.type === 'text')
      return { ...element, animation: createTextAnimation(texts.indexOf(element), isArtistic) }
    // Shapes that are neither text nor image are marked as still.
    return {
      ...element,
      animation: element.type === 'image' ? PICTURE_ANIMATION : { mode: 'still' },
    }
  })
}

/**
 * The first text starts at 0.08 and each further one 0.045 later, so the third starts at 0.17. The
 * limit of 0.36 takes effect from the eighth text on, which keeps scenes with many texts from
 * filling up slowly.
 */
const createTextAnimation = (textIndex: number, isArtistic: boolean): ItemAnimation => ({
  mode: 'custom',
  enter: isArtistic ? 'rise' : 'fade',
  exit: 'none',
  start: Math.min(0.36, 0.08 + 0.045 * textIndex),
  end: 5,
  duration: 0.38,
  easing: 'ease-out',
})

/**
 * Starts at 0.04, before the first text at 0.08. All pictures refer to this same object, so it
 * must not be modified for a single one.
 */
const PICTURE_ANIMATION: ItemAnimation = {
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
