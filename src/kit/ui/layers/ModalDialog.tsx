import { useId, useState, type ReactNode, type SyntheticEvent } from 'react'
import { useUnsavedInputTracker } from '../../context/useUnsavedInputTracker.ts'
import { UnsavedInputContext } from '../../context/unsavedInputContext.ts'
import type { Form } from '../../data/form.ts'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import { IconButton } from '../controls/IconButton.tsx'
import { joinClassNames } from '../joinClassNames.ts'
import { Toasts } from '../lists/Toasts.tsx'
import { usePhoneStylingAttribute } from '../../page/viewport.ts'
import { DialogShell, type DialogShellProps } from './DialogShell.tsx'
import { useDialogClosing } from './useDialogClosing.ts'
import './dialog.css'

interface ModalDialogProps extends Omit<DialogShellProps, 'closable'> {
  title: ReactNode
  /** Displayed before the title. */
  icon?: IconChoice
  /** Displayed below the title, for example a `HeaderNote`. */
  note?: ReactNode
  /** Buttons before the close button. */
  actions?: ReactNode
  size?: 'small' | 'medium' | 'large' | 'full'
  /**
   * The form in the dialog. While it has unsaved changes, Escape and clicks on the backdrop don't
   * close the dialog, and "×" asks before discarding them. Only needed for forms that are created
   * outside of the dialog.
   */
  form?: Pick<Form<object>, 'dirty' | 'discard' | 'confirmDiscard'>
  /**
   * Whether an action is running. The dialog then stays open until it has ended, but after a while,
   * the user can leave without waiting for the response.
   */
  busy?: boolean
  closeLabel?: string
  /**
   * What closes the dialog, apart from the buttons in its content:
   *
   *                     Escape, backdrop    "×"
   *     `anything`      yes                 yes
   *     `buttons`       no                  yes    protects important input
   *     `ownButtons`    no                  no     the user has to answer a question
   */
  closesBy?: 'anything' | 'buttons' | 'ownButtons' | undefined
  /**
   * Called when the user presses Escape, instead of closing the dialog. Also called while the
   * dialog can't be closed.
   */
  onEscape?: (() => void) | undefined
  /**
   * Whether a click on the backdrop closes the dialog. By default, it does until the user has typed
   * or selected something. Set it to true if changes are saved immediately.
   */
  backdropCloses?: boolean
  /** The group of tools that the dialog belongs to, if these fill the screen of a phone. */
  toolGroup?: string
}

/**
 * A dialog with a title and a close button. It is open as long as it is mounted:
 * `{editing && <ModalDialog title="Edit task" onClose={…}>…</ModalDialog>}`.
 */
export function ModalDialog({
  title,
  icon,
  note,
  actions,
  size = 'medium',
  busy = false,
  closeLabel = 'Close',
  form,
  closesBy = form?.dirty ? 'buttons' : 'anything',
  onEscape,
  backdropCloses,
  toolGroup,
  className,
  children,
  ...rest
}: ModalDialogProps) {
  const heading = useId()
  const inputTracker = useUnsavedInputTracker()
  const { isBlocked, handleClose, leaveWithoutWaiting } = useDialogClosing({
    form,
    inputTracker,
    isSaving: busy,
    onClose: rest.onClose,
  })
  const [hasInput, inputHandlers] = useHasInput()

  const canUseCloseButton = closesBy !== 'ownButtons' && !isBlocked
  // `DialogShell` only calls `onClose` for Escape and for clicks on the backdrop.
  const escapeAndBackdropProps = onEscape
    ? { closable: true, backdropCloses: false, onClose: onEscape }
    : {
        closable: canUseCloseButton && closesBy === 'anything',
        backdropCloses: backdropCloses ?? !hasInput,
        onClose: handleClose,
      }
  // The browser's Back button acts like Escape. If Escape does nothing, it acts like a click on "×"
  // instead, which asks before discarding input.
  const isCloseButtonForGoingBack = closesBy === 'buttons' && !onEscape
  return (
    <DialogShell
      aria-labelledby={heading}
      {...usePhoneStylingAttribute(toolGroup)}
      {...rest}
      {...escapeAndBackdropProps}
      className={joinClassNames('qv-dialog qv-shape-container', className)}
      data-size={size}
      data-family={toolGroup}
    >
      <div className="qv-dialog-header" data-qv-panel-header="" data-qv-panel-controls="">
        <div>
          <h2 id={heading}>
            {icon && renderIcon(icon)}
            {title}
          </h2>
          {note}
        </div>
        {actions}
        <IconButton
          icon="close"
          label={closeLabel}
          title="Close"
          disabled={!canUseCloseButton}
          onClick={handleClose}
          data-qv-panel-control="close"
          data-qv-way-back={isCloseButtonForGoingBack ? '' : undefined}
          data-qv-header-action=""
          data-qv-shape-preserve=""
        />
      </div>
      <div className="qv-dialog-body" {...inputHandlers}>
        <UnsavedInputContext value={inputTracker}>{children}</UnsavedInputContext>
      </div>
      <Toasts onLeaveNow={leaveWithoutWaiting} />
    </DialogShell>
  )
}

/**
 * Returns whether the user has typed or selected something in the dialog, and the event handlers that
 * detect this.
 */
function useHasInput() {
  const [hasInput, setHasInput] = useState(false)
  const detectInput = ({ target, currentTarget }: SyntheticEvent) => {
    // React also passes on events from dialogs that were opened from this one.
    const isInThisDialog = target instanceof Element && currentTarget.contains(target)
    // The text of a search field is easy to type again.
    if (isInThisDialog && !target.matches('[type="search"]')) setHasInput(true)
  }
  return [hasInput, { onChange: detectInput, onDrop: detectInput }] as const
}

/** The buttons at the end of a dialog, inside its form if it has one. They stay in view. */
export const DialogFooter = ({ children }: { children: ReactNode }) => (
  <footer className="qv-dialog-footer">{children}</footer>
)
