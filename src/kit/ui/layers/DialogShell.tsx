import {
  useEffectEvent,
  useLayoutEffect,
  useRef,
  type ComponentProps,
  type MouseEvent,
} from 'react'
import { PanelHeadingContext } from '../header/panelHeading.ts'
import { createRecordControlFinder } from '../../page/findRecordControl.ts'
import { useIsPhone } from '../../page/viewport.ts'
import { PortalOutsideForms } from './PortalOutsideForms.tsx'
import { focusFirstControl, keepTabFocusInDialog } from '../../page/focus.ts'
import { goBackOneLevel } from '../../page/goBackOneLevel.ts'
import { getPageLayerStack } from '../../page/layers.ts'
import '../appear.css'

type OwnHandlers = 'onKeyDown' | 'onPointerDown' | 'onClick' | 'onSubmit' | 'onCancel' | 'onClose'

export interface DialogShellProps extends Omit<
  ComponentProps<'dialog'>,
  'open' | 'ref' | 'title' | OwnHandlers
> {
  onClose: () => void
  /** Whether the user can close the dialog at the moment. */
  closable?: boolean
  backdropCloses?: boolean
}

/**
 * A modal dialog without a header or other content of its own. It is open as long as it is mounted.
 * If it is used inside a form, it is rendered outside of that form, so that it can contain its own
 * form.
 */
export const DialogShell = (props: DialogShellProps) => (
  <PortalOutsideForms>
    <PanelHeadingContext value={undefined}>
      <DialogElement {...props} />
    </PanelHeadingContext>
  </PortalOutsideForms>
)

function DialogElement({
  onClose,
  closable = true,
  backdropCloses = true,
  ...rest
}: DialogShellProps) {
  const element = useRef<HTMLDialogElement>(null)
  const hasPressedBackdrop = useRef(false)
  const phone = useIsPhone()
  const handleEscape = useEffectEvent(() => {
    if (closable) onClose()
  })
  const showDialogAndFocusFirstControl = (dialog: HTMLDialogElement) => {
    // Make the dialog inert while it opens. Otherwise, Safari would focus the first button, and
    // would later scroll to the focused element.
    dialog.inert = true
    dialog.showModal()
    dialog.inert = false
    // On phones, don't focus a field, because that would open the keyboard, which covers half of
    // the screen.
    focusFirstControl(dialog, !phone)
  }
  const openLatestDialog = useEffectEvent(showDialogAndFocusFirstControl)

  useLayoutEffect(() => {
    const dialog = element.current
    if (!dialog) return undefined
    const opener = document.activeElement ?? document.body
    const findInRecord = createRecordControlFinder(opener)
    openLatestDialog(dialog)
    const removeLayer = getPageLayerStack().add({
      element: dialog,
      isModal: true,
      onEscape: () => handleEscape(),
    })
    return () => {
      removeLayer()
      // `close` also restores the focus to the control that has opened the dialog. If that was
      // removed, focus the same control of the re-rendered record.
      dialog.close()
      if (!opener.isConnected) findInRecord()?.focus({ preventScroll: true })
    }
  }, [])

  const props: ComponentProps<'dialog'> = {
    ...rest,
    onKeyDown(event) {
      keepTabFocusInDialog(event)
    },
    // The dialog may have been opened from a form, which must not receive the submit event of the
    // form in the dialog.
    onSubmit: (event) => event.stopPropagation(),
    onPointerDown(event) {
      hasPressedBackdrop.current = isClickOnBackdrop(event)
    },
    onClick(event) {
      if (backdropCloses && closable && hasPressedBackdrop.current && isClickOnBackdrop(event))
        onClose()
    },
    // The phone's back gesture fires `cancel` on the dialog. Ignore the `cancel` events of file
    // inputs inside the dialog.
    onCancel(event) {
      if (event.target !== event.currentTarget) return
      event.preventDefault()
      goBackOneLevel()
    },
    // The browser can force the dialog to close. Reopen it and handle this like the back gesture,
    // which doesn't close every dialog.
    onClose(event) {
      const dialog = event.currentTarget
      if (event.target !== dialog || dialog.open || !dialog.isConnected) return
      showDialogAndFocusFirstControl(dialog)
      goBackOneLevel()
    },
  }
  return <dialog {...props} ref={element} />
}

/**
 * Whether a click is on the backdrop. Its target is then the dialog element, but clicks on the
 * dialog's padding have the same target, so check the position.
 */
function isClickOnBackdrop({ target, currentTarget, clientX, clientY }: MouseEvent): boolean {
  if (target !== currentTarget) return false
  const { left, right, top, bottom } = currentTarget.getBoundingClientRect()
  return clientX < left || clientX > right || clientY < top || clientY > bottom
}
