import { warnBeforeUnload } from '../../../kit/context/leavePage.ts'
import { uploadRecording } from '../meetings.ts'
import { browserDevice } from './browserDevice.ts'
import { createRecorder } from './createRecorder.ts'

/** The recorder that the whole page shares. */
export const recorder = createRecorder({ device: browserDevice, upload: uploadRecording })

// Even while no panel is open, there may be a recording that hasn't been uploaded yet.
warnBeforeUnload(recorder.hasRecording)
