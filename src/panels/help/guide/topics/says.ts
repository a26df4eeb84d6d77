import type { HelpGuideCommand } from '../catalog.ts'

/** Requests in the order of a list; what stands behind a dash is a note about one. */
export const says = (...requests: string[]): HelpGuideCommand[] =>
  requests.map((request) => {
    const [cmd = '', note] = request.split(' — ')
    return note ? { cmd, note } : { cmd }
  })
