import { newCreativeDocument, pageAt, pagesOf } from '../../document/pages.ts'
import { animationSeconds, DEFAULT_MOTION, sceneSeconds } from '../../motion/scenes.ts'
import { useDesign } from '../../panel/useStudio.ts'

/** The design as a row of scenes, with the one that is on view. */
export function useScenes() {
  const { pageIndex, readOnly, ...open } = useDesign((now) => ({
    document: now.document,
    pageIndex: now.page,
    readOnly: now.readOnly,
  }))
  const document = open.document ?? newCreativeDocument()
  const motion = { ...DEFAULT_MOTION, ...document.motion }
  const scenes = pagesOf(document)
  const page = pageAt(document, pageIndex)
  return {
    ...{ document, scenes, motion, page, pageIndex, readOnly },
    /** How long the scene on view is, and how much comes before it. */
    seconds: sceneSeconds(page, motion),
    offset: animationSeconds(scenes.slice(0, pageIndex), motion),
    total: animationSeconds(scenes, motion),
  }
}
