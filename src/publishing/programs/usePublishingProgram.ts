import { useLoadRecord, type LoadedRecord } from '../../kit/data/index.ts'
import { loadPublishingProgram, type OpenProgram } from './programs.ts'
import type { ProgramKind } from './programKinds.ts'

/**
 * Loads the program that is open in a panel, or nothing if `programId` is null. Pass the result to
 * `ProgramDetail`.
 */
export const usePublishingProgram = (
  { channel, resource }: ProgramKind,
  programId: number | null,
): LoadedRecord<OpenProgram> =>
  useLoadRecord(
    ['program', channel, programId],
    (signal) => loadPublishingProgram(channel, programId ?? 0, signal),
    { enabled: programId !== null, reloadOn: [resource] },
  )
