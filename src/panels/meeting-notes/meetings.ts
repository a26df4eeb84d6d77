import type { Tone } from '../../kit/ui/index.ts'
import { createHttpClient, RequestError } from '../../lib/http.ts'
import {
  anyId,
  flag,
  list,
  optional,
  number,
  object,
  text,
  jsonText,
  type Read,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { formatBytes, formatCountWithNoun } from '../../lib/text.ts'
import { formatDate } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'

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
const readMeetingDetails = object({ meeting: readMeeting, segments: list(readSegment) })

export type MeetingDetails = Read<typeof readMeetingDetails>

export interface MeetingAccess {
  allowed: boolean
  message: string
  /** Maximum size of a recording in bytes, or 0 if it's unknown. */
  maxUploadBytes: number
  retentionDays: number
}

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

const request = createHttpClient({
  base: '/api/meetings',
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `HTTP ${status}`,
})

const readAccess = object({
  allowed: flag,
  message: text,
  max_upload_kb: number,
  audio_retention_days: number,
})

export async function loadMeetingAccessAndLimits(signal: AbortSignal): Promise<MeetingAccess> {
  const answer = await request('/access', { signal, read: readAccess })
  return {
    allowed: answer.allowed,
    message: answer.message || 'Your role does not include this work tool.',
    maxUploadBytes: Math.max(0, answer.max_upload_kb) * 1024,
    retentionDays: answer.audio_retention_days || 7,
  }
}

export async function loadMeetings(search: string, signal: AbortSignal): Promise<Meeting[]> {
  const read = object({ meetings: list(readMeeting) })
  return (await request('', { query: { search: search || undefined }, read, signal })).meetings
}

export const loadMeeting = (id: MeetingId, signal: AbortSignal): Promise<MeetingDetails> =>
  request(path`/${id}`, {
    signal,
    read: readMeetingDetails,
    unreadable: 'This meeting could not be opened.',
  })

const getMeetingRequestBody = ({ title, client, attendees, notes }: MeetingInput) => ({
  title: title.trim(),
  client_name: client.trim() || null,
  attendees,
  notes: notes.trim() || null,
})

const idempotentRequest = createIdempotentClient(request)

export async function createMeeting(values: MeetingInput): Promise<Meeting> {
  const read = object({ meeting: readMeeting })
  return (await idempotentRequest.create('', { json: getMeetingRequestBody(values), read })).meeting
}

export const saveMeeting = (id: MeetingId, values: MeetingInput) =>
  request(path`/${id}`, { method: 'PATCH', json: getMeetingRequestBody(values) })

export const deleteMeeting = (id: MeetingId) => request(path`/${id}`, { method: 'DELETE' })

export const requestTranscription = (id: MeetingId) =>
  request(path`/${id}/transcribe`, { method: 'POST' })

export const requestAnalysis = (id: MeetingId) => request(path`/${id}/analyze`, { method: 'POST' })

export const clearRecording = (id: MeetingId) => request(path`/${id}/audio`, { method: 'DELETE' })

export const renameSpeaker = (id: MeetingId, old_label: string, new_label: string) =>
  request(path`/${id}/speakers`, { method: 'PATCH', json: { old_label, new_label } })

export const getMeetingAudioPath = (id: MeetingId) => path`/api/meetings/${id}/audio`
export const getMeetingExportPath = (id: MeetingId) => path`/api/meetings/${id}/export`

const UNCONFIRMED =
  'The server did not confirm the complete recording. Your recording is retained; check your connection and sign-in before retrying.'
const TOO_LARGE =
  'The server upload-size limit rejected this file. Save the recording to your device and check the server limit.'

/** Uploads a recording. It only counts as stored if the service confirms its exact size. */
export async function uploadRecording(id: MeetingId, audio: Blob, name: string): Promise<void> {
  const form = new FormData()
  form.append('audio', audio, name)
  const { success, size } = await request(path`/${id}/upload`, {
    method: 'POST',
    form,
    read: object({ success: flag, size: number }),
    errorMessageSources: ['error', 'message'],
    fallbackMessage: (status) => (status === 413 ? TOO_LARGE : 'Upload failed'),
  }).catch((failure: unknown) => {
    const isUnreadable = failure instanceof RequestError && failure.kind === 'json'
    throw isUnreadable ? new Error(UNCONFIRMED, { cause: failure }) : failure
  })
  if (!success || size !== audio.size) throw new Error(UNCONFIRMED)
}
