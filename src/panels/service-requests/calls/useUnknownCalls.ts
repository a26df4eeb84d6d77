import { useLoad } from '../../../kit/data/index.ts'
import type { RequestView } from '../../../kit/panels/index.ts'
import { loadCallsFromUnknownCallers, type UnknownCall } from './calls.ts'

export type UnknownCalls = ReturnType<typeof useUnknownCalls>

/** Loads the calls from unknown callers, of which the one with the id `openId` is open. */
export function useUnknownCalls(view: RequestView, openId: UnknownCall['id'] | null) {
  const load = useLoad(['unknown callers'], loadCallsFromUnknownCallers, {
    enabled: view === 'home' || view === 'unknown_callers',
    // Don't reload the list while a call is open. The response may contain an outdated link to the
    // call's recording, which would replace the one that is playing.
    reloadOnPageReturn: openId === null,
  })
  return {
    load,
    openedCall: load.data?.find(({ id }) => id === openId),
    replaceRecording: (callId: UnknownCall['id'], recording_url: UnknownCall['recording_url']) =>
      load.setData((current) =>
        current.map((call) => (call.id === callId ? { ...call, recording_url } : call)),
      ),
    removeCall: (callId: UnknownCall['id']) =>
      load.setData((current) => current.filter(({ id }) => id !== callId)),
  }
}
