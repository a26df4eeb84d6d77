/*
 * Presents what the service reports about one version: live shot progress on top, then the result
 * with its limits, warnings, review and downloadable clips. The two halves are independent, so a
 * version can show progress, a result, both or nothing. Everything is derived from the props; no
 * state is kept here.
 */
import { HintText, Section, ServiceDownload, Toolbar } from '../../../kit/ui/index.ts'
import { formatDateWithOptions, parseTimeFromService } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import type { RenderClip, RenderProgress, RenderResult } from '../renderRecords.ts'
import './production.css'

interface RenderStatusDetailsProps {
  result: RenderResult | null
  /**
   * Shown only together with active, so progress left over from a version that is no longer being
   * generated stays hidden.
   */
  progress: RenderProgress | null
  /** Whether this version of the video is being generated. */
  active: boolean
}

/**
 * These strings serve twice, as keys into the review and as headings, so they must match the
 * record's field names. Underscores become spaces for display: 'motion_and_timing' reads "motion
 * and timing". Their order here is the order on screen.
 */
const REVIEW_TOPICS = [
  'visual',
  'motion_and_timing',
  'audio',
  'application',
  'limitations',
] as const

/**
 * Shows the progress of a video that is being generated, the service's review of its quality, and
 * its saved clips.
 */
export const RenderStatusDetails = ({ result, progress, active }: RenderStatusDetailsProps) => (
  <>
    {active && progress && (
      <div role="status">
        <strong>
          {progress.stage} {progress.shot} of {progress.shot_count}
        </strong>
        <p>
          {progress.updated_at && `Last update: ${formatTimeFromService(progress.updated_at)}. `}
          Shot progress is not an estimated percentage. You can leave this panel; results appear in
          Files and this conversation. Bell/push and enabled email notifications are sent when the
          job stops.
        </p>
      </div>
    )}
    {result && <RenderResultDetails result={result} />}
  </>
)

function RenderResultDetails({ result }: { result: RenderResult }) {
  // Each part is left out when its value is empty, so no section appears without content. A clip's
  // download prefers synced_file_id and falls back to file_id when there is no synced file.
  // audio_reference belongs to the whole result and only chooses the hint below the clips; the
  // label of each clip uses that clip's own flag.
  const { review_limit, warnings, review, clip_files, audio_reference } = result
  return (
    <>
      {review_limit && <p>{review_limit}</p>}
      {warnings.length > 0 && (
        <Section title="Production limitations">
          <ul>
            {warnings.map((warning, index) => (
              <li key={index}>{warning}</li>
            ))}
          </ul>
        </Section>
      )}
      {review && (
        <Section title="Automated visual & audio review">
          {REVIEW_TOPICS.map((key) => (
            <p key={key}>
              <strong>{key.replaceAll('_', ' ')}:</strong> {review[key]}
            </p>
          ))}
        </Section>
      )}
      {clip_files.length > 0 && (
        <Section title="Source shots · available in My Files">
          <Toolbar>
            {clip_files.map((clip) => (
              <ServiceDownload
                key={clip.shot}
                size="small"
                href={path`/api/files/${clip.synced_file_id ?? clip.file_id}/download`}
              >
                Download shot {clip.shot} ({describeClipLengthAndSource(clip)})
              </ServiceDownload>
            ))}
          </Toolbar>
          <HintText>
            {audio_reference
              ? 'Audio-reference clips retain the sound generated with their animation. Compare the words, voice and timing with your approved recording.'
              : 'Synced clips use the approved audio. Other source clips are untrimmed and can retain generated audio; the assembled video applies your approved cuts and sound settings.'}
          </HintText>
        </Section>
      )}
    </>
  )
}

/**
 * The order of the checks decides the label: a clip flagged as audio-reference is called that even
 * if it also has a synced file. A length that is null or missing is written as "?", while zero is
 * kept.
 */
function describeClipLengthAndSource(clip: RenderClip): string {
  if (clip.audio_reference) return `${clip.seconds ?? '?'}s audio-reference`
  if (clip.synced_file_id) return `${clip.seconds ?? '?'}s synced`
  // Raw clips prefer their native length. With native_seconds 5 and seconds 3 this gives "5s raw
  // source", whereas a synced clip with the same values would say "3s synced".
  return `${clip.native_seconds ?? clip.seconds ?? '?'}s raw source`
}

/**
 * Gives an empty string when the time can't be parsed, so the formatter is only called with a real
 * date.
 */
function formatTimeFromService(time: string): string {
  const date = parseTimeFromService(time)
  return date ? formatDateWithOptions(date, { hour: 'numeric', minute: '2-digit' }) : ''
}
