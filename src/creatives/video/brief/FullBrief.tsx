import { useState } from 'react'
import { Button, HelpTrigger, HintText, Section, Toolbar } from '../../../kit/ui/index.ts'
import { formatCountWithNoun, truncateWithEllipsis } from '../../../lib/text.ts'
import type { VideoProject } from '../project.ts'
import { askVideoAssistant } from '../studio/askAssistant.ts'
import { useBriefState, useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { AdvancedSettings } from './AdvancedSettings.tsx'
import { VideoBriefReferences } from './VideoBriefReferences.tsx'
import {
  BriefSummary,
  CreativeDirectionField,
  AspectRatioField,
  VideoLengthField,
  VideoModelField,
  VideoSeriesField,
  ResolutionField,
  getResolutionName,
  VideoTitleField,
  useMaxVideoSeconds,
} from './fields.tsx'
import { TestVideoControls } from './GenerateButtons.tsx'
import { LookFramePreview } from './LookFramePreview.tsx'
import { VideoSoundSection } from './VideoSoundSection.tsx'

/** The form for a video brief in the "Full production" workflow, with all of its sections. */
export const FullBrief = () => (
  <>
    <VideoSetupSection />
    <CreativeDirectionSection />
    <Section title="Preview the look" hint="One still image, before any footage">
      <LookFramePreview />
    </Section>
    <StoryboardSection />
    <VideoSoundSection />
    <Section title="Short test" hint="Optional · 8 seconds">
      <TestVideoControls />
    </Section>
    <VideoBriefReferences />
    <AdvancedSettings title="Advanced production settings" />
  </>
)

const describeVideoSetup = ({ duration, aspect_ratio, production }: VideoProject) =>
  `${duration}s · ${aspect_ratio} · ${getResolutionName(production)}`

const describeCreativeDirection = ({ brief }: VideoProject) =>
  truncateWithEllipsis(brief, 110) || 'Describe your idea'

function VideoSetupSection() {
  const maxSeconds = useMaxVideoSeconds()
  const maxLength = maxSeconds < 60 ? `${maxSeconds} s` : `${Math.floor(maxSeconds / 60)} min`
  return (
    <Section title="Video setup" hint={<BriefSummary getText={describeVideoSetup} />}>
      <VideoTitleField />
      <div className="qv-video-fields">
        <VideoLengthField
          label={`Length in seconds · maximum ${maxLength}`}
          maxSeconds={maxSeconds}
        />
        <AspectRatioField />
        <ResolutionField help="This only changes the size of the exported video. For higher quality, start a separate render." />
        <VideoModelField help="The video model is separate from your chat model." />
      </div>
      <VideoSeriesField label="Series / collection (optional)" />
    </Section>
  )
}

function CreativeDirectionSection() {
  const isSaved = useBriefState((state) => state.saved !== null)
  // Whether the brief was new when the section was mounted. If this changed when the brief is
  // saved, the section would collapse while the user is typing in it.
  const [wasNew] = useState(!isSaved)
  return (
    <Section
      title="Creative direction"
      hint={<BriefSummary getText={describeCreativeDirection} />}
      initiallyOpen={wasNew}
    >
      <CreativeDirectionField
        label="What should happen?"
        beside={
          <HelpTrigger title="Creative direction" label="Help">
            Creative direction tells Quorvin the goal, people, setting and visual style. You can
            start with one sentence, then add detail whenever you want.
          </HelpTrigger>
        }
        rows={9}
        placeholder="What should happen in your video? A few sentences are enough to begin."
      />
    </Section>
  )
}

function StoryboardSection() {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  const count = formatCountWithNoun(
    useBrief(({ scenes }) => scenes.length),
    'scene',
  )
  return (
    <Section title="Storyboard" hint={count}>
      <Toolbar>
        <HintText as="span">Storyboard · {count}</HintText>
        <HelpTrigger title="Storyboard" label="Help">
          Scenes are optional. Add them when the order matters; Quorvin can also plan the shots from
          your Creative direction.
        </HelpTrigger>
        <Button
          size="small"
          onClick={() => studio.setState({ section: 'Storyboard', storyboard: 'plan' })}
        >
          Open Storyboard
        </Button>
        <Button
          size="small"
          icon="sparkles"
          disabled={busy}
          onClick={() => void askVideoAssistant(studio, 'storyboard')}
        >
          Build with Quorvin
        </Button>
      </Toolbar>
    </Section>
  )
}
