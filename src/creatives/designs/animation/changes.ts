import { LIMITS } from '../../document/limits.ts'
import { mapPages, pageAt, pagesOf, withPage } from '../../document/pages.ts'
import type { CreativeDocument, DesignPage, PageAnimation } from '../../document/records.ts'
import {
  animationSeconds,
  DEFAULT_MOTION,
  defaultPageAnimation,
  sceneSeconds,
} from '../../motion/scenes.ts'

/** Returns the reasons why a design can't be animated. Empty if it can. */
export function reasonsAgainstMotion(document: CreativeDocument): string[] {
  const scenes = pagesOf(document)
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
export const pageStyle = ({ animation }: DesignPage): PageAnimation =>
  animation ?? defaultPageAnimation()

/**
 * Changes the animation style of a page. Throws if the animation becomes too long, or if the custom
 * timing of an object no longer fits.
 */
export function changePageStyle(
  document: CreativeDocument,
  index: number,
  part: Partial<PageAnimation>,
): CreativeDocument {
  const page = pageAt(document, index)
  const changed = withPage(document, index, {
    ...page,
    animation: { ...pageStyle(page), ...part },
  })
  if (getsTooLong(document, changed))
    throw new Error('Keep the complete animation within 30 seconds.')
  if (!holdsItems(pageAt(changed, index), document.motion))
    throw new Error('Adjust item timing before shortening this scene.')
  return changed
}

/**
 * Added pages may have made the animation too long already. Changes that don't make it even longer
 * are allowed, so that users can shorten it step by step.
 */
function getsTooLong(before: CreativeDocument, after: CreativeDocument): boolean {
  const lengthOf = (document: CreativeDocument) =>
    animationSeconds(pagesOf(document), document.motion)
  return lengthOf(after) > Math.max(LIMITS.seconds, lengthOf(before))
}

/** Whether the custom timing of all objects fits into the scene. */
function holdsItems(page: DesignPage, motion: CreativeDocument['motion']): boolean {
  const seconds = sceneSeconds(page, motion)
  return page.elements.every(({ animation }) => {
    if (animation?.mode !== 'custom') return true
    const { start = 0, end = seconds } = animation
    return start < seconds && end <= seconds
  })
}

/** Changes the default duration of scenes. Returns the same document if the value doesn't fit. */
export function changeSceneSeconds(document: CreativeDocument, seconds: number): CreativeDocument {
  const motion = { ...(document.motion ?? DEFAULT_MOTION), scene_seconds: seconds }
  const changed = { ...document, motion }
  const fits =
    Number.isInteger(seconds) &&
    !getsTooLong(document, changed) &&
    pagesOf(document).every((scene) => holdsItems(scene, motion))
  return fits ? changed : document
}

/** Applies the style of this page to all pages. Each page keeps its duration. */
export function copyStyleToAllPages(document: CreativeDocument, index: number): CreativeDocument {
  const { seconds: _own, ...style } = pageStyle(pageAt(document, index))
  return mapPages(document, (page) => ({
    ...page,
    animation: { ...style, seconds: sceneSeconds(page, document.motion) },
  }))
}

/** Removes the custom animations of all objects on a page, except for protected ones. */
export const resetItems = (page: DesignPage): DesignPage => ({
  ...page,
  elements: page.elements.map((object) =>
    object.locked || !object.animation ? object : { ...object, animation: null },
  ),
})

/** Swaps two scenes. The design keeps its title, which is stored on its first page. */
export function moveScene(document: CreativeDocument, from: number, to: number): CreativeDocument {
  const scenes = pagesOf(document).map(contentOf)
  const [moved, other] = [scenes[from], scenes[to]]
  if (!moved || !other) return document
  scenes[to] = moved
  scenes[from] = other
  const [first, ...pages] = scenes
  const { animation: _animation, editor: _editor, ...rest } = document
  return { ...rest, ...first!, title: document.title, pages }
}

const contentOf = (page: DesignPage): DesignPage => {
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
