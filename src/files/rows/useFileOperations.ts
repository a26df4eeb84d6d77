import { useEffect, useEffectEvent, useState } from 'react'
import { emitResourceChanged } from '../../kit/context/index.ts'
import { useActionRunner, usePoll, type Project } from '../../kit/data/index.ts'
import { alertAfterTyping, useToast } from '../../kit/ui/index.ts'
import { isConflictError } from '../../lib/http.ts'
import { fileDisplayTitle } from '../fileLabels.ts'
import type { FileRecord } from '../fileRecord.ts'
import type { FileList } from '../library/useFileList.ts'
import type { MyFilesProps } from '../library/props.ts'
import { setFileArchived, reindexFile, shareFileToProject } from './fileRequests.ts'
import { useFileDetailEdits } from './useFileDetailEdits.ts'

/**
 * How long to wait before reloading a file that is being reindexed. Before that, the service can't
 * report its progress.
 */
const REINDEX_DELAY_MS = 1500
/** How often to check whether the service has processed new documents. */
const POLL_MS = 20_000

export type FileOperations = ReturnType<typeof useFileOperations>

/** Actions for single files, such as renaming, sharing and archiving, in all layouts. */
export function useFileOperations(list: FileList, props: MyFilesProps) {
  const action = useActionRunner()
  const [archivingId, setArchivingId] = useState<number | null>(null)
  const toast = useToast(6000, 'Dismiss archive notice')
  const [previewed, setPreviewed] = useState<FileRecord | null>(null)
  const [deletionIds, setDeletionIds] = useState<readonly number[]>([])
  const reloadWhenReindexing = useDelayedReload(list, REINDEX_DELAY_MS)

  const edits = useFileDetailEdits(({ fileId, field }, text) => {
    list.changeFile(fileId, (file) => ({ ...file, [field]: text }))
    if (field === 'title') props.onFileUpdated?.()
  })

  const isProcessing = list.files?.some(({ document }) => document?.pending) ?? false
  usePoll((signal) => list.refreshInBackground(() => !signal.aborted), {
    everyMs: POLL_MS,
    // Don't reload the list during an edit: a newer file could move the edited one to the next
    // page.
    enabled: props.isOpen && isProcessing && edits.openEdits.length === 0,
  })

  /**
   * Returns whether the file is about to disappear from the list because it is being archived or
   * unarchived.
   */
  const isBeingRemovedFromList = ({ id }: FileRecord) =>
    id === archivingId && list.query.libraryView !== 'all'

  const toggleArchived = (file: FileRecord) => {
    const { id, archived } = file
    return action.run('archive', fileDisplayTitle(file), async () => {
      setArchivingId(id)
      try {
        const isArchived = await setFileArchived(id, !archived)
        toast(isArchived ? ARCHIVED_MESSAGE : 'Returned to active Files.')
        if (list.query.libraryView !== 'all') list.dropFile(id)
        void list.reload()
      } finally {
        setArchivingId(null)
      }
    })
  }

  const reindex = (file: FileRecord) => {
    const { id } = file
    return action.run(`reindex ${id}`, fileDisplayTitle(file), async () => {
      await reindexFile(id)
      list.changeFile(id, (current) =>
        current.document
          ? { ...current, document: { ...current.document, ...REINDEXING } }
          : current,
      )
      reloadWhenReindexing()
    })
  }

  const share = (file: FileRecord, { id, project_name }: Project) =>
    action.run(`share ${file.id} ${id}`, fileDisplayTitle(file), async () => {
      try {
        await shareFileToProject(id, file.id)
      } catch (failure) {
        if (!isConflictError(failure)) throw failure
        return alertAfterTyping(`This file is already shared to "${project_name}".`)
      }
      emitResourceChanged(['projects'], {
        type: 'resource_changed',
        domain: 'projects',
        resource_id: id,
      })
      alertAfterTyping(`File shared to "${project_name}"`)
    })

  return {
    action,
    edits,
    canArchive: list.lastResponse.archiveAvailable,
    toggleArchived,
    archivingId,
    isBeingRemovedFromList,
    reindex,
    share,
    previewed,
    preview: setPreviewed,
    deletionIds,
    reviewDeletion: setDeletionIds,
    closeDeletionReview: () => setDeletionIds([]),
  }
}

/**
 * Returns a function that reloads the list after a delay, unless the list is unmounted before that.
 */
function useDelayedReload(list: FileList, delayMs: number) {
  const [requestedAt, setRequestedAt] = useState(0)
  const reload = useEffectEvent(list.reload)
  useEffect(() => {
    if (!requestedAt) return undefined
    const timer = setTimeout(() => void reload(), delayMs)
    return () => clearTimeout(timer)
  }, [requestedAt, delayMs])
  return () => setRequestedAt(Date.now())
}

const ARCHIVED_MESSAGE =
  'Archived. Still available in Creatives and existing links; storage use is unchanged.'

const REINDEXING = {
  pending: true,
  message: 'Quorvin is rebuilding the searchable document index.',
}
