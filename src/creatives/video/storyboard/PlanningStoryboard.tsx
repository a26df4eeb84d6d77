import { useState } from 'react'
import {
  Button,
  HelpTrigger,
  HintText,
  Toolbar,
  useAnnounceNewPosition,
} from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { useIsBriefReadOnly } from '../brief/fields.tsx'
import { MAX_SCENES } from '../project.ts'
import { askVideoAssistant } from '../studio/askAssistant.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { PlanningSceneCard } from './PlanningSceneCard.tsx'

/**
 * The list of scenes that the user has planned for the video. They can be edited, moved and
 * removed.
 */
export function PlanningStoryboard() {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  const readOnly = useIsBriefReadOnly()
  const announceMove = useAnnounceNewPosition()
  const count = useBrief(({ scenes }) => scenes.length)
  const { keys, changeKeys } = useSceneReactKeys(count)
  /**
   * Moves or removes scenes together with their React keys, so that the cards of the other scenes
   * stay expanded.
   */
  const rearrangeScenes = (reorder: <Item>(items: readonly Item[]) => Item[]) => {
    changeKeys(reorder(keys))
    studio.changeDraft((project) => ({ ...project, scenes: reorder(project.scenes) }))
  }
  const addScene = () =>
    studio.changeDraft((project) => ({
      ...project,
      scenes: [...project.scenes, { visual: '', copy: '' }],
    }))
  return (
    <section className="qv-storyboard" data-panel-section="Video storyboard">
      <Toolbar>
        <h3>Storyboard · {formatCountWithNoun(count, 'scene')}</h3>
        <HelpTrigger title="Storyboard">
          The Storyboard controls the order and desired actions. Quorvin turns scenes into short
          render shots; one scene may require more than one shot. Save changes before generating
          again.
        </HelpTrigger>
        <Button
          size="small"
          tone="quiet"
          data-qv-way-back=""
          onClick={() => studio.setState({ section: 'Brief' })}
        >
          Back to Brief
        </Button>
        <Button
          size="small"
          icon="sparkles"
          disabled={busy}
          onClick={() => void askVideoAssistant(studio, 'storyboard')}
        >
          Build or rewrite with Quorvin
        </Button>
      </Toolbar>
      {count === 0 && (
        <HintText>
          Scenes are optional. Add one for a specific moment, or let Quorvin plan from your brief.
        </HintText>
      )}
      {keys.map((key, index) => (
        <PlanningSceneCard
          key={key}
          index={index}
          onMoveUp={() => {
            rearrangeScenes((items) => moveItemUp(items, index))
            announceMove(index - 1, count)
          }}
          onRemove={() => rearrangeScenes((items) => items.filter((_, at) => at !== index))}
        />
      ))}
      <Toolbar>
        <Button icon="add" disabled={readOnly || count >= MAX_SCENES} onClick={addScene}>
          Add scene
        </Button>
      </Toolbar>
      <HintText>
        Save the Brief and Storyboard together. Adding or removing a planning scene changes the
        brief revision. Use the timeline editor to add, replace, move or remove shots in a finished
        movie while retaining its other footage.
      </HintText>
    </section>
  )
}

/** Moves an item before the previous one. */
function moveItemUp<Item>(items: readonly Item[], index: number): Item[] {
  // This is an empty list if the item was removed in the meantime, for example by the assistant.
  const movedItem = items.slice(index, index + 1)
  return items.toSpliced(index, 1).toSpliced(index - 1, 0, ...movedItem)
}

/** Creates React keys for the planned scenes, because scenes don't have IDs. */
function useSceneReactKeys(count: number) {
  const [{ keys, nextKey }, setKeyState] = useState({ keys: [] as readonly number[], nextKey: 0 })
  // Setting state during the render makes React render again with the new keys right away.
  if (keys.length !== count) {
    const missingCount = Math.max(0, count - keys.length)
    const addedKeys = Array.from({ length: missingCount }, (_, index) => nextKey + index)
    setKeyState({
      keys: [...keys.slice(0, count), ...addedKeys],
      nextKey: nextKey + missingCount,
    })
  }
  return {
    keys,
    changeKeys: (newKeys: readonly number[]) => setKeyState({ keys: newKeys, nextKey }),
  }
}
