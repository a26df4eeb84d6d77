import { Button } from '../../../kit/ui/index.ts'
import { ReferenceFileThumb } from '../../media/ReferenceFileThumb.tsx'
import { getShotClip, getRenderPlan } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import { confirmAndDiscardShotEdits } from '../studio/edits.ts'
import { getSelectedOrFirstRender } from '../studio/loadRendersIntoStudio.ts'
import { useBrief, useVideoBriefFiles, useProject, useVideo, useVideoStudio } from '../useVideo.ts'
import { ShotThumb } from './CompletedShotRow.tsx'

/**
 * Returns the selected movie if it was made from the scenes as they are now, or null if they have
 * changed since.
 */
function useUpToDateVideoRender(): VideoRender | null {
  const revision = useBrief(({ saved, dirty }) => (dirty ? undefined : saved?.revision))
  return useVideo((state) => {
    const render = getSelectedOrFirstRender(state)
    if (render?.status !== 'completed' || render.revision !== revision) return null
    const source = getRenderPlan(render)?.timeline_source
    return !source || source.revision === revision ? render : null
  })
}

function useRenderedShotForScene(sceneIndex: number) {
  const render = useUpToDateVideoRender()
  const shot =
    render && getRenderPlan(render)?.shots.find(({ scene_index }) => scene_index === sceneIndex + 1)
  return render && shot ? { render, shot, clip: getShotClip(render, shot.index) } : null
}

/** A frame of the scene from the movie or, before there is one, its first reference picture. */
export function SceneThumb({ index }: { index: number }) {
  const matchingShot = useRenderedShotForScene(index)
  const chosen = useProject(({ scenes }) => scenes[index]?.reference_file_ids) ?? []
  const picture = useVideoBriefFiles().find(
    ({ id, mime }) => chosen.includes(id) && mime.startsWith('image/'),
  )
  const scene = `Scene ${index + 1}`
  if (matchingShot && (matchingShot.render.file_id || matchingShot.clip))
    return <ShotThumb {...matchingShot} labels={[`${scene} frame`, `${scene} source frame`]} />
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
  const showShotInPlayer = () => {
    if (!confirmAndDiscardShotEdits(studio)) return
    studio.set({
      section: 'Renders',
      selectedRenderId: render.id,
      selectedShotNumber: shot.index,
      clipOnly: true,
      sourceClip: null,
      awaitedClip: null,
    })
  }
  return (
    <Button size="small" icon="play" onClick={showShotInPlayer}>
      View generated shot
    </Button>
  )
}
