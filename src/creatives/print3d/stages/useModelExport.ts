import { useStudio } from '../../panel/useStudio.ts'
import type { RequestIds } from '../../requestIds.ts'
import { appendAdviceToLostResponseError } from '../actions.ts'
import { export3dModel, type ExportedModel, type ExportFormat } from '../requests.ts'
import { usePrototypeSession, usePrototypeActions, usePrototypeSaveState } from '../usePrototype.ts'

const RETRY_HINT = 'Retrying the same export keeps its request identity.'

/** Exports the saved prototype as a file, and returns the latest export if it is up to date. */
export function useModelExport() {
  const { busy, toast } = useStudio()
  const { runExclusive, itemEditor, session, requestIds } = usePrototypeActions()
  const { saved, dirty } = usePrototypeSaveState((state) => ({
    saved: state.saved,
    dirty: state.dirty,
  }))
  const latestExport = usePrototypeSession((state) => state.latestExport)
  const isUpToDate = !dirty && latestExport?.revision === saved?.revision

  const exportModelFile = (format: ExportFormat) =>
    void runExclusive(async () => {
      const { saved: latestSaved } = itemEditor.store.getState()
      if (!latestSaved) return
      const isSamePrototype = itemEditor.createSameItemCheck()
      const { id, revision } = latestSaved
      const exportPromise = appendAdviceToLostResponseError(
        sendExportRequest(requestIds, { workspace_id: id, expected_revision: revision, format }),
        RETRY_HINT,
      )
      // This message stays until the export has ended.
      toast('Creating your file. This may take a few minutes.', 'info', exportPromise)
      const newExport = await exportPromise
      // Ignore the file if the user has opened another prototype in the meantime.
      if (!isSamePrototype()) return
      session.setState({ latestExport: { ...newExport, revision } })
      toast(newExport.message)
    })

  return {
    exportModelFile,
    canExport: !busy && saved !== null && !dirty,
    currentExport: isUpToDate ? latestExport : null,
  }
}

interface ExportRequestBody {
  workspace_id: number
  expected_revision: number
  format: ExportFormat
}

/**
 * Exports the prototype. Repeating the same export returns the existing file, unless the user has
 * deleted it since.
 */
function sendExportRequest(requestIds: RequestIds, body: ExportRequestBody) {
  // `send` uses this to check whether the file still exists before it repeats the request.
  const getCreatedFile = ({ file }: ExportedModel) => ({ file })
  return requestIds.send(
    `prototype export ${body.format}`,
    body,
    (client_request_id) => export3dModel({ ...body, client_request_id }),
    getCreatedFile,
  )
}
