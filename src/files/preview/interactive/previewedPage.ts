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
   * Returns a variant of `setState` for asynchronous actions. It does nothing and returns false
   * once another version of the page is displayed.
   */
  function createSetterForDisplayedVersion() {
    const initialCount = openedVersionCount
    return (changes: Partial<PageState>) => {
      const isStillDisplayed = initialCount === openedVersionCount
      if (isStillDisplayed) setState(changes)
      return isStillDisplayed
    }
  }

  /**
   * Displays a saved version. If a refresh opens it, `isRefreshStillValid` returns whether that
   * refresh still matters when the version has loaded.
   */
  async function openVersion({ id }: PreviewVersion, isRefreshStillValid = () => true) {
    openedVersionCount++
    const setStateIfDisplayed = createSetterForDisplayedVersion()
    setStateIfDisplayed({ busy: true, error: '' })
    try {
      const html = await downloadPageHtml(id)
      if (isRefreshStillValid())
        setStateIfDisplayed({ html, token: createUuid(), fileId: id, notice: '' })
    } catch (failure) {
      setStateIfDisplayed({ error: getErrorMessage(failure) })
    } finally {
      setStateIfDisplayed({ busy: false })
    }
  }

  /**
   * Saves the page to the user's files. Returns the id of the file, or null if saving has failed or
   * another version has been opened in the meantime.
   */
  async function saveToFiles(origin: PageOrigin): Promise<number | null> {
    const { busy, html, fileId } = getState()
    if (busy) return null
    const setStateIfDisplayed = createSetterForDisplayedVersion()
    setStateIfDisplayed({ busy: true, error: '' })
    try {
      const requestId = retryIds.getId('save', [fileId, html])
      const newFileId = await savePageAsFile(html, origin, requestId)
      emitResourceChanged(['files'], { type: 'panel_refresh', panel: 'files' })
      const notice = 'Saved to Files. You can ask me to revise it in chat.'
      return setStateIfDisplayed({ fileId: newFileId, notice }) ? newFileId : null
    } catch (failure) {
      setStateIfDisplayed({ error: getErrorMessage(failure) })
      return null
    } finally {
      setStateIfDisplayed({ busy: false })
    }
  }

  /** Saves the page to the mockups in Creatives, and to the user's files if it isn't there yet. */
  async function saveToMockups(origin: PageOrigin) {
    if (isSavingToMockups || getState().busy) return
    isSavingToMockups = true
    const setStateIfDisplayed = createSetterForDisplayedVersion()
    setStateIfDisplayed({ error: '' })
    try {
      const fileId = getState().fileId ?? (await saveToFiles(origin))
      if (!fileId) return
      // Set this after `saveToFiles`, which resets it when it ends.
      setStateIfDisplayed({ busy: true })
      await saveFileAsMockup(fileId, origin, retryIds.getId('mockups', fileId))
      setStateIfDisplayed({
        notice:
          'Saved to Creatives → Web & App Mockups, marked Created in chat. Open it there to review and use this version.',
      })
      emitResourceChanged(['creatives'], { type: 'panel_refresh', panel: 'creatives' })
    } catch (failure) {
      setStateIfDisplayed({ error: getErrorMessage(failure) })
    } finally {
      isSavingToMockups = false
      setStateIfDisplayed({ busy: false })
    }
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
  async function refreshVersions(isStillValid: () => boolean): Promise<boolean> {
    const { fileId } = getState()
    if (!fileId) return true
    const versions = await loadPageVersions(fileId)
    const previousState = getState()
    if (previousState.fileId !== fileId || !isStillValid()) return false
    setState({ versions })
    const wasNewestVersionOpen = (previousState.versions[0]?.id ?? fileId) === fileId
    const [newest] = versions
    if (wasNewestVersionOpen && newest && newest.id !== fileId)
      await openVersion(newest, isStillValid)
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
