import { canHaveFocus } from '../page/focus.ts'
import { usePanelFeedback } from './panelFeedback.ts'
import { useToast } from './useToast.ts'

/**
 * Announces that a form was saved and has closed, because screen readers don't do so themselves:
 *
 *     const prepareAnnouncement = useFormClosedAnnouncement(getForm)
 *     // When the save starts:
 *     const announceFormClosed = prepareAnnouncement()
 *     // After the save, which usually closes the form:
 *     announceFormClosed()
 *
 * Nothing is announced if the form is still open.
 */
export function useFormClosedAnnouncement(getForm: () => HTMLElement | null) {
  const { toasts } = usePanelFeedback()
  const announce = useToast('screen-reader')
  return function prepareAnnouncement() {
    const toastCountBefore = toasts.count()
    return function announceFormClosed() {
      const form = getForm()
      setTimeout(() => {
        // Another toast that was shown since the start of the save already announces the result.
        const hasNewToast = toasts.count() !== toastCountBefore
        const isFormOpen = form !== null && canHaveFocus(form)
        if (!hasNewToast && !isFormOpen) announce('Done.')
      }, ANNOUNCE_AFTER_MS)
    }
  }
}

/**
 * Delay before a screen reader announces the end of a save. By then, the form has closed and the
 * focus has moved. Screen readers announce the new focus first.
 */
const ANNOUNCE_AFTER_MS = 400
