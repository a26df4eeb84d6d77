import { warnBeforeUnload } from '../../../kit/context/leavePage.ts'
import { uploadRecording } from '../requests.ts'
import { browserDevice } from './browserDevice.ts'
import { createMeetingRecorder } from './createMeetingRecorder.ts'

/**
 * The recorder for meetings. There is only one, because a recording continues when components are
 * unmounted.
 */
export const recorder = createMeetingRecorder({ device: browserDevice, upload: uploadRecording })

// Ask before the page closes if a recording hasn't been uploaded yet, even while no panel is open.
warnBeforeUnload(recorder.hasUnfinishedRecording)
