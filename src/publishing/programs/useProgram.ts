import { useRecord, type LoadedRecord } from '../../kit/data/index.ts'
import { loadProgram, type OpenProgram } from './programs.ts'
import type { ProgramWords } from './words.ts'

/**
 * The program that is open in a panel, or none for null. The panel gets its name from here, and
 * `ProgramDetail` renders it.
 */
export const useProgram = (
  { channel, resource }: ProgramWords,
  programId: number | null,
): LoadedRecord<OpenProgram> =>
  useRecord(
    ['program', channel, programId],
    (signal) => loadProgram(channel, programId ?? 0, signal),
    { enabled: programId !== null, reloadOn: [resource] },
  )
