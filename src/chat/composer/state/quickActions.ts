import { alertUser } from '../../../kit/page/browserDialogs.ts'
import { ONE_DOCUMENT } from './attachments.ts'
import type { QuickAction } from '../../engine/contract.ts'
import type { ComposerCore } from './core.ts'
import { prefillText } from './text.ts'

const REVIEW_PROMPT =
  'Review this document and flag any risks against my company standards and applicable industry playbooks.'

/**
 * Selects how the next message is processed, for example as a document review. A review accepts
 * only one document, so it can't be selected while several files are attached.
 */
export function selectQuickAction(core: ComposerCore, mode: QuickAction, prefill = ''): void {
  if (mode === 'review_document' && core.getState().files.length > 1)
    return alertUser(
      `${ONE_DOCUMENT} Remove the extra attachments first, or use Routines for a structured multi-document comparison.`,
    )
  core.setState({ mode, caret: {} })
  prefillText(core, prefill)
}

/**
 * Selects a document review as the action for the next message, and fills in a prompt. Returns
 * whether the user still has to attach the document.
 */
export function selectDocumentReviewAction(core: ComposerCore): boolean {
  selectQuickAction(core, 'review_document', REVIEW_PROMPT)
  return core.getState().files.length === 0
}

/**
 * Runs an action requested by another part of the app. Returns whether the user has to choose a
 * file.
 */
export function startFileAction(core: ComposerCore, action: string | undefined): boolean {
  switch (action) {
    case 'full_review':
      if (core.getState().files.length > 0) {
        alertUser(`${ONE_DOCUMENT} Remove the existing attachment first.`)
        return false
      }
      return selectDocumentReviewAction(core)
    case 'attach':
    case 'upload':
      core.setState({ mode: null })
      if (action === 'attach') prefillText(core, 'Help me review and understand this file: ')
      return true
    default:
      return false
  }
}
