import { useState } from 'react'
import {
  Button,
  CheckboxField,
  HintText,
  PlainList,
  Section,
  TextAreaField,
  TextField,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { ReferenceFileThumb } from '../../media/ReferenceFileThumb.tsx'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'
import type { FileDetails } from '../../references/fileDetails.ts'
import { useIsBriefReadOnly } from '../brief/fields.tsx'
import { replaceSceneReferences, type VideoScene } from '../project.ts'
import { getShotClip, getRenderPlan } from '../renders.ts'
import type { VideoRender } from '../renderRecords.ts'
import { askVideoAssistant } from '../studio/askAssistant.ts'
import { confirmAndDiscardShotEdits } from '../studio/edits.ts'
import { getSelectedOrFirstRender } from '../studio/loadRendersIntoStudio.ts'
import { useBrief, useVideoBriefFiles, useProject, useVideo, useVideoStudio } from '../useVideo.ts'
import { ShotThumb } from './CompletedShotRow.tsx'

interface PlanningSceneCardProps {
  /** Index of the planned scene in the brief, starting at 0. */
  index: number
  onMoveUp: (index: number) => void
  onRemove: (index: number) => void
}

/** The maximum number of references per scene. */
const MAX_SCENE_REFERENCES = 3

/** The fields of one planned scene. Shows a frame of the movie if the movie contains the scene. */
export function PlanningSceneCard({ index, onMoveUp, onRemove }: PlanningSceneCardProps) {
  const studio = useVideoStudio()
  const number = index + 1
  const busy = useVideo((state) => state.busy)
  const readOnly = useIsBriefReadOnly()
  const { visual = '', copy = '' } = useProject(({ scenes }) => ({ ...scenes[index] }))
  // Whether the scene was empty when this card was mounted. If this changed with the text, the
  // section would collapse when the user types the first letter.
  const [isNew] = useState(visual === '')
  const change = useSceneUpdater(index)
  return (
    <Section
      title={`Scene ${number}`}
      hint={visual.slice(0, 115) || 'Describe this scene'}
      icon={<SceneThumb index={index} />}
      initiallyOpen={isNew}
    >
      <TextAreaField
        label="Scene direction"
        aria-label={`Beat ${number} visual`}
        field={`video_scene_${index}`}
        rows={8}
        maxLength={1000}
        disabled={readOnly}
        value={visual}
        onChange={(value) => change((scene) => ({ ...scene, visual: value }))}
      />
      <TextField
        label="On-screen copy"
        aria-label={`Beat ${number} copy`}
        field={`video_copy_${index}`}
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

function useSceneUpdater(index: number) {
  const studio = useVideoStudio()
  return (update: (scene: VideoScene) => VideoScene) =>
    studio.changeDraft((project) => ({
      ...project,
      scenes: project.scenes.map((scene, at) => (at === index ? update(scene) : scene)),
    }))
}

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

const PICTURE_NAME = /\.(png|jpe?g|webp)$/i
const VIDEO_NAME = /\.(mp4|mov|webm)$/i

const isVideo = ({ mime, name }: FileDetails) => mime.startsWith('video/') || VIDEO_NAME.test(name)
const isPicture = ({ mime, name }: FileDetails) =>
  mime.startsWith('image/') || PICTURE_NAME.test(name)

function SceneThumb({ index }: { index: number }) {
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

function ShowSceneShotButton({ index }: { index: number }) {
  const studio = useVideoStudio()
  const matchingShot = useRenderedShotForScene(index)
  if (!matchingShot?.clip) return null
  const { render, shot } = matchingShot
  const showShotInPlayer = () => {
    if (!confirmAndDiscardShotEdits(studio)) return
    studio.set({
      section: 'Renders',
      selected: render.id,
      shot: shot.index,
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

/** Lets the user select which of the video brief's files are references for this scene. */
function SceneReferencePicker({ index }: { index: number }) {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const references = useProject((project) => project.references)
  const chosen = useProject(({ scenes }) => scenes[index]?.reference_file_ids) ?? []
  const files = useVideoBriefFiles()
  const change = useSceneUpdater(index)
  const isFull = chosen.length >= MAX_SCENE_REFERENCES
  const setSceneReferenceChosen = (fileId: number, isChosen: boolean) =>
    change((scene) => {
      const otherReferenceIds = (scene.reference_file_ids ?? []).filter((each) => each !== fileId)
      return replaceSceneReferences(
        scene,
        isChosen ? [...otherReferenceIds, fileId] : otherReferenceIds,
      )
    })
  const openBriefReferences = () => {
    studio.set({
      section: 'Brief',
      referenceOpenRequests: studio.getState().referenceOpenRequests + 1,
    })
    studio.showNotice(
      `Open References to attach media, then return to Scene ${index + 1} to select it.`,
    )
  }
  return (
    <Section
      className="qv-section-quiet"
      title="References for this scene"
      hint={chosen.length > 0 && `${chosen.length} selected`}
      mountOnOpen
    >
      <HintText>
        Select up to three images or videos to guide planning. These are visible here; only assets
        approved in the render plan become production inputs.
      </HintText>
      {references.length === 0 && <HintText>No references attached yet.</HintText>}
      <PlainList className="qv-scene-references">
        {references.map(({ file_id: id }) => {
          const file = files.find((each) => each.id === id)
          const name = file?.name || `Attached reference ${id}`
          const isChosen = chosen.includes(id)
          return (
            <li key={id}>
              <span className="qv-shot-thumb">
                <ReferenceFileThumbnail file={file} name={name} />
              </span>
              <CheckboxField
                label={name}
                aria-label={`Use ${name} for scene ${index + 1}`}
                disabled={readOnly || (isFull && !isChosen)}
                value={isChosen}
                onChange={(next) => setSceneReferenceChosen(id, next)}
              />
            </li>
          )
        })}
      </PlainList>
      <Toolbar>
        <Button size="small" icon="add" onClick={openBriefReferences}>
          Add image or sample to Brief
        </Button>
      </Toolbar>
    </Section>
  )
}

function ReferenceFileThumbnail({ file, name }: { file: FileDetails | undefined; name: string }) {
  if (file && isVideo(file))
    return <VideoPosterFrame fileId={file.id} label={`${name} video frame`} />
  if (file && isPicture(file))
    return <ReferenceFileThumb fileId={file.id} mime="image/*" name={name} />
  return <span className="qv-shot-thumb-empty">File</span>
}
