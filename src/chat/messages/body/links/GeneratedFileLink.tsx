import { ScanSearch } from 'lucide-react'
import { useEffect, useState, type ReactNode } from 'react'
import { useActionRunner } from '../../../../kit/data/index.ts'
import { IconButton, NewTabLink } from '../../../../kit/ui/index.ts'
import { isPreviewableFile } from '../../../../lib/fileKind.ts'
import { fetchFileMetadataBatch } from '../../../engine/history/fileMetadata.ts'

interface GeneratedFileLinkProps {
  fileId: number
  href: string
  /** Displays the file in the app. Returns false if that's not possible. */
  onOpen: (fileId: number) => Promise<boolean>
  children: ReactNode
}

/** A file created by the assistant, with a download link and, if possible, a preview in the app. */
export function GeneratedFileLink({ fileId, href, onOpen, children }: GeneratedFileLinkProps) {
  const isPreviewable = useIsFilePreviewable(fileId)
  const { run, busy, error } = useActionRunner()
  const openFileInViewer = () =>
    run('open', async () => {
      if (!(await onOpen(fileId))) throw new Error('No preview available.')
    })
  return (
    <span className="qv-file-link">
      <IconButton
        icon={<ScanSearch />}
        label="Open generated file in viewer"
        title="Open in viewer"
        busy={busy}
        disabled={!isPreviewable}
        // Hide the preview button instead of removing it, so that links below each other stay
        // aligned.
        data-hidden={!isPreviewable || undefined}
        data-qv-row-action=""
        onClick={() => void openFileInViewer()}
      />
      <NewTabLink href={href} download>
        {children}
      </NewTabLink>
      {error && <span role="status">Preview unavailable — Download still works.</span>}
    </span>
  )
}

function useIsFilePreviewable(fileId: number): boolean {
  const [isPreviewable, setPreviewable] = useState(false)
  useEffect(() => {
    let isUnmounted = false
    void fetchFileMetadataBatch([fileId]).then((files) => {
      const file = files.get(fileId)
      if (!isUnmounted) setPreviewable(Boolean(file && isPreviewableFile(file.type, file.name)))
    })
    return () => {
      isUnmounted = true
    }
  }, [fileId])
  return isPreviewable
}
