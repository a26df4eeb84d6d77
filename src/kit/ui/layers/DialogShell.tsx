import {
  useEffectEvent,
  useLayoutEffect,
  useRef,
  type ComponentProps,
  type MouseEvent,
} from 'react'
import { PanelHeadingContext } from '../header/panelHeading.ts'
import { trackInRecord } from '../../page/trackInRecord.ts'
import { useIsPhone } from '../../page/viewport.ts'
import { OutsideForms } from './OutsideForms.tsx'
import { focusFirst, keepTabInside } from '../../page/focus.ts'
import { goBack } from '../../page/goBack.ts'
import { pageLayers } from '../../page/layers.ts'
import '../appear.css'

type OwnHandlers = 'onKeyDown' | 'onPointerDown' | 'onClick' | 'onSubmit' | 'onCancel' | 'onClose'

export interface DialogShellProps extends Omit<
  ComponentProps<'dialog'>,
  'open' | 'ref' | 'title' | OwnHandlers
> {
  onClose: () => void
  /** False if the user can't close the dialog at the moment. */
  closable?: boolean
  backdropCloses?: boolean
}

/**
 * A dialog without any content of its own. It is modal as long as it is mounted, and independent of
 * any form around it.
 */
export const DialogShell = (props: DialogShellProps) => (
  <OutsideForms>
    <PanelHeadingContext value={undefined}>
      <OpenDialog {...props} />
    </PanelHeadingContext>
  </OutsideForms>
)

function OpenDialog({
  onClose,
  closable = true,
  backdropCloses = true,
  ...rest
}: DialogShellProps) {
  const element = useRef<HTMLDialogElement>(null)
  const pressedBeside = useRef(false)
  const phone = useIsPhone()
  const ask = useEffectEvent(() => {
    if (closable) onClose()
  })
  const open = (dialog: HTMLDialogElement) => {
    // Safari would focus the first button, and later scroll to whatever has the focus by then.
    dialog.inert = true
    dialog.showModal()
    dialog.inert = false
    // On phones, focusing a field would open the keyboard, which covers half of the screen.
    focusFirst(dialog, !phone)
  }
  const enter = useEffectEvent(open)

  useLayoutEffect(() => {
    const dialog = element.current
    if (!dialog) return undefined
    const opener = document.activeElement ?? document.body
    const sameInRecord = trackInRecord(opener)
    enter(dialog)
    const leave = pageLayers().add({ element: dialog, modal: true, onEscape: () => ask() })
    return () => {
      leave()
      // This also restores the focus, unless the record has other buttons by now.
      dialog.close()
      if (!opener.isConnected) sameInRecord()?.focus({ preventScroll: true })
    }
  }, [])

  const props: ComponentProps<'dialog'> = {
    ...rest,
    onKeyDown(event) {
      keepTabInside(event)
    },
    // The dialog may have been opened from a form, which must not receive the submit event of the
    // form in the dialog.
    onSubmit: (event) => event.stopPropagation(),
    onPointerDown(event) {
      pressedBeside.current = isBeside(event)
    },
    onClick(event) {
      if (backdropCloses && closable && pressedBeside.current && isBeside(event)) onClose()
    },
    // Fired by the phone's back gesture. File inputs fire an event with the same name.
    onCancel(event) {
      if (event.target !== event.currentTarget) return
      event.preventDefault()
      goBack()
    },
    // The browser can force the dialog to close. Reopen it first, because it may have to stay open.
    onClose(event) {
      const dialog = event.currentTarget
      if (event.target !== dialog || dialog.open || !dialog.isConnected) return
      open(dialog)
      goBack()
    },
  }
  return <dialog {...props} ref={element} />
}

/**
 * Clicks on the backdrop have the dialog element as their target, and so do clicks on its padding.
 */
function isBeside({ target, currentTarget, clientX, clientY }: MouseEvent): boolean {
  if (target !== currentTarget) return false
  const { left, right, top, bottom } = currentTarget.getBoundingClientRect()
  return clientX < left || clientX > right || clientY < top || clientY > bottom
}
