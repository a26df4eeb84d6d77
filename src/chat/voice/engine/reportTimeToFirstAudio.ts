import { sendRequest } from '../../engine/service.ts'

/** Reports to the service how long the user has waited for the first sound of a spoken answer. */
export function reportTimeToFirstAudio(ms: number): void {
  sendRequest('/api/voice/timing', {
    method: 'POST',
    json: { ttfa_ms: ms },
    keepalive: true,
    read: 'response',
  }).catch(() => {})
}
