/*
 * Lists recently used files and attaches the chosen one to the message. The hook starts from the
 * cache that `ComposerAddMenu` holds and sends a request only if that cache is empty. Its result
 * then goes both to the cache and to the page's own state.
 */
import { useEffect, useState } from 'react'
import { UiIcon } from '../../../kit/icons/index.ts'
import { AuthImage, Button } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { path } from '../../../lib/urls.ts'
import { useComposerStore } from '../useComposer.ts'
import { AddMenuItem } from './AddMenuItem.tsx'
import type { AddMenuPageProps } from './AddMenuPages.tsx'
import {
  formatRecentFileMeta,
  hasThumbnail,
  loadRecentFiles,
  recentFileTitle,
  type RecentFile,
} from './recentFiles.ts'

export function RecentFilesMenuPage({
  createCloseMenuAndRunHandler,
  onShow,
  recentFilesCache,
}: AddMenuPageProps) {
  const composer = useComposerStore()
  // `files` is null until a list has loaded, while an empty array means that the user has no
  // files. The loading note therefore needs both `files` and `error` to be unset.
  const { files, error, retry } = useRecentFiles(recentFilesCache)
  return (
    <>
      <AddMenuItem icon="back" label="Back" onClick={() => onShow('root')} />
      <p className="qv-menu-heading">Recent Files</p>
      {error && (
        <p className="qv-add-note" role="alert">
          {error}{' '}
          <Button size="small" tone="quiet" onClick={retry}>
            Retry
          </Button>
        </p>
      )}
      {!files && !error && <output className="qv-add-note">Loading…</output>}
      {files?.length === 0 && (
        <p className="qv-add-note">No files yet. Upload one to see it here.</p>
      )}
      {files?.map((file) => (
        <AddMenuItem
          key={file.id}
          icon={<Thumbnail file={file} />}
          label={recentFileTitle(file)}
          hint={formatRecentFileMeta(file)}
          onClick={createCloseMenuAndRunHandler(() =>
            composer.attachStoredFile(file.id, recentFileTitle(file)),
          )}
        />
      ))}
    </>
  )
}

/**
 * A PNG gets a preview, while a PDF or Photoshop file gets the icon. The `alt` is empty because
 * the entry's label already gives the title.
 */
const Thumbnail = ({ file }: { file: RecentFile }) => (
  <span className="qv-add-thumbnail">
    {hasThumbnail(file) ? (
      <AuthImage fileId={file.id} src={path`/api/files/${file.id}/preview`} loading="lazy" alt="" />
    ) : (
      <UiIcon name="file" />
    )}
  </span>
)

/**
 * Loads the user's recent files. They are cached until any data changes. An empty list isn't
 * cached.
 */
function useRecentFiles({ recentFiles, setRecentFiles }: AddMenuPageProps['recentFilesCache']) {
  // Read only on the first render, so a cache that is cleared while the page is open doesn't empty
  // the visible list.
  const [files, setFiles] = useState(recentFiles.length > 0 ? recentFiles : null)
  const [error, setError] = useState('')
  // Serves only to run the effect again. After a failure `files` is still null, so no other
  // dependency would change.
  const [attempt, setAttempt] = useState(1)
  useEffect(() => {
    if (files) return undefined
    let isCurrent = true
    loadRecentFiles().then(
      (found) => {
        // Fills the cache even if the page has closed meanwhile, because that state belongs to the
        // parent. The next opening then needs no request.
        setRecentFiles(found)
        if (isCurrent) setFiles(found)
      },
      (failure) => {
        if (isCurrent) setError(getErrorMessage(failure) || 'Could not load recent files')
      },
    )
    return () => {
      isCurrent = false
    }
  }, [files, setRecentFiles, attempt])
  const retryLoadingRecentFiles = () => {
    // Without an error the page shows the loading note again, and raising `attempt`, for example
    // from 1 to 2, starts the new request.
    setError('')
    setAttempt(attempt + 1)
  }
  return { files, error, retry: retryLoadingRecentFiles }
}
