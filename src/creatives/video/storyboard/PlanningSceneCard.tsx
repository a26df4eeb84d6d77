/*
 * Edits one planned scene of the brief draft. The card holds no copy of the texts: it reads them
 * from the brief by index and sends each change back through the scene updater, while moving and
 * removing are left to the parent. The parent's stable keys keep a card mounted when its scene
 * moves, so `index` can change during its lifetime.
 */
import { useState } from 'react'
import { Button, Section, TextAreaField, TextField, Toolbar } from '../../../kit/ui/index.ts'
import { useIsBriefReadOnly } from '../brief/fields.tsx'
import { askVideoAssistant } from '../studio/askAssistant.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { useSceneUpdater } from './useSceneUpdater.ts'
import { SceneReferencePicker } from './SceneReferencePicker.tsx'
import { SceneThumb, ShowSceneShotButton } from './sceneShots.tsx'

interface PlanningSceneCardProps {
  /** Index of the planned scene in the brief, starting at 0. */
  index: number
  /**
   * Not called for the first scene, whose button is disabled, so there is always a previous scene
   * to swap with.
   */
  onMoveUp: (index: number) => void
  onRemove: (index: number) => void
}

/** The fields of one planned scene. Shows a frame of the movie if the movie contains the scene. */
export function PlanningSceneCard({ index, onMoveUp, onRemove }: PlanningSceneCardProps) {
  const studio = useVideoStudio()
  // Titles and labels count from 1, but the assistant's field names use the index: the card with
  // index 2 is titled "Scene 3" and has the field `video_scene_2`.
  const number = index + 1
  // Blocks only the assistant button. Editing, moving and removing depend on `readOnly` instead.
  const busy = useVideo((state) => state.busy)
  const readOnly = useIsBriefReadOnly()
  // Spreading a missing scene gives an empty object, so the defaults apply instead of an error if
  // the index is briefly past the end of the list.
  const { visual = '', copy = '' } = useBrief(({ scenes }) => ({ ...scenes[index] }))
  // This is state, so that the section doesn't collapse when the user types the first letter.
  const [wasInitiallyEmpty] = useState(visual === '')
  // Takes a function from the current scene to the new one. Both fields spread the scene first, so
  // that editing one text keeps the other.
  const change = useSceneUpdater(index)
  return (
    <Section
      title={`Scene ${number}`}
      hint={visual.slice(0, 115) || 'Describe this scene'}
      icon={<SceneThumb index={index} />}
      initiallyOpen={wasInitiallyEmpty}
    >
      <TextAreaField
        label="Scene direction"
        aria-label={`Beat ${number} visual`}
        assistantFieldName={`video_scene_${index}`}
        rows={8}
        maxLength={1000}
        disabled={readOnly}
        value={visual}
        onChange={(value) => change((scene) => ({ ...scene, visual: value }))}
      />
      <TextField
        label="On-screen copy"
        aria-label={`Beat ${number} copy`}
        assistantFieldName={`video_copy_${index}`}
        maxLength={1000}
        disabled={readOnly}
        value={copy}
        onChange={(value) => change((scene) => ({ ...scene, copy: value }))}
      />
      <SceneReferencePicker index={index} />
      <Toolbar>
        <Button size="small" disabled={readOnly || index === 0} onClick={() => onMoveUp(index)}>
          Move up
        </Button>
        <ShowSceneShotButton index={index} />
        <Button
          size="small"
          icon="sparkles"
          disabled={busy}
          onClick={() => void askVideoAssistant(studio, 'storyboard')}
        >
          Ask Quorvin to improve the storyboard
        </Button>
        <Button size="small" tone="quiet" disabled={readOnly} onClick={() => onRemove(index)}>
          Remove scene
        </Button>
      </Toolbar>
    </Section>
  )
}
