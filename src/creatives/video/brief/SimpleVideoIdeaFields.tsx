/*
 * Collects the description, the reference files and the starting picture of a simple video, and
 * offers to hand them to the assistant. Values are read from the open project with `useBrief`, and
 * the picture fields write back through `studio.changeDraft`, so no copy of the draft is kept
 * here. References attached in the middle of the form supply the files from which the picture
 * select is filled.
 */
import {
  Button,
  HintText,
  Section,
  SelectField,
  Toolbar,
  type SelectOption,
} from '../../../kit/ui/index.ts'
import { applyUserChoice, setMainPicture } from '../editProject.ts'
import type { VideoProduction } from '../project.ts'
import { askVideoAssistant } from '../studio/askAssistant.ts'
import { useBrief, useVideo, useVideoBriefFiles, useVideoStudio } from '../useVideo.ts'
import { CreativeDirectionField, useIsBriefReadOnly } from './fields.tsx'
import { useIsAudioDriven } from './readinessHooks.ts'
import { VideoBriefReferences } from './VideoBriefReferences.tsx'
import { isAvailableImage } from './productionFileFields.tsx'

/** The first step of a simple video: what it shows, and the picture that it starts from. */
export function SimpleVideoIdeaFields() {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  // Text of only spaces counts as no idea, because `trim()` leaves it empty. One reference is
  // enough without any text. The result both enables the setup button and hides the hint that
  // explains why it is disabled.
  const hasIdea = useBrief(
    ({ brief, references }) => Boolean(brief.trim()) || references.length > 0,
  )
  return (
    <>
      <CreativeDirectionField
        label="What should happen?"
        rows={4}
        placeholder="A camera move around my product… or Quorvin looking into the camera and reading my script…"
      />
      <VideoBriefReferences />
      <VideoPictureFields />
      <Toolbar>
        <Button
          icon="sparkles"
          disabled={busy || !hasIdea}
          onClick={() => void askVideoAssistant(studio, 'simple')}
        >
          Set this up with Quorvin
        </Button>
      </Toolbar>
      {!hasIdea && <HintText>Add an idea or reference to enable Quorvin setup.</HintText>}
      <HintText>Or choose the sound and settings yourself below.</HintText>
    </>
  )
}

/**
 * The two selects have separate conditions: the first needs at least one available image, the
 * second a chosen picture id. The role can therefore still be edited when an id is set but no
 * image is listed. Choosing "No picture" passes null to `setMainPicture`, and the role select is
 * hidden once `source_file_id` is null.
 */
function VideoPictureFields() {
  const studio = useVideoStudio()
  const readOnly = useIsBriefReadOnly()
  const isAudioDriven = useIsAudioDriven()
  const pictures = useVideoBriefFiles().filter(isAvailableImage)
  const mainPictureId = useBrief((project) => project.source_file_id)
  const pictureRole = useBrief(({ production }) => production.source_role)
  // The updater works on the project that `changeDraft` passes in, not on values captured during
  // rendering.
  const changePictureRole = (source_role: VideoProduction['source_role']) =>
    studio.changeDraft((project) => applyUserChoice(project, { source_role }))
  return (
    <>
      {pictures.length > 0 && (
        <SelectField
          label="Picture to use"
          disabled={readOnly}
          options={[
            { value: null, label: 'No picture · use my description' },
            ...pictures.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          value={mainPictureId}
          onChange={(id) => studio.changeDraft((project) => setMainPicture(project, id))}
        />
      )}
      {mainPictureId !== null && (
        <Section title="How to use this picture" className="qv-section-quiet">
          <SelectField
            label="Picture role"
            disabled={readOnly}
            options={ROLES}
            value={pictureRole}
            onChange={changePictureRole}
            help={
              isAudioDriven
                ? 'This picture guides each generated clip; it is not a guaranteed exact first frame.'
                : 'Keeping a subject across clips requires a compatible generator. Your selected generator will not change automatically.'
            }
          />
        </Section>
      )}
    </>
  )
}

const ROLES: readonly SelectOption<VideoProduction['source_role']>[] = [
  { value: 'first_frame', label: 'Animate this picture' },
  { value: 'subject', label: 'Keep this subject across clips' },
]
