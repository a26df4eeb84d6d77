import { createStore } from 'zustand/vanilla'
import { emitResourceChanged } from '../../../kit/context/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { createUuid } from '../../../lib/ids.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { id as readId, list, optional, type Read, object, text } from '../../../lib/read.ts'
import { createRetryIdStore, getRequestIdHeader } from '../../../lib/retryIds.ts'
import { shortenText } from '../../../lib/text.ts'
import { path } from '../../../lib/urls.ts'

/** A saved version of a page. Each version is a stored file of its own. */
const readVersion = object({ id: readId, title: text, name: text, created_at: text })

export type PreviewVersion = Read<typeof readVersion>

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

/** Title under which a page is saved, and the conversation that the page belongs to. */
export interface PageOrigin {
  title: string
  threadId?: number | null | undefined
}

const requestVersions = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: 'Saved versions could not be loaded.',
})
const download = createHttpClient({
  errorMessageSources: [],
  fallbackMessage: 'That saved preview is no longer available.',
})
const saveFile = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'The preview was not saved. Please try again.',
  isSuccess: ({ success, file_id }) => success === true && readId(file_id),
})
const saveMockup = createHttpClient({
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not save to Web & App Mockups.',
})

export type PreviewedPage = ReturnType<typeof createPreviewedPageStore>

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

  async function fetchPageVersions(fileId: number): Promise<PreviewVersion[]> {
    const url = path`/api/files/${fileId}/preview-revisions`
    const { versions } = await requestVersions(url, {
      read: object({ versions: optional(list(readVersion)) }),
    })
    if (!versions) throw new Error('Saved versions could not be loaded.')
    return versions
  }

  async function openPageVersion({ id }: PreviewVersion, isStillValid = () => true) {
    openedVersionCount++
    const setStateIfDisplayed = createSetterForDisplayedVersion()
    setStateIfDisplayed({ busy: true, error: '' })
    try {
      const html = await download(path`/api/files/${id}/download`, { read: 'text' })
      if (!isStillValid()) return
      retryIds.release('save')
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
  async function savePageToFiles({ title, threadId }: PageOrigin): Promise<number | null> {
    const { busy, html, fileId } = getState()
    if (busy) return null
    const setStateIfDisplayed = createSetterForDisplayedVersion()
    setStateIfDisplayed({ busy: true, error: '' })
    try {
      const { file_id } = await saveFile('/api/files/save-content', {
        read: object({ file_id: readId }),
        method: 'POST',
        headers: getRequestIdHeader(`preview-save-${retryIds.getId('save', [fileId, html])}`),
        json: {
          content: html,
          language: 'html',
          title: shortenText(title, 100),
          thread_id: threadId || undefined,
        },
      })
      emitResourceChanged(['files'], { type: 'panel_refresh', panel: 'files' })
      const notice = 'Saved to Files. You can ask me to revise it in chat.'
      return setStateIfDisplayed({ fileId: file_id, notice }) ? file_id : null
    } catch (failure) {
      setStateIfDisplayed({ error: getErrorMessage(failure) })
      return null
    } finally {
      setStateIfDisplayed({ busy: false })
    }
  }

  async function saveToMockups(origin: PageOrigin) {
    if (isSavingToMockups || getState().busy) return
    isSavingToMockups = true
    const setStateIfDisplayed = createSetterForDisplayedVersion()
    setStateIfDisplayed({ error: '' })
    try {
      const fileId = getState().fileId ?? (await savePageToFiles(origin))
      if (!fileId) return
      setStateIfDisplayed({ busy: true })
      await saveMockup('/api/creatives/interactive', {
        method: 'POST',
        json: {
          client_request_id: retryIds.getId('mockups', fileId),
          document: { title: shortenText(origin.title, 120) },
          thread_id: origin.threadId || undefined,
          prototype_request: { action: 'import', file_id: fileId },
        },
      })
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

  return {
    getState,
    subscribe: store.subscribe,
    open: openPageVersion,
    save: savePageToFiles,
    saveToMockups,
    restart: () => setState({ token: createUuid() }),
    showError: (changes: Pick<Partial<PageState>, 'error'>) => setState(changes),

    async loadVersions() {
      const { fileId } = getState()
      if (!fileId) return
      const isFileStillOpen = () => getState().fileId === fileId
      try {
        const versions = await fetchPageVersions(fileId)
        if (isFileStillOpen()) setState({ versions })
      } catch {
        const error = 'Version history is unavailable; this preview is still open.'
        if (isFileStillOpen()) setState({ error })
      }
    },

    /**
     * Called when stored files have changed. If the user was viewing the newest version, opens the
     * one that has replaced it.
     */
    async refreshVersions(isStillValid: () => boolean): Promise<boolean> {
      const { fileId } = getState()
      if (!fileId) return true
      const versions = await fetchPageVersions(fileId)
      const previousState = getState()
      if (previousState.fileId !== fileId || !isStillValid()) return false
      setState({ versions })
      const wasNewestVersionOpen = (previousState.versions[0]?.id ?? fileId) === fileId
      const [newest] = versions
      if (wasNewestVersionOpen && newest && newest.id !== fileId)
        await openPageVersion(newest, isStillValid)
      return true
    },
  }
}
