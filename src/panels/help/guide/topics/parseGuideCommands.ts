import type { HelpGuideCommand } from '../catalog.ts'

/** Creates a list of example requests. Text after " — " becomes a note. */
export const parseGuideCommands = (...requests: string[]): HelpGuideCommand[] =>
  requests.map((request) => {
    const [cmd = '', note] = request.split(' — ')
    return note ? { cmd, note } : { cmd }
  })
