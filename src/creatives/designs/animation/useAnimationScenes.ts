import { newCreativeDocument, getPage, getPages } from '../../document/pages.ts'
import { animationSeconds, DEFAULT_MOTION, sceneSeconds } from '../../motion/scenes.ts'
import { useOpenDesignState } from '../../panel/useStudio.ts'

/** The open design as an animation: each page is a scene, and one of them is selected. */
export function useAnimationScenes() {
  const design = useOpenDesignState(({ document, page, readOnly }) => ({
    document,
    page,
    readOnly,
  }))
  const { page: pageIndex, readOnly } = design
  const document = design.document ?? newCreativeDocument()
  const motion = { ...DEFAULT_MOTION, ...document.motion }
  const scenes = getPages(document)
  const page = getPage(document, pageIndex)
  return {
    document,
    scenes,
    motion,
    page,
    pageIndex,
    readOnly,
    /** Duration of the selected scene, in seconds. */
    pageDuration: sceneSeconds(page, motion),
    /** Time in the whole animation at which the selected scene starts, in seconds. */
    pageStart: animationSeconds(scenes.slice(0, pageIndex), motion),
    animationDuration: animationSeconds(scenes, motion),
  }
}
