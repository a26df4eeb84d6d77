import { useEffect, useEffectEvent, useState } from 'react'
import type { UnsavedInputTracker } from '../../../kit/context/index.ts'
import { useStore, useUnsavedWorkTracker, type Loaded } from '../../../kit/data/index.ts'
import type { MeetingDetails, MeetingId } from '../meetings.ts'
import type { PendingRecording } from './createMeetingRecorder.ts'
import { recorder } from './recorder.ts'

interface RecorderInPanelOptions {
  isOpen: boolean
  /** Id of the opened meeting, or null if none is open. */
  meetingId: MeetingId | null
  meetingDetails: Loaded<MeetingDetails>
  /** Maximum size of a recording in bytes, or 0 if it's unknown. */
  limit: number
  inputTracker: UnsavedInputTracker
}

/**
 * Connects the recorder to the panel: shows new recordings in their meeting, and keeps the user from
 * leaving a meeting while it's being recorded.
 */
export function useRecorderInPanel(options: RecorderInPanelOptions) {
  const { isOpen, meetingId, meetingDetails, limit, inputTracker } = options
  const isUploading = useStore(recorder, (state) => state.uploading)
  const hasRecording = useStore(recorder, recorder.hasRecording)
  const [leaveError, setLeaveError] = useState<string | null>(null)

  useEffect(() => recorder.setLimit(limit), [limit])
  useShowStoredRecording({ isOpen, meetingId, meetingDetails })
  // Closing the panel ends a running recording.
  useEffect(() => {
    if (!isOpen) return undefined
    return () => recorder.handlePanelClose()
  }, [isOpen])

  // Pass the function, so that the recorder's current state is read when the user leaves.
  useUnsavedWorkTracker(recorder.hasRecording)
  useEffect(() => {
    // A recording has started. If the user has chosen before to leave as soon as a pending save
    // finishes, cancel that, because leaving would interrupt the recording.
    if (hasRecording) inputTracker.pendingLeave.cancel()
  }, [hasRecording, inputTracker])

  return {
    isUploading,
    /** Why the user can't leave the meeting. No longer true once the recording is uploaded. */
    leaveError: hasRecording ? leaveError : null,
    dismissLeaveError: () => setLeaveError(null),
    /**
     * Returns whether the user can leave the meeting. If it's being recorded, returns false and
     * shows a message.
     */
    checkCanLeave() {
      const isRecording = recorder.hasRecording()
      setLeaveError(isRecording ? RECORDING_MESSAGE : null)
      return !isRecording
    },
  }
}

/** Displays a new recording in its meeting as soon as the service has stored it. */
function useShowStoredRecording({
  isOpen,
  meetingId,
  meetingDetails,
}: Pick<RecorderInPanelOptions, 'isOpen' | 'meetingId' | 'meetingDetails'>) {
  const handleRecordingStored = useEffectEvent((recording: PendingRecording) => {
    if (recording.meetingId !== meetingId) return
    const { audio, name } = recording
    const storedFields = {
      status: 'uploading',
      audio_path: name,
      audio_original_name: name,
      audio_size_bytes: audio.size,
    }
    // Show the recording even if reloading the meeting fails.
    meetingDetails.setData((details) => ({
      ...details,
      meeting: { ...details.meeting, ...storedFields },
    }))
    void meetingDetails.reload()
  })
  useEffect(() => {
    if (!isOpen) return undefined
    return recorder.onStored((recording) => handleRecordingStored(recording))
  }, [isOpen])
}

const RECORDING_MESSAGE =
  'Stop recording and finish uploading first. If the upload failed, retry or save the recording to your device before leaving.'
