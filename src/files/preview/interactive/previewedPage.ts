import { createStore } from 'zustand/vanilla'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createUuid } from '../../../lib/ids.ts'
import { createRetryIdStore } from '../../../lib/retryIds.ts'
import {
  downloadPageHtml,
  loadPageVersions,
  saveFileAsMockup,
  savePageAsFile,
  type PageOrigin,
  type PreviewVersion,
} from './pageRequests.ts'

export interface PageState {
  html: string
  /** Identifies the current run of the page. It changes when the page is restarted or replaced. */
  token: string
  /** ID of the stored file with this page. Null if the page isn't saved. */
  fileId: number | null
  /** Saved versions of the page, the newest first. */
  versions: readonly PreviewVersion[]
  notice: string
  error: string
  busy: boolean
}

export type PreviewedPageStore = ReturnType<typeof createPreviewedPageStore>

/** Creates the state of an HTML page in the interactive preview, including its saved versions. */
export function createPreviewedPageStore(source: string, initialFileId: number | null) {
  const store = createStore<PageState>(() => ({
    html: source,
    token: createUuid(),
    fileId: initialFileId,
    versions: [],
    notice: '',
    error: '',
    busy: false,
  }))
  const { getState, setState } = store
  /**
   * Request IDs that keep the service from creating a second file or mockup when the same version
   * is saved again.
   */
  const retryIds = createRetryIdStore({ neverExpires: true })
  let openedVersionCount = 0
  /**
   * Whether a page is being saved to the mockups. Unlike `busy`, this stays true if another version
   * is opened during the save.
   */
  let isSavingToMockups = false

  /**
   * Sets `busy` during an action on the open version, and shows an error if it fails. Once the user
   * has opened another version, `isVersionStillOpen` returns false, and the action must no longer
   * change the state.
   */
  async function runAction(action: (isVersionStillOpen: () => boolean) => Promise<unknown>) {
    const initialCount = openedVersionCount
    const isVersionStillOpen = () => initialCount === openedVersionCount
    setState({ busy: true, error: '' })
    try {
      await action(isVersionStillOpen)
    } catch (failure) {
      if (isVersionStillOpen()) setState({ error: getErrorMessage(failure) })
    }
    if (isVersionStillOpen()) setState({ busy: false })
  }

  /**
   * Displays a saved version. If a refresh opens it, `isRefreshStillValid` returns whether that
   * refresh still matters when the version has loaded.
   */
  async function openVersion({ id }: PreviewVersion, isRefreshStillValid = () => true) {
    openedVersionCount++
    await runAction(async (isVersionStillOpen) => {
      const html = await downloadPageHtml(id)
      if (isRefreshStillValid() && isVersionStillOpen())
        setState({ html, token: createUuid(), fileId: id, notice: '' })
    })
  }

  /** Saves the page to the user's files. */
  async function saveToFiles(origin: PageOrigin) {
    if (getState().busy) return
    await runAction((isVersionStillOpen) => createFile(origin, isVersionStillOpen))
  }

  /** Saves the page to the mockups in Creatives, and to the user's files if it isn't there yet. */
  async function saveToMockups(origin: PageOrigin) {
    if (isSavingToMockups || getState().busy) return
    isSavingToMockups = true
    await runAction(async (isVersionStillOpen) => {
      const fileId = getState().fileId ?? (await createFile(origin, isVersionStillOpen))
      if (!isVersionStillOpen()) return
      await saveFileAsMockup(fileId, origin, retryIds.getId('mockups', fileId))
      if (isVersionStillOpen())
        setState({
          notice:
            'Saved to Creatives → Web & App Mockups, marked Created in chat. Open it there to review and use this version.',
        })
      emitResourceChanged(['creatives'], { type: 'panel_refresh', panel: 'creatives' })
    })
    isSavingToMockups = false
  }

  /** Creates a file with the displayed page, and returns its id. */
  async function createFile(
    origin: PageOrigin,
    isVersionStillOpen: () => boolean,
  ): Promise<number> {
    const { html, fileId } = getState()
    const requestId = retryIds.getId('save', [fileId, html])
    const newFileId = await savePageAsFile(html, origin, requestId)
    emitResourceChanged(['files'], { type: 'panel_refresh', panel: 'files' })
    if (isVersionStillOpen())
      setState({
        fileId: newFileId,
        notice: 'Saved to Files. You can ask me to revise it in chat.',
      })
    return newFileId
  }

  async function loadVersions() {
    const { fileId } = getState()
    if (!fileId) return
    const isFileStillOpen = () => getState().fileId === fileId
    try {
      const versions = await loadPageVersions(fileId)
      if (isFileStillOpen()) setState({ versions })
    } catch {
      const error = 'Version history is unavailable; this preview is still open.'
      if (isFileStillOpen()) setState({ error })
    }
  }

  /**
   * Called when stored files have changed. If the user was viewing the newest version, opens the
   * one that has replaced it.
   */
  async function refreshVersions(isRefreshStillValid: () => boolean): Promise<boolean> {
    const { fileId } = getState()
    if (!fileId) return true
    const versions = await loadPageVersions(fileId)
    const previousState = getState()
    if (previousState.fileId !== fileId || !isRefreshStillValid()) return false
    setState({ versions })
    const wasNewestVersionOpen = (previousState.versions[0]?.id ?? fileId) === fileId
    const [newest] = versions
    if (wasNewestVersionOpen && newest && newest.id !== fileId)
      await openVersion(newest, isRefreshStillValid)
    return true
  }

  return {
    getState,
    subscribe: store.subscribe,
    open: (version: PreviewVersion) => openVersion(version),
    save: saveToFiles,
    saveToMockups,
    restart: () => setState({ token: createUuid() }),
    showError: (error: string) => setState({ error }),
    loadVersions,
    refreshVersions,
  }
}
