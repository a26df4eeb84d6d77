/*
 * Offers the files of one saved revision for download, next to a button that leads to all
 * versions. The revision's record is loaded first, and its file list then decides between download
 * buttons and a note that the files are gone. A failed load shows a notice with a retry button,
 * while the button for the versions stays usable.
 */
import { useLoad } from '../../../kit/data/index.ts'
import { Button, HintText, Notice, Toolbar } from '../../../kit/ui/index.ts'
import { loadPrototypeVersion } from '../requests.ts'
import { ModelFileDownloads, getVersionModelFiles } from './ModelFileDownloads.tsx'

interface SavedModelDownloadsProps {
  id: number
  revision: number
  meshFileId: number
  onShowVersions: () => void
}

/** Download buttons for the 3D model in the last saved version of the prototype. */
export function SavedModelDownloads({
  id,
  revision,
  meshFileId,
  onShowVersions,
}: SavedModelDownloadsProps) {
  const version = useLoad(['model downloads', id, revision], (signal) =>
    loadPrototypeVersion(id, revision, signal),
  )
  // Stays empty until the record has loaded, so neither the buttons nor the "no longer available"
  // text appear too early. If the record has no file list, `meshFileId` supplies a single STL
  // download.
  const files = version.data && getVersionModelFiles(version.data.files, meshFileId)
  return (
    <section aria-label="Saved model" className="qv-print-saved">
      <Toolbar>
        <strong>Saved model · version {revision}</strong>
        {version.loading && <span role="status">Loading downloads…</span>}
        {files && <ModelFileDownloads files={files} />}
        {files?.length === 0 && <span>The saved files are no longer available.</span>}
        <Button size="small" tone="quiet" onClick={onShowVersions}>
          Files &amp; versions
        </Button>
        <HintText>
          Downloads use the saved model. To download a new scale, save and export it in Printer
          preferences.
        </HintText>
      </Toolbar>
      {version.error && (
        <Notice
          tone="error"
          retryLabel="Retry downloads"
          retrying={version.refreshing}
          onRetry={() => void version.reload()}
        >
          Could not load saved downloads.
        </Notice>
      )}
    </section>
  )
}
