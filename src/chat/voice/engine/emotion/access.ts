import { createHttpClient, RequestError } from '../../../../lib/http.ts'

const TIMEOUT_MS = 5000
const sendRequest = createHttpClient({ fallbackMessage: (status) => String(status) })

/**
 * Returns the URL of the emotion analysis. It contains an API key and must never be logged. Null if
 * the service doesn't offer the analysis or the request fails.
 */
export async function loadEmotionAnalysisUrl(): Promise<string | null> {
  try {
    const { api_key, endpoint } = await sendRequest('/api/hume/access-token', {
      timeoutMs: TIMEOUT_MS,
    })
    return typeof api_key === 'string' && typeof endpoint === 'string'
      ? createEmotionAnalysisUrl(endpoint, api_key)
      : null
  } catch (error) {
    const { kind, status } = error instanceof RequestError ? error : { kind: '', status: 0 }
    if (kind !== 'http') console.debug('[VocalEmotion] Token fetch failed:', kind)
    else if (status !== 403) console.debug('[VocalEmotion] Token endpoint returned', status)
    return null
  }
}

/**
 * Adds the API key to the endpoint's URL. Returns null if there is no key, or if the connection
 * isn't encrypted and leads to another machine.
 */
export function createEmotionAnalysisUrl(endpoint: string, apiKey: string): string | null {
  const url = parseUrl(endpoint)
  const isLocal = url?.protocol === 'ws:' && /^(localhost|127\.0\.0\.1|\[::1\])$/.test(url.hostname)
  if (!apiKey || !url || (url.protocol !== 'wss:' && !isLocal)) return null
  url.searchParams.set('api_key', apiKey)
  return url.href
}

function parseUrl(address: string): URL | null {
  try {
    return new URL(address)
  } catch {
    return null
  }
}
