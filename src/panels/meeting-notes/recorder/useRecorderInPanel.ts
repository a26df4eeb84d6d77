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
  meetingLoad: Loaded<MeetingDetails>
  /** Maximum size of a recording in bytes, or 0 if it's unknown. */
  maxUploadBytes: number
  inputTracker: UnsavedInputTracker
}

/**
 * Connects the recorder to the panel: shows new recordings in their meeting, and keeps the user from
 * leaving a meeting before its recording is uploaded. There are three ways to leave:
 * - with the panel's own buttons, which call `checkCanLeave`
 * - by opening another panel, for which `useUnsavedWorkTracker` asks
 * - as soon as a pending save finishes, which `pendingLeave.cancel` prevents
 */
export function useRecorderInPanel(options: RecorderInPanelOptions) {
  const { isOpen, meetingId, meetingLoad, maxUploadBytes, inputTracker } = options
  const isUploading = useStore(recorder, (state) => state.uploading)
  const hasUnfinishedRecording = useStore(recorder, recorder.hasUnfinishedRecording)
  const [leaveError, setLeaveError] = useState<string | null>(null)

  useEffect(() => recorder.setLimit(maxUploadBytes), [maxUploadBytes])
  useShowStoredRecording({ isOpen, meetingId, meetingLoad })
  // Closing the panel ends a running recording.
  useEffect(() => {
    if (!isOpen) return undefined
    return () => recorder.handlePanelClose()
  }, [isOpen])

  // Pass the function, so that the recorder's current state is read when the user leaves.
  useUnsavedWorkTracker(recorder.hasUnfinishedRecording)
  // If the user wanted to leave after a pending save, stay in the meeting.
  useEffect(() => {
    if (hasUnfinishedRecording) inputTracker.pendingLeave.cancel()
  }, [hasUnfinishedRecording, inputTracker])

  return {
    isUploading,
    /** Why the user can't leave the meeting. No longer true once the recording is uploaded. */
    leaveError: hasUnfinishedRecording ? leaveError : null,
    dismissLeaveError: () => setLeaveError(null),
    /**
     * Returns whether the user can leave the meeting. If its recording isn't uploaded yet, returns
     * false and shows a message.
     */
    checkCanLeave() {
      const canLeave = !recorder.hasUnfinishedRecording()
      setLeaveError(canLeave ? null : RECORDING_MESSAGE)
      return canLeave
    },
  }
}

/** Displays a new recording in its meeting as soon as the service has stored it. */
function useShowStoredRecording({
  isOpen,
  meetingId,
  meetingLoad,
}: Pick<RecorderInPanelOptions, 'isOpen' | 'meetingId' | 'meetingLoad'>) {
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
    meetingLoad.setData((details) => ({
      ...details,
      meeting: { ...details.meeting, ...storedFields },
    }))
    void meetingLoad.reload()
  })
  useEffect(() => {
    if (!isOpen) return undefined
    return recorder.onStored((recording) => handleRecordingStored(recording))
  }, [isOpen])
}

const RECORDING_MESSAGE =
  'Stop recording and finish uploading first. If the upload failed, retry or save the recording to your device before leaving.'
