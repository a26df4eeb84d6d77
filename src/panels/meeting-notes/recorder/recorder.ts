import { warnBeforeUnload } from '../../../kit/context/leavePage.ts'
import { uploadRecording } from '../meetings.ts'
import { browserDevice } from './browserDevice.ts'
import { createRecorder } from './createRecorder.ts'

/** The one that the whole page has. */
export const recorder = createRecorder({ device: browserDevice, upload: uploadRecording })

// It holds recordings while no panel is open, too.
warnBeforeUnload(recorder.hasRecording)
