import { createHttpClient, RequestError } from '../../lib/http.ts'
import { flag, list, number, object, text } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import {
  readMeeting,
  readMeetingDetails,
  type Meeting,
  type MeetingDetails,
  type MeetingId,
  type MeetingInput,
} from './meetings.ts'

const request = createHttpClient({
  base: '/api/meetings',
  errorMessageSources: ['error'],
  fallbackMessage: (status) => `HTTP ${status}`,
})

export interface MeetingAccess {
  allowed: boolean
  message: string
  /** Maximum size of a recording in bytes, or 0 if it's unknown. */
  maxUploadBytes: number
  retentionDays: number
}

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
