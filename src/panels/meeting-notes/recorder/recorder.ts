import { warnBeforeUnload } from '../../../kit/context/leavePage.ts'
import { uploadRecording } from '../meetings.ts'
import { browserDevice } from './browserDevice.ts'
import { createRecorder } from './createRecorder.ts'

/** The recorder that the whole page shares. */
export const recorder = createRecorder({ device: browserDevice, upload: uploadRecording })

// It can contain recordings while no panel is open.
warnBeforeUnload(recorder.hasRecording)
