import { LIMITS } from '../../document/limits.ts'
import { mapPages, getPage, getPages, replacePage } from '../../document/pages.ts'
import type { CreativeDocument, DesignPage, PageAnimation } from '../../document/records.ts'
import {
  animationSeconds,
  DEFAULT_MOTION,
  defaultPageAnimation,
  sceneSeconds,
} from '../../motion/scenes.ts'

/** Returns the reasons why a design can't be animated. Empty if it can. */
export function getAnimationBlockReasons(document: CreativeDocument): string[] {
  const scenes = getPages(document)
  const { width, height } = document
  const hasOneSize = scenes.every((scene) => scene.width === width && scene.height === height)
  const seconds = animationSeconds(scenes, document.motion ?? DEFAULT_MOTION)
  const isShort = scenes.length <= LIMITS.scenes && seconds <= LIMITS.seconds
  return [
    ...(hasOneSize ? [] : ['Use equal-sized artboards for animation.']),
    ...(isShort ? [] : ['Use up to six pages and a total of 30 seconds for this animation.']),
  ]
}

/** Returns the animation style of a page, or the default style if it has none. */
export const getPageAnimation = ({ animation }: DesignPage): PageAnimation =>
  animation ?? defaultPageAnimation()

/**
 * Changes the animation style of a page. Throws if the animation becomes too long, or if the custom
 * timing of an object no longer fits.
 */
export function changePageAnimation(
  document: CreativeDocument,
  pageIndex: number,
  part: Partial<PageAnimation>,
): CreativeDocument {
  const page = getPage(document, pageIndex)
  const changed = replacePage(document, pageIndex, {
    ...page,
    animation: { ...getPageAnimation(page), ...part },
  })
  if (isAnimationTooLongAfterChange(document, changed))
    throw new Error('Keep the complete animation within 30 seconds.')
  if (!areAnimationTimesValid(getPage(changed, pageIndex), document.motion))
    throw new Error('Adjust item timing before shortening this scene.')
  return changed
}

/**
 * Returns whether a change makes the animation too long. If it was already too long before, because
 * pages were added, any change that doesn't lengthen it is allowed. The user can then shorten it
 * step by step.
 */
function isAnimationTooLongAfterChange(before: CreativeDocument, after: CreativeDocument): boolean {
  const getAnimationDuration = (document: CreativeDocument) =>
    animationSeconds(getPages(document), document.motion)
  return getAnimationDuration(after) > Math.max(LIMITS.seconds, getAnimationDuration(before))
}

/**
 * Returns whether the custom animation times of all objects on a page are within the duration of
 * its scene.
 */
function areAnimationTimesValid(page: DesignPage, motion: CreativeDocument['motion']): boolean {
  const seconds = sceneSeconds(page, motion)
  return page.elements.every(({ animation }) => {
    if (animation?.mode !== 'custom') return true
    const { start = 0, end = seconds } = animation
    return start < seconds && end <= seconds
  })
}

/**
 * Changes the default duration of scenes. Returns the document unchanged if the animation would
 * become too long, or if the custom timing of an object no longer fits.
 */
export function changeDefaultSceneSeconds(
  document: CreativeDocument,
  seconds: number,
): CreativeDocument {
  const motion = { ...(document.motion ?? DEFAULT_MOTION), scene_seconds: seconds }
  const changed = { ...document, motion }
  const isValid =
    Number.isInteger(seconds) &&
    !isAnimationTooLongAfterChange(document, changed) &&
    getPages(document).every((scene) => areAnimationTimesValid(scene, motion))
  return isValid ? changed : document
}

/**
 * Applies the animation style of the page at `sourcePageIndex` to all pages. Each page keeps its
 * duration.
 */
export function copyAnimationToAllPages(
  document: CreativeDocument,
  sourcePageIndex: number,
): CreativeDocument {
  const { seconds: _own, ...style } = getPageAnimation(getPage(document, sourcePageIndex))
  return mapPages(document, (page) => ({
    ...page,
    animation: { ...style, seconds: sceneSeconds(page, document.motion) },
  }))
}

/** Removes the custom animations of all objects on a page, except for locked ones. */
export const removeAnimationsOfUnlockedObjects = (page: DesignPage): DesignPage => ({
  ...page,
  elements: page.elements.map((object) =>
    object.locked || !object.animation ? object : { ...object, animation: null },
  ),
})

/** Swaps two scenes. The design keeps its title, which is stored on its first page. */
export function swapScenes(document: CreativeDocument, from: number, to: number): CreativeDocument {
  const scenes = getPages(document).map(pickPageFields)
  const [moved, other] = [scenes[from], scenes[to]]
  if (!moved || !other) return document
  scenes[to] = moved
  scenes[from] = other
  const [first, ...pages] = scenes
  const { animation: _animation, editor: _editor, ...rest } = document
  return { ...rest, ...first!, title: document.title, pages }
}

const pickPageFields = (page: DesignPage): DesignPage => {
  const { title, width, height, background, elements, animation, editor } = page
  return {
    title,
    width,
    height,
    background,
    elements,
    ...(animation !== undefined && { animation }),
    ...(editor !== undefined && { editor }),
  }
}
