import { Button } from '../../../kit/ui/index.ts'
import { ReferenceFileThumb } from '../../media/ReferenceFileThumb.tsx'
import { openShotInPlayer } from '../studio/selectRenderOrShot.ts'
import { useVideoBriefFiles, useBrief, useVideoStudio } from '../useVideo.ts'
import { ShotThumb } from './CompletedShotRow.tsx'
import { useRenderedShotForScene } from './useRenderedShotForScene.ts'

/** A frame of the scene from the movie or, before there is one, its first reference picture. */
export function SceneThumb({ index }: { index: number }) {
  const matchingShot = useRenderedShotForScene(index)
  const referenceIds = useBrief(({ scenes }) => scenes[index]?.reference_file_ids) ?? []
  const picture = useVideoBriefFiles().find(
    ({ id, mime }) => referenceIds.includes(id) && mime.startsWith('image/'),
  )
  const scene = `Scene ${index + 1}`
  // The frame is taken from the movie's file or from the shot's clip. Either can be missing.
  if (matchingShot && (matchingShot.render.file_id || matchingShot.clip))
    return (
      <ShotThumb
        render={matchingShot.render}
        shot={matchingShot.shot}
        clip={matchingShot.clip}
        movieFrameLabel={`${scene} frame`}
        clipFrameLabel={`${scene} source frame`}
      />
    )
  return (
    <span className="qv-shot-thumb">
      {picture ? (
        <ReferenceFileThumb fileId={picture.id} mime={picture.mime} name={`${scene} reference`} />
      ) : (
        <span className="qv-shot-thumb-empty" aria-hidden="true">
          {scene}
        </span>
      )}
    </span>
  )
}

/** Opens the shot of the movie that was made from the scene. */
export function ShowSceneShotButton({ index }: { index: number }) {
  const studio = useVideoStudio()
  const matchingShot = useRenderedShotForScene(index)
  if (!matchingShot?.clip) return null
  const { render, shot } = matchingShot
  return (
    <Button
      size="small"
      icon="play"
      onClick={() => openShotInPlayer(studio, render.id, shot.index)}
    >
      View generated shot
    </Button>
  )
}
