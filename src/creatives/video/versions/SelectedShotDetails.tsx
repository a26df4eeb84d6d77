/*
 * Shows one planned shot of a version: its time range, a frame, the values it was made with and,
 * if a clip was kept, the source footage. The parent passes in the shot; moving on goes through
 * selectMovieShot, which changes the shared selection instead of anything held here. Changes to
 * the shot itself are left to ShotActions.
 */
import {
  Button,
  DetailList,
  HintText,
  Section,
  ServiceDownload,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { path } from '../../../lib/urls.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'
import { getFontDisplayName, getVoiceDisplayName } from '../looks.ts'
import { getSavedClip, getPreviewTimeOfShot, formatShotTimeRange } from '../plannedShots.ts'
import { getRenderPlan } from '../renders.ts'
import type { PlanShot, VideoRender } from '../renderRecords.ts'
import { selectMovieShot } from '../studio/selectRenderOrShot.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { ShotActions } from './ShotActions.tsx'

interface ShotDetailProps {
  render: VideoRender
  shot: PlanShot
}

/** Shows the shot that is selected in the movie's timeline, with its actions. */
export function SelectedShotDetails({ render, shot }: ShotDetailProps) {
  const studio = useVideoStudio()
  // Next shot is blocked while the studio is busy or a shot edit is open, so the selection can't
  // be moved from here in the middle of an edit.
  const { busy, isEditorOpen } = useVideo((state) => ({
    busy: state.busy,
    isEditorOpen: state.shotEdit !== null,
  }))
  // The clip is a file of its own, separate from the movie. The frame comes from the movie at the
  // shot's preview time, while the player and the download use this clip, so either can be present
  // without the other.
  const clip = getSavedClip(render, shot.index)
  // Compares shot numbers, not positions in the array. With shots numbered 1 to 4, only shot 4
  // disables the button. Since the button asks for index + 1, it relies on consecutive numbering.
  const isLast = getRenderPlan(render)?.shots.at(-1)?.index === shot.index
  // Switches section and storyboard in one update, then tells the user which storyboard is
  // showing, because the studio also has one for planning.
  const showMovieStoryboard = () => {
    studio.setState({ section: 'Storyboard', storyboard: 'video' })
    studio.showNotice(
      'Showing the storyboard for this completed movie. Use Planning storyboard to revise the creative plan.',
    )
  }
  // The actions and the frame need the finished movie's file, so they are left out without
  // file_id. In the values below, an empty prompt or caption is replaced by a text, but the color
  // falls back to white only when it is null or missing.
  return (
    <div className="qv-shot-detail">
      <Toolbar>
        <h4>
          Shot {shot.index} · {formatShotTimeRange(shot)}
        </h4>
        <Button
          size="small"
          disabled={busy || isEditorOpen || isLast}
          onClick={() => selectMovieShot(studio, shot.index + 1)}
        >
          Next shot
        </Button>
        <Button size="small" tone="quiet" onClick={showMovieStoryboard}>
          Storyboard
        </Button>
      </Toolbar>
      {render.file_id && <ShotActions render={render} shot={shot} />}
      <Section title="Shot direction and editable values">
        {render.file_id && (
          <span className="qv-shot-frame qv-shape-container">
            <VideoPosterFrame
              fileId={render.file_id}
              time={getPreviewTimeOfShot(shot)}
              label={`Frame from shot ${shot.index}`}
            />
          </span>
        )}
        <p>{shot.prompt || 'Fixed visual insert or title card.'}</p>
        <DetailList
          details={[
            ['Caption', shot.caption || 'None'],
            ['Font', getFontDisplayName(shot.font_style)],
            ['Color', shot.text_color ?? '#ffffff'],
            ['Voice', getVoiceDisplayName(shot.voice_persona)],
          ]}
        />
        <HintText>
          Choose Change this shot to edit these values, then preview only the changed clip or make a
          full new movie.
        </HintText>
      </Section>
      {clip && (
        <Section title="Inspect the retained source shot" mountOnOpen>
          <StudioMediaPlayer
            fileId={clip.file_id}
            kind="video"
            label={`Source shot ${clip.shot}`}
          />
          <Toolbar>
            <ServiceDownload size="small" href={path`/api/files/${clip.file_id}/download`}>
              Download source shot
            </ServiceDownload>
          </Toolbar>
        </Section>
      )}
    </div>
  )
}
