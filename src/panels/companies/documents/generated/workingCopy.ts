import { createStore, type StoreApi } from 'zustand/vanilla'
import { getRecipientFromBlocks } from '../blocks/blocks.ts'
import type { OpenDocument } from '../records.ts'
import { createDocumentEdits } from './createDocumentEdits.ts'
import { createNewBlockIds } from './createNewBlockIds.ts'
import { getDocumentRecipient } from './documentRecipient.ts'
import { mergeDocumentVersions } from './mergeDocumentVersions.ts'
import { replaceBlockKeysUsedByColleagues } from './replaceBlockKeysUsedByColleagues.ts'

export interface CopyState {
  document: OpenDocument
  /** Whether the document has unsaved changes. */
  unsaved: boolean
  /**
   * Names of the fields in which the user is typing. Their text becomes part of the document on
   * blur.
   */
  typing: ReadonlySet<string>
}

export type WorkingCopy = ReturnType<typeof createDocumentWorkingCopy>

export const isDocumentLocked = ({ status }: Pick<OpenDocument, 'status'>): boolean =>
  status === 'sent' || status === 'signed'

export const hasUnsavedDocumentChanges = ({ unsaved, typing }: CopyState): boolean =>
  unsaved || typing.size > 0

/**
 * Holds the version of a document that the user is editing. Nothing is sent until they save it. For
 * example, a document has the number 1 and the name "Roof":
 *
 * 1. The user changes the number to 2. In the meantime, a colleague has changed the name to "Gutter".
 * 2. The user saves. The editor loads the latest version (1, "Gutter"), `mergeInto` adds the user's
 *    change to it, and the editor sends the result (2, "Gutter").
 * 3. `markSaved` replaces the edited document with the response. But if the user has changed the
 *    number to 3 during the save, they continue with (3, "Roof") until the next save merges it.
 */
export function createDocumentWorkingCopy(initialDocument: OpenDocument) {
  const store: StoreApi<CopyState> = createStore(() => ({
    document: initialDocument,
    unsaved: false,
    typing: new Set<string>(),
  }))
  /** The version with which the edited document is compared to find the user's changes. */
  let baseDocument = initialDocument
  /** The edited document as it was when the user saved it last, even if that save has failed. */
  let submittedDocument = initialDocument
  const newBlockIds = createNewBlockIds(initialDocument.id, initialDocument.editor.blocks)

  const changeDocumentIfUnlocked = (change: (document: OpenDocument) => OpenDocument) => {
    const { document } = store.getState()
    if (isDocumentLocked(document)) return
    const changed = change(document)
    if (changed !== document) store.setState({ document: changed, unsaved: true })
  }

  /**
   * Prepares a save: merges the user's changes into the latest saved version, and returns the
   * result.
   */
  function mergeInto(latest: OpenDocument): OpenDocument {
    const previouslySubmittedDocument = submittedDocument
    changeDocumentIfUnlocked((document) =>
      replaceBlockKeysUsedByColleagues(document, {
        latest,
        previouslySubmittedDocument,
        newBlockIds,
      }),
    )
    submittedDocument = store.getState().document
    return mergeDocumentVersions(baseDocument, submittedDocument, latest)
  }

  /** Call this with the service's response after a save. */
  function markSaved(storedDocument: OpenDocument) {
    if (isUnchangedSince(submittedDocument)) replaceDocument(storedDocument)
    // The user has made more changes since, and these are based on the submitted document. The
    // stored one also contains changes by colleagues, which the next save would undo.
    else baseDocument = submittedDocument
  }

  function isUnchangedSince(earlierDocument: OpenDocument): boolean {
    const { document, typing } = store.getState()
    return document === earlierDocument && typing.size === 0
  }

  function replaceDocument(latest: OpenDocument) {
    baseDocument = latest
    submittedDocument = latest
    newBlockIds.markKeysAsUsed(latest.editor.blocks)
    store.setState({ document: latest, unsaved: false })
  }

  return {
    store,
    mergeInto,
    markSaved,
    /** Displays the `latest` version after a reload, unless the user has changed the document since. */
    replaceUnlessChanged(documentBeforeReload: OpenDocument, latest: OpenDocument) {
      if (isUnchangedSince(documentBeforeReload)) replaceDocument(latest)
    },
    setTyping(fieldName: string, isTyping: boolean) {
      const { typing } = store.getState()
      if (typing.has(fieldName) === isTyping) return
      const next = new Set(typing)
      if (isTyping) next.add(fieldName)
      else next.delete(fieldName)
      store.setState({ typing: next })
    },
    ...createDocumentEdits(changeDocumentIfUnlocked, newBlockIds),
  }
}

/** Returns the request body for saving a document. */
export function getDocumentRequestBody(document: OpenDocument): object {
  const { name, doc_number, status, editor } = document
  const { name: recipient, email } = getRecipientFromBlocks(
    editor.blocks,
    getDocumentRecipient(document),
  )
  return {
    name: name.trim(),
    doc_number: doc_number.trim() || null,
    recipient_name: recipient || null,
    recipient_email: email || null,
    status,
    editor,
  }
}
