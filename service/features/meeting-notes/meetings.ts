/*
 * Registers the meeting endpoints and takes a meeting from draft through upload and transcription
 * to finished notes. The table holds the meeting fields, while transcripts, uploaded files and
 * running jobs live in separate maps under the same id. Transcribing needs a recording and
 * analyzing needs a transcript; both run as timed jobs that store sample content when they end.
 * Clients are refused everywhere except at the access endpoint, which tells the app why.
 */
import { createFakeSpeechWav, NO_SPEECH_MESSAGE } from '../../company/speech.ts'
import { createDownloadResponse } from '../../world/download.ts'
import type { Job } from '../../world/job.ts'
import { matchesSearch } from '../../world/search.ts'
import { refuse, type Call, type Table, type World } from '../../world/world.ts'
import session from '../app/session.ts'
import { MEETINGS, NEW_TRANSCRIPT, NOTES } from './sample.ts'

/**
 * The status moves from “draft” to “uploading”, “transcribing”, “transcribed”, “analyzing” and
 * “complete”. It stays “uploading” after the file has arrived, until transcription starts. The
 * sample data also uses “failed” and “archived”.
 */
export interface Meeting {
  id: number
  title: string
  client_name: string | null
  attendees: string[]
  notes: string | null
  meeting_date: string
  status: string
  /**
   * Stored as null in this code. The current step is calculated for each response while a
   * transcription runs.
   */
  progress_step: string | null
  duration_seconds: number
  audio_path: string
  audio_original_name: string
  audio_size_bytes: number
  summary: string
  action_items: { assignee: string; task: string; deadline?: string }[]
  follow_up_email: string
  error_message: string
}

export interface Segment {
  id: number
  speaker_label: string
  /** When this part of the transcript begins, in seconds from the start of the recording. */
  timestamp_start: number | null
  text: string
}

/**
 * Kept in KB because the access endpoint reports it in that unit. The upload multiplies it by 1024
 * to compare bytes, so a file of exactly 104,857,600 bytes is still accepted.
 */
const MAX_UPLOAD_KB = 100 * 1024

/** Endpoints for meetings, with their recordings, transcripts and notes. */
export default function meetings(world: World): Table<Meeting> {
  const currentSession = world.use(session)
  const table = world.table<Meeting>({
    item: 'meeting',
    blank: createDefaultMeetingFields,
    check: { title: (title) => !title?.trim() && 'Give the meeting a title.' },
    // Newest first. Comparing as text works because ISO dates in one format sort chronologically.
    sort: (a, b) => b.meeting_date.localeCompare(a.meeting_date),
  })
  const segments = new Map<number, Segment[]>()
  const recordings = new Map<number, File>()
  const jobs = new Map<number, Job>()
  // Replaces the whole transcript and gives each line a new id. The lines are copied, since
  // NEW_TRANSCRIPT is shared between meetings.
  const storeTranscriptSegments = (id: number, newSegments: Omit<Segment, 'id'>[]) =>
    segments.set(
      id,
      newSegments.map((line) => ({ ...line, id: world.nextId() })),
    )
  // Separates the transcript from the other fields, so that the table doesn’t store it a second
  // time.
  for (const { segments: lines = [], ...meeting } of MEETINGS)
    storeTranscriptSegments(table.add(meeting).id, lines)

  // A function rather than a constant, so that the role is read at each request.
  const canUseMeetingNotes = () => currentSession.role !== 'client'
  /**
   * Returns a meeting as it is sent to the app. If a transcription is running, adds its current
   * step, which is calculated from the elapsed time.
   */
  const toMeetingResponse = (meeting: Meeting) => {
    const job = jobs.get(meeting.id)
    // A finished job stays in the map, so having a job doesn’t prove that one is running. The
    // status decides.
    if (meeting.status !== 'transcribing' || !job) return meeting
    // Splits the progress into six equal parts: 0.5 gives index 3, “processing”. A progress of 1
    // gives index 6, past the end, and so null.
    return { ...meeting, progress_step: STEPS[Math.floor(job.progress * STEPS.length)] ?? null }
  }
  // The routes for a single meeting all go through here. The role is checked before the lookup, so
  // a client gets the same 403 whichever id is requested.
  const getMeeting = ({ params }: Call<'id'>) => {
    if (!canUseMeetingNotes()) throw refuse(403, NOT_ALLOWED)
    return table.get(params.id)
  }
  const getMeetingWithTranscript = (meeting: Meeting) => ({
    meeting: toMeetingResponse(meeting),
    segments: segments.get(meeting.id) ?? [],
  })

  world.on('GET /api/meetings/access', () => ({
    allowed: canUseMeetingNotes(),
    message: canUseMeetingNotes() ? '' : NOT_ALLOWED,
    max_upload_kb: MAX_UPLOAD_KB,
    audio_retention_days: 7,
  }))
  world.on('GET /api/meetings', ({ query }) => {
    if (!canUseMeetingNotes()) throw refuse(403, NOT_ALLOWED)
    return {
      meetings: table
        .all()
        .filter(({ title, client_name, attendees }) =>
          matchesSearch(query, title, client_name, ...attendees),
        )
        .map(toMeetingResponse),
    }
  })
  world.on('POST /api/meetings', ({ json }) => {
    if (!canUseMeetingNotes()) throw refuse(403, NOT_ALLOWED)
    const { title, client_name, attendees, notes } = json<Meeting>()
    // Picks the fields by name, so a request can’t set the status, the recording or the summary.
    const fields = { title, client_name, attendees, notes }
    return { success: true, meeting: table.add(fields as Partial<Meeting>) }
  })
  world.on('GET /api/meetings/:id', (call) => getMeetingWithTranscript(getMeeting(call)))
  world.on('PATCH /api/meetings/:id', (call) => {
    const { title, client_name, attendees, notes } = call.json<Meeting>()
    const fields = { title, client_name, attendees, notes }
    // A field left out of the request keeps its value, while null is passed on and clears it.
    const given = Object.entries(fields).filter(([, value]) => value !== undefined)
    return { success: true, meeting: table.change(getMeeting(call).id, Object.fromEntries(given)) }
  })
  world.on('DELETE /api/meetings/:id', (call) => {
    const { id } = getMeeting(call)
    // Cancels first, because a running job would otherwise try to change a meeting that no longer
    // exists.
    jobs.get(id)?.cancel()
    table.remove(id)
  })

  world.on('POST /api/meetings/:id/upload', (call) => {
    const { id } = getMeeting(call)
    const [file] = call.files('audio')
    if (!file) throw refuse(422, 'Choose a recording.')
    if (file.size > MAX_UPLOAD_KB * 1024) throw refuse(413, {})
    recordings.set(id, file)
    // Estimates the duration at 8,000 bytes per second, so 4,800,000 bytes count as 600 seconds.
    // The file itself stays in `recordings`; the path only marks that there is one.
    table.change(id, {
      status: 'uploading',
      audio_path: `meetings/${id}/${file.name}`,
      audio_original_name: file.name,
      audio_size_bytes: file.size,
      duration_seconds: Math.round(file.size / 8000),
    })
    return { success: true, size: file.size }
  })
  world.on('POST /api/meetings/:id/transcribe', (call) => {
    const { id, audio_path } = getMeeting(call)
    // Checks the path and not `recordings`, because the sample meetings have a path but no stored
    // file.
    if (!audio_path) throw refuse(422, 'Record or upload the meeting first.')
    const noSpeechSegment = {
      speaker_label: 'Quorvin',
      timestamp_start: 0,
      text: NO_SPEECH_MESSAGE,
    }
    // The transcript is sample text, so a meeting with an uploaded file gets a notice as its first
    // line.
    const lines = recordings.has(id) ? [noSpeechSegment, ...NEW_TRANSCRIPT] : NEW_TRANSCRIPT
    startMeetingJob(id, 'transcribing', () => storeTranscriptSegments(id, lines), 'transcribed')
  })
  world.on('POST /api/meetings/:id/analyze', (call) => {
    const { id } = getMeeting(call)
    if (!segments.get(id)?.length) throw refuse(422, 'There’s no transcript to analyze.')
    // NOTES is shared. Without the copy, the notice added below would stay in it and pile up with
    // each analysis.
    const notes = structuredClone(NOTES)
    if (recordings.has(id))
      for (const part of ['summary', 'follow_up_email'] as const)
        notes[part] = `${NO_SPEECH_MESSAGE} ${notes[part]}`
    startMeetingJob(id, 'analyzing', () => table.change(id, notes), 'complete')
  })
  function startMeetingJob(id: number, status: string, work: () => unknown, endStatus: string) {
    const { status: before } = table.get(id)
    if (before === 'transcribing' || before === 'analyzing')
      throw refuse(409, 'This meeting is already being processed.')
    // Set before the job starts, so that a second request runs into the 409 above. It also clears
    // the error of an earlier attempt.
    table.change(id, { status, error_message: '' })
    jobs.set(
      id,
      world.job(12_000, () => {
        // The result is stored before the end status, so a meeting that says “transcribed” or
        // “complete” already has its content.
        work()
        table.change(id, { status: endStatus, progress_step: null })
      }),
    )
  }

  world.on('GET /api/meetings/:id/audio', (call) => {
    const { id, audio_path, audio_original_name: name } = getMeeting(call)
    if (!audio_path) throw refuse(404, 'There’s no recording of this meeting.')
    const transcriptText = (segments.get(id) ?? NEW_TRANSCRIPT).map(({ text }) => text).join(' ')
    const sample = new File([createFakeSpeechWav(transcriptText, 'quorvin')], name, {
      type: 'audio/wav',
    })
    return createDownloadResponse(recordings.get(id) ?? sample)
  })
  world.on('DELETE /api/meetings/:id/audio', (call) => {
    const { id } = getMeeting(call)
    recordings.delete(id)
    segments.delete(id)
    // The order of the spreads matters: the defaults clear everything that came from the
    // recording, then the date and the fields entered by hand are put back over them.
    table.change(id, {
      ...createDefaultMeetingFields(),
      meeting_date: table.get(id).meeting_date,
      ...getFieldsKeptWithoutRecording(table.get(id)),
    })
  })
  world.on('PATCH /api/meetings/:id/speakers', (call) => {
    const { id } = getMeeting(call)
    const { old_label, new_label = '' } = call.json<{ old_label: string; new_label: string }>()
    if (!new_label.trim()) throw refuse(422, 'Give the speaker a name.')
    // Changes all lines with exactly the old label. Using a name that another speaker already has
    // merges the two.
    const relabeledSegments = (segments.get(id) ?? []).map((segment) =>
      segment.speaker_label === old_label ? { ...segment, speaker_label: new_label } : segment,
    )
    segments.set(id, relabeledSegments)
  })
  world.on('GET /api/meetings/:id/export', (call) => {
    const meeting = getMeeting(call)
    const transcriptLines = (segments.get(meeting.id) ?? []).map(
      ({ speaker_label, text }) => `${speaker_label}: ${text}`,
    )
    // Blank lines make each part a paragraph of its own in Markdown.
    const text = [`# ${meeting.title}`, meeting.summary, ...transcriptLines].join('\n\n')
    return createDownloadResponse(
      new File([text], `${meeting.title}.md`, { type: 'text/markdown' }),
    )
  })
  return table
}

const NOT_ALLOWED = 'Only team members can use Meeting Notes. Ask your administrator for access.'

/**
 * In the order in which they’re shown. Each step takes an equal share of the job’s time.
 */
const STEPS = ['queued', 'uploading', 'transcribing', 'processing', 'diarizing', 'finalizing']

/** Returns the fields of a meeting that are kept when its recording is deleted. */
const getFieldsKeptWithoutRecording = ({ title, client_name, attendees, notes }: Meeting) => ({
  title,
  client_name,
  attendees,
  notes,
})

/**
 * A function, so that each meeting gets its own arrays and the current time. There’s no default
 * title, which is why the table checks for one.
 */
const createDefaultMeetingFields = (): Partial<Meeting> => ({
  client_name: null,
  attendees: [],
  notes: null,
  meeting_date: new Date().toISOString(),
  status: 'draft',
  progress_step: null,
  duration_seconds: 0,
  audio_path: '',
  audio_original_name: '',
  audio_size_bytes: 0,
  summary: '',
  action_items: [],
  follow_up_email: '',
  error_message: '',
})
