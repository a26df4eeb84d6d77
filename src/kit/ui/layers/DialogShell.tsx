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
  /** False while it must stay, whatever the user presses. */
  closable?: boolean
  backdropCloses?: boolean
}

/** A dialog without furniture: modal for as long as it is mounted, and outside of any form. */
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
    // Safari would give the focus to the first button, and then scroll to what has it by that time.
    dialog.inert = true
    dialog.showModal()
    dialog.inert = false
    // A focused field would bring up the keyboard over half of a phone.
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
      // This also gives the focus back to where it was, unless its record has other buttons by now.
      dialog.close()
      if (!opener.isConnected) sameInRecord()?.focus({ preventScroll: true })
    }
  }, [])

  const props: ComponentProps<'dialog'> = {
    ...rest,
    onKeyDown(event) {
      keepTabInside(event)
    },
    // What has opened the dialog may stand in a form, which has nothing to do with the one in it.
    onSubmit: (event) => event.stopPropagation(),
    onPointerDown(event) {
      pressedBeside.current = isBeside(event)
    },
    onClick(event) {
      if (backdropCloses && closable && pressedBeside.current && isBeside(event)) onClose()
    },
    // The phone's back gesture. File fields send an event of the same name.
    onCancel(event) {
      if (event.target !== event.currentTarget) return
      event.preventDefault()
      goBack()
    },
    // Closed by the browser, which it may insist on. Open again first: it may have to stay.
    onClose(event) {
      const dialog = event.currentTarget
      if (event.target !== dialog || dialog.open || !dialog.isConnected) return
      open(dialog)
      goBack()
    },
  }
  return <dialog {...props} ref={element} />
}

/** The backdrop belongs to the dialog element; so does a little of its own box. */
function isBeside({ target, currentTarget, clientX, clientY }: MouseEvent): boolean {
  if (target !== currentTarget) return false
  const { left, right, top, bottom } = currentTarget.getBoundingClientRect()
  return clientX < left || clientX > right || clientY < top || clientY > bottom
}
