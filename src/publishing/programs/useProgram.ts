import { useRecord, type LoadedRecord } from '../../kit/data/index.ts'
import { loadProgram, type OpenProgram } from './programs.ts'
import type { ProgramWords } from './words.ts'

/** The open program of a panel, none for null. The panel takes its name from here; `ProgramDetail` draws it. */
export const useProgram = (
  { channel, news }: ProgramWords,
  programId: number | null,
): LoadedRecord<OpenProgram> =>
  useRecord(
    ['program', channel, programId],
    (signal) => loadProgram(channel, programId ?? 0, signal),
    { when: programId !== null, reloadOn: [news] },
  )
