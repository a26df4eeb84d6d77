/*
 * Decides which edits of a finished movie are possible for the given shot and opens the matching
 * editor. Nothing is changed here: openShotEdit handles the shot's own values, and
 * openTimelineEdit receives an action for replacing, inserting, removing or moving. The conditions
 * build on each other, with isEditable as the base that each button requires.
 */
import { Button, Section, Toolbar } from '../../../kit/ui/index.ts'
import { getMaxShots } from '../options.ts'
import { getSavedClip } from '../plannedShots.ts'
import { getRenderPlan } from '../renders.ts'
import type { PlanShot, VideoRender } from '../renderRecords.ts'
import { openShotEdit, openTimelineEdit } from '../shots/openEdits.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { useRenderActionState } from './useRenderActionState.ts'

interface ShotActionsProps {
  render: VideoRender
  shot: PlanShot
}

/** The actions for one shot of a finished movie. */
export function ShotActions({ render, shot }: ShotActionsProps) {
  const studio = useVideoStudio()
  const { isIdleAndSaved } = useRenderActionState(render)
  // Missing options count as no support for timeline edits, which disables every button here.
  const { isTimelineEditSupported, maxShots } = useVideo(({ options }) => ({
    isTimelineEditSupported: options?.timeline_edit_version ?? false,
    maxShots: getMaxShots(options),
  }))
  // A version without a plan counts as having no shots, so removing and moving are disabled.
  const count = getRenderPlan(render)?.shots.length ?? 0
  const { index, kind } = shot
  // Also covers the change button, so even a shot's caption can't be edited on a version that
  // hasn't completed.
  const isEditable = isIdleAndSaved && render.status === 'completed' && isTimelineEditSupported
  // Images and titles can be changed without a saved clip; shots of other kinds need one.
  const isPictureOrTitle = kind === 'image' || kind === 'title'
  const canChange = isEditable && (isPictureOrTitle || getSavedClip(render, index) !== undefined)
  // Strictly less, because inserting adds one shot: with a limit of 8, a movie of 7 shots can
  // still grow and one of 8 can't. Positions are given in shot numbers. For shot 3, adding before
  // uses position 3 and adding after uses position 4.
  const canAddShot = isEditable && count < maxShots
  // Needs at least two shots, so the last one can't be removed and a single shot isn't offered a
  // move.
  const canRemoveOrMove = isEditable && count > 1
  return (
    <>
      <Toolbar>
        <Button
          size="small"
          disabled={!canChange}
          onClick={() => openShotEdit(studio, render, shot)}
        >
          Change this shot
        </Button>
        <Button
          size="small"
          disabled={!isEditable}
          onClick={() => openTimelineEdit(studio, render, shot, { action: 'replace' })}
        >
          Replace visual
        </Button>
        <Button
          size="small"
          icon="add"
          disabled={!canAddShot}
          onClick={() =>
            openTimelineEdit(studio, render, shot, { action: 'insert', position: index + 1 })
          }
        >
          Add shot after
        </Button>
      </Toolbar>
      <Section title="Arrange shots">
        <Toolbar>
          <Button
            size="small"
            icon="add"
            disabled={!canAddShot}
            onClick={() =>
              openTimelineEdit(studio, render, shot, { action: 'insert', position: index })
            }
          >
            Add shot before
          </Button>
          <Button
            size="small"
            disabled={!canRemoveOrMove}
            onClick={() => openTimelineEdit(studio, render, shot, { action: 'remove' })}
          >
            Remove shot
          </Button>
          <Button
            size="small"
            disabled={!canRemoveOrMove}
            onClick={() =>
              openTimelineEdit(studio, render, shot, { action: 'move', position: index })
            }
          >
            Move shot
          </Button>
        </Toolbar>
      </Section>
    </>
  )
}
