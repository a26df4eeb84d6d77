import type { Tone } from '../../kit/ui/index.ts'
import { anyId, list, optional, number, object, text, jsonText, type Read } from '../../lib/read.ts'
import { formatBytes, formatCountWithNoun } from '../../lib/text.ts'
import { formatDate } from '../../lib/time.ts'

export type MeetingId = number | string

const readItem = object({ assignee: text, task: text, deadline: text })

export const readMeeting = object({
  id: anyId,
  title: text,
  client_name: text,
  attendees: jsonText(list(text)),
  notes: text,
  meeting_date: text,
  status: text,
  /** The current step of a transcription. */
  progress_step: text,
  duration_seconds: number,
  /** Path of the stored recording. Empty if the meeting has none. */
  audio_path: text,
  audio_original_name: text,
  audio_size_bytes: number,
  summary: text,
  action_items: jsonText(list(readItem)),
  follow_up_email: text,
  error_message: text,
})

export type Meeting = Read<typeof readMeeting>

/** A line of the transcript. */
const readSegment = object({
  id: anyId,
  speaker_label: text,
  /** When the line was spoken, in seconds from the start of the recording. */
  timestamp_start: optional(number),
  text,
})

export type Segment = Read<typeof readSegment>

/** A meeting with its transcript. */
export const readMeetingDetails = object({ meeting: readMeeting, segments: list(readSegment) })

export type MeetingDetails = Read<typeof readMeetingDetails>

/** The details of a meeting that the user enters. */
export interface MeetingInput {
  title: string
  client: string
  attendees: string[]
  notes: string
}

export const NEW_MEETING: MeetingInput = { title: '', client: '', attendees: [], notes: '' }

export const toMeetingFormValues = ({
  title,
  client_name,
  attendees,
  notes,
}: Meeting): MeetingInput => ({
  title,
  client: client_name,
  attendees,
  notes,
})

const DRAFT = { label: 'Draft', tone: 'neutral' } as const

const STATUSES: Partial<Record<string, { label: string; tone: Tone }>> = {
  draft: DRAFT,
  recording: { label: 'Recording', tone: 'error' },
  uploading: { label: 'Uploading', tone: 'warning' },
  transcribing: { label: 'Transcribing', tone: 'info' },
  transcribed: { label: 'Transcribed', tone: 'info' },
  analyzing: { label: 'Analyzing', tone: 'accent' },
  complete: { label: 'Complete', tone: 'success' },
  failed: { label: 'Failed', tone: 'error' },
  archived: { label: 'Archived', tone: 'neutral' },
}

export const getMeetingStatusBadge = ({ status }: Meeting) => STATUSES[status] ?? DRAFT

/** Returns whether the service is transcribing or analyzing the meeting. */
export const isMeetingProcessing = (meeting: Meeting | undefined): boolean =>
  meeting?.status === 'transcribing' || meeting?.status === 'analyzing'

/** Returns which actions are possible for a stored recording. */
export function getAllowedRecordingActions({ status }: Meeting, hasTranscript: boolean) {
  const isFailed = status === 'failed'
  return {
    clear: !['transcribing', 'analyzing', 'complete'].includes(status),
    transcribe: status === 'uploading' || (isFailed && !hasTranscript),
    analyze: hasTranscript && (isFailed || status === 'transcribed'),
  }
}

const STEPS: Partial<Record<string, { label: string; percent: number }>> = {
  queued: { label: 'Queued...', percent: 5 },
  uploading: { label: 'Uploading audio securely...', percent: 20 },
  transcribing: { label: 'Transcribing text...', percent: 45 },
  processing: { label: 'Processing transcript...', percent: 75 },
  diarizing: { label: 'Identifying speakers...', percent: 85 },
  finalizing: { label: 'Finalizing...', percent: 95 },
}

export const getTranscriptionProgress = ({ progress_step }: Meeting) =>
  STEPS[progress_step || 'queued'] ?? { label: 'Processing...', percent: 10 }

/** Formats the duration of a meeting, for example as "45 min" or "1h 2m". */
export function formatMeetingDuration(seconds: number): string {
  if (!seconds) return ''
  const minutes = Math.round(seconds / 60)
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`
}

/** Formats the date of a meeting. The date is the same in every time zone. */
export const formatMeetingDate = (value: string): string => formatDate(value, { ifNoZone: 'local' })

export const formatFileSizeIfKnown = (bytes: number): string =>
  bytes ? formatBytes(bytes, 'short') : ''

/**
 * Summarizes a meeting in one line, for example as "Mar 5, 2025 · Milton Bakery · 45 min · 2
 * attendees".
 */
export const formatMeetingDetails = (meeting: Meeting): string =>
  [
    formatMeetingDate(meeting.meeting_date),
    meeting.client_name,
    formatMeetingDuration(meeting.duration_seconds),
    meeting.attendees.length > 0 && formatCountWithNoun(meeting.attendees.length, 'attendee'),
  ]
    .filter(Boolean)
    .join(' · ')
