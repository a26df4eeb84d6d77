import { useStudio } from '../../panel/useStudio.ts'
import { appendAdviceToLostResponseError } from '../actions.ts'
import { export3dModel, type ExportFormat } from '../requests.ts'
import { usePrintSession, usePrintEditor, usePrintState } from '../usePrintEditor.ts'

const RETRY_HINT = 'Retrying the same export keeps its request identity.'

/** Exports the saved prototype as a file, and returns the latest export if it is up to date. */
export function useModelExport() {
  const { busy, toast } = useStudio()
  const { run, editor, session, requestIds } = usePrintEditor()
  const { saved, dirty } = usePrintState((state) => ({ saved: state.saved, dirty: state.dirty }))
  const latestExport = usePrintSession(({ exported }) => exported)
  const isUpToDate = !dirty && latestExport?.revision === saved?.revision

  const exportModelFile = (format: ExportFormat) =>
    void run(async () => {
      const { saved: latestSaved } = editor.store.getState()
      if (!latestSaved) return
      const isCurrent = editor.createSameItemCheck()
      const { id, revision } = latestSaved
      const body = { workspace_id: id, expected_revision: revision, format }
      const exportPromise = appendAdviceToLostResponseError(
        requestIds.send(
          `prototype export ${format}`,
          body,
          (client_request_id) => export3dModel({ ...body, client_request_id }),
          ({ file }) => ({ file }),
        ),
        RETRY_HINT,
      )
      toast('Creating your file. This may take a few minutes.', 'info', exportPromise)
      const newExport = await exportPromise
      // Ignore the file if the user has opened another prototype in the meantime.
      if (!isCurrent()) return
      session.setState({ exported: { ...newExport, revision } })
      toast(newExport.message)
    })

  return {
    exportModelFile,
    canExport: !busy && saved !== null && !dirty,
    currentExport: isUpToDate ? latestExport : null,
  }
}
