/*
 * Shows a one-line recap of the draft, then the look preview, the generate button, the test
 * controls and the optional fields. The recap is derived from the project by a selector; the
 * components below it receive only display props.
 */
import { Section, Toolbar } from '../../../kit/ui/index.ts'
import { useBrief } from '../useVideo.ts'
import { AdvancedSettings } from './AdvancedSettings.tsx'
import { getOrientationName, VideoSeriesField, VideoTitleField } from './fields.tsx'
import { GenerateVideoButton, TestVideoControls } from './GenerateButtons.tsx'
import { LookFramePreview } from './LookFramePreview.tsx'
import { getSelectedSoundLabel } from './simpleVideoSummaries.ts'

/** The last step of a simple video: preview its look, test it, or generate it. */
export function SimpleVideoGenerationStep() {
  // The selector builds the finished text, so a project with a duration of 8 gives a recap that
  // starts with "8 seconds · ".
  const recap = useBrief(
    (project) =>
      `${project.duration} seconds · ${getOrientationName(project.aspect_ratio)} · ${getSelectedSoundLabel(project)}`,
  )
  return (
    <>
      <p>{recap}</p>
      <LookFramePreview isTitled />
      <Toolbar>
        <GenerateVideoButton isNextStep />
      </Toolbar>
      <TestVideoControls />
      <Section title="More options">
        <VideoTitleField />
        <VideoSeriesField label="Series / collection" />
        <AdvancedSettings title="More options (optional)" />
      </Section>
    </>
  )
}
