import {
  Button,
  CheckboxField,
  HintText,
  PlainList,
  Section,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { ReferenceFileThumb } from '../../media/ReferenceFileThumb.tsx'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'
import type { FileDetails } from '../../references/fileDetails.ts'
import { useIsBriefReadOnly } from '../brief/fields.tsx'
import { replaceSceneReferences } from '../project.ts'
import { useVideoBriefFiles, useBrief, useVideoStudio } from '../useVideo.ts'
import { useSceneUpdater } from './useSceneUpdater.ts'

/** The maximum number of references per scene. */
const MAX_SCENE_REFERENCES = 3

const PICTURE_NAME = /\.(png|jpe?g|webp)$/i
const VIDEO_NAME = /\.(mp4|mov|webm)$/i

const isVideo = ({ mime, name }: FileDetails) => mime.startsWith('video/') || VIDEO_NAME.test(name)
const isPicture = ({ mime, name }: FileDetails) =>
  mime.startsWith('image/') || PICTURE_NAME.test(name)

/** Lets the user select which of the video brief's files are references for this scene. */
export function SceneReferencePicker({ index }: { index: number }) {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const briefReferences = useBrief((project) => project.references)
  const selectedIds = useBrief(({ scenes }) => scenes[index]?.reference_file_ids) ?? []
  const files = useVideoBriefFiles()
  const updateScene = useSceneUpdater(index)
  const isFull = selectedIds.length >= MAX_SCENE_REFERENCES
  const setReferenceSelected = (fileId: number, isSelected: boolean) =>
    updateScene((scene) => {
      const otherReferenceIds = (scene.reference_file_ids ?? []).filter((each) => each !== fileId)
      return replaceSceneReferences(
        scene,
        isSelected ? [...otherReferenceIds, fileId] : otherReferenceIds,
      )
    })
  const openBriefReferences = () => {
    studio.setState({
      section: 'Brief',
      // Expands the references section and scrolls to it.
      openReferencesClickCount: studio.getState().openReferencesClickCount + 1,
    })
    studio.showNotice(
      `Open References to attach media, then return to Scene ${index + 1} to select it.`,
    )
  }
  return (
    <Section
      className="qv-section-quiet"
      title="References for this scene"
      hint={selectedIds.length > 0 && `${selectedIds.length} selected`}
      mountOnOpen
    >
      <HintText>
        Select up to three images or videos to guide planning. These are visible here; only assets
        approved in the render plan become production inputs.
      </HintText>
      {briefReferences.length === 0 && <HintText>No references attached yet.</HintText>}
      <PlainList className="qv-scene-references">
        {briefReferences.map(({ file_id: id }) => {
          const file = files.find((each) => each.id === id)
          const name = file?.name || `Attached reference ${id}`
          const isSelected = selectedIds.includes(id)
          return (
            <li key={id}>
              <span className="qv-shot-thumb">
                <SceneReferenceThumb file={file} name={name} />
              </span>
              <CheckboxField
                label={name}
                aria-label={`Use ${name} for scene ${index + 1}`}
                disabled={readOnly || (isFull && !isSelected)}
                value={isSelected}
                onChange={(next) => setReferenceSelected(id, next)}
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

function SceneReferenceThumb({ file, name }: { file: FileDetails | undefined; name: string }) {
  if (file && isVideo(file))
    return <VideoPosterFrame fileId={file.id} label={`${name} video frame`} />
  if (file && isPicture(file))
    return <ReferenceFileThumb fileId={file.id} mime="image/*" name={name} />
  return <span className="qv-shot-thumb-empty">File</span>
}
