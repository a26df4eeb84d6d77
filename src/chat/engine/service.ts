import { createClient } from '../../lib/http.ts'

/** How the engine speaks to the service. Its failures end in fixed sentences, never in the service's own. */
export const service = createClient({ fallback: (status) => `Server error ${status}` })
