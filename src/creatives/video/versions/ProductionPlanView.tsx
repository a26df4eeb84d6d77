import { HintText, Section } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { formatShotTimeRange } from '../plannedShots.ts'
import type { PlanShot, RenderPlan } from '../renderRecords.ts'
import { findFileName, videoWarningText } from './warningText.ts'
import './production.css'

interface ProductionPlanViewProps {
  plan: RenderPlan | null
  /** The files of the video brief, for plans that don't include their own list. */
  files?: readonly NamedFile[]
  expanded?: boolean
}

interface NamedFile {
  id: number
  name: string
}

/** Shows the plan for a version of the video, shot by shot. */
export function ProductionPlanView({
  plan,
  files: briefFiles = [],
  expanded = false,
}: ProductionPlanViewProps) {
  if (!plan) return null
  const files = plan.reference_files ?? briefFiles
  const { settings } = plan
  return (
    <Section
      title="Production plan"
      hint={`${formatCountWithNoun(plan.shots.length, 'shot')} · ${plan.seconds}s assembled`}
      initiallyOpen={expanded}
    >
      {plan.sample && (
        <p>
          <strong>Opening sample only.</strong> A full-length generation is a separate request. Keep
          this sample if it is all you need.
        </p>
      )}
      <ol className="qv-plan-shots">
        {plan.shots.map((shot) => (
          <PlannedShot key={shot.index} shot={shot} files={files} hasLipSync={settings.lip_sync} />
        ))}
      </ol>
      <p>
        {settings.website && (
          <>
            <strong>Website:</strong> {settings.website} ·{' '}
          </>
        )}
        {settings.logo_file_id && (
          <>
            <strong>Logo:</strong> {findFileName(settings.logo_file_id, files) ?? 'Selected logo'}{' '}
            ·{' '}
          </>
        )}
        <strong>Audio:</strong> {describePlannedAudio(plan)}
      </p>
      {plan.warnings.length > 0 && (
        <ul>
          {plan.warnings.map((warning, index) => (
            <li key={index}>{videoWarningText(warning, files)}</li>
          ))}
        </ul>
      )}
      <HintText>
        These are the instructions for this version. To change them, edit and save the Brief /
        Storyboard, then generate another version.
      </HintText>
    </Section>
  )
}

interface PlannedShotProps {
  shot: PlanShot
  files: readonly NamedFile[]
  hasLipSync: boolean
}

const KINDS = {
  generated: 'Generated shot',
  image: 'Exact image insert',
  reuse: 'Reuse completed shot',
  title: 'Title card',
} as const

function PlannedShot({ shot, files, hasLipSync }: PlannedShotProps) {
  const { kind, caption, voiceover, reference_file_id, source_file_id } = shot
  return (
    <li>
      <strong>
        {formatShotTimeRange(shot)} · {KINDS[kind]}
      </strong>
      <p>{describeShotContent(shot, files)}</p>
      {caption && (
        <p>
          <strong>On screen:</strong> {caption}
        </p>
      )}
      {voiceover && (
        <p>
          <strong>Words:</strong> {voiceover}
        </p>
      )}
      {hasLipSync && kind === 'generated' && (
        <p>
          {shot.speaker_visible
            ? 'Lip sync required for this speaking shot; approved master audio is used.'
            : 'Voiceover or no visible speaker; no lip sync.'}
        </p>
      )}
      {reference_file_id && (
        <p>
          Character image:{' '}
          {findFileName(reference_file_id, files) ?? 'Selected character / product image'}
        </p>
      )}
      {source_file_id && (
        <p>Opening image: {findFileName(source_file_id, files) ?? 'Selected opening image'}</p>
      )}
    </li>
  )
}

function describeShotContent(shot: PlanShot, files: readonly NamedFile[]): string {
  if (shot.kind === 'generated') return shot.prompt
  if (!shot.asset_file_id) return 'Fixed text and selected branding'
  const fallbackName = shot.kind === 'reuse' ? 'Saved shot' : 'Attached image'
  return findFileName(shot.asset_file_id, files) ?? fallbackName
}

function describePlannedAudio({ audio_reference, settings }: RenderPlan): string {
  const narration =
    settings.narration === 'voice'
      ? 'Spoken lines narrated; separate captions only when supplied'
      : 'Silent captions-only mode'
  const generatedMusic = settings.music_prompt && 'newly generated instrumental music'
  const sounds = [
    audio_reference
      ? 'Approved recording supplied during generation; native sound preserved'
      : narration,
    settings.music_file_id ? 'selected music' : generatedMusic,
    settings.native_audio && 'original sound from generated shots',
  ]
  const description = sounds.filter(Boolean).join(' + ')
  return settings.lip_sync ? `${description} · lip sync for marked visible speakers` : description
}
