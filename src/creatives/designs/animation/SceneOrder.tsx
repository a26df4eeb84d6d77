/*
 * Turns the scenes of the open design into a list where each entry opens its scene or swaps it
 * with a neighbour. Scene data and durations come from `useAnimationScenes`, while changes and
 * navigation go to `design`. Scenes are known by their position here, so the displayed page has to
 * follow when a scene moves.
 */
import { ArrowLeft, ArrowRight } from 'lucide-react'
import { IconButton, PlainList } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { sceneSeconds } from '../../motion/scenes.ts'
import { useStudio } from '../../panel/useStudio.ts'
import { PageMiniArt } from '../pages/PageMiniArt.tsx'
import { swapScenes } from './changes.ts'
import { useAnimationScenes } from './useAnimationScenes.ts'

/** Lists the scenes of an animated design in their order, with buttons to move them. */
export function SceneOrder({ onOpen }: { onOpen: () => void }) {
  const { design } = useStudio()
  const { document, scenes, motion, pageIndex, animationDuration, readOnly } = useAnimationScenes()
  // Links between the pages of a prototype refer to page numbers, so its pages can't be moved.
  const isDisabled = readOnly || Boolean(document.prototype)
  // Swaps two scenes and then shows the new position, so that the moved scene stays selected.
  // Moving scene 3 earlier calls this with 2 and 1, and page index 1 is shown afterwards. The
  // outward buttons at both ends of the list are disabled, which keeps `to` within the list.
  const moveAndShowScene = (from: number, to: number) => {
    design.change(swapScenes(document, from, to))
    design.showPage(to)
  }
  return (
    <CreativeTaskStep
      title="Scene order"
      hint={`${formatCountWithNoun(scenes.length, 'scene')} · ${animationDuration.toFixed(1)} seconds`}
    >
      <PlainList className="qv-animation-scenes">
        {scenes.map((scene, index) => (
          <li key={index}>
            <button
              type="button"
              aria-current={index === pageIndex ? 'page' : undefined}
              onClick={() => {
                design.showPage(index)
                onOpen()
              }}
            >
              <PageMiniArt page={scene} />
              <span>
                Scene {index + 1} · {sceneSeconds(scene, motion)}s
              </span>
            </button>
            <IconButton
              icon={<ArrowLeft />}
              label={`Move scene ${index + 1} earlier`}
              disabled={isDisabled || index === 0}
              onClick={() => moveAndShowScene(index, index - 1)}
            />
            <IconButton
              icon={<ArrowRight />}
              label={`Move scene ${index + 1} later`}
              disabled={isDisabled || index === scenes.length - 1}
              onClick={() => moveAndShowScene(index, index + 1)}
            />
          </li>
        ))}
      </PlainList>
    </CreativeTaskStep>
  )
}
