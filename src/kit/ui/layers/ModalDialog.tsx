import { useEffect, useId, useState, type ReactNode, type SyntheticEvent } from 'react'
import { CAN_LEAVE_AFTER_MS } from '../../context/pendingLeave.ts'
import { useUnsavedInputTracker } from '../../context/useUnsavedInputTracker.ts'
import { UnsavedInputContext } from '../../context/unsavedInputContext.ts'
import type { Form } from '../../data/useForm.ts'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import { IconButton } from '../controls/IconButton.tsx'
import { classes } from '../classes.ts'
import { Toasts } from '../lists/Toasts.tsx'
import { usePhoneMark } from '../../page/viewport.ts'
import { DialogShell, type DialogShellProps } from './DialogShell.tsx'
import './dialog.css'

interface ModalDialogProps extends Omit<DialogShellProps, 'closable'> {
  title: ReactNode
  /** Before the title. */
  icon?: IconChoice
  /** Below the title, for example a `HeaderNote`. */
  note?: ReactNode
  /** Buttons before the one that closes it. */
  actions?: ReactNode
  size?: 'small' | 'medium' | 'large' | 'full'
  /**
   * What is typed there. Once there is something, only buttons close the dialog, and "×" asks first.
   * Forms that are made within the dialog are known without it.
   */
  form?: Pick<Form<object>, 'dirty' | 'discard' | 'confirmDiscard'>
  /**
   * Its work is running: the dialog stays until that has ended. After a while one may go without the
   * answer.
   */
  busy?: boolean
  /** It asks what only its own buttons answer. */
  mustAnswer?: boolean
  closeLabel?: string
  /** What was typed there is too dear for a slip: Escape and a press beside it do nothing. */
  closesBy?: 'anything' | 'buttons' | undefined
  /** What Escape does in place of closing it, also while it has to stay. */
  onEscape?: (() => void) | undefined
  /**
   * Whether a press beside it closes it. It does until something is typed, ticked or chosen there; say
   * so where that is saved at once.
   */
  backdropCloses?: boolean
  /** The family of tools that it belongs to, where these fill the screen of a phone. */
  family?: string
}

/**
 * A dialog with a title and a close button, open for as long as it is mounted:
 * `{editing && <ModalDialog title="Edit task" onClose={…}>…</ModalDialog>}`.
 */
export function ModalDialog({
  title,
  icon,
  note,
  actions,
  size = 'medium',
  busy = false,
  mustAnswer = false,
  closeLabel = 'Close',
  form,
  closesBy = form?.dirty ? 'buttons' : 'anything',
  onEscape,
  backdropCloses,
  family,
  className,
  children,
  ...rest
}: ModalDialogProps) {
  const heading = useId()
  const [patience, setPatience] = usePatience(busy)
  const closable = !mustAnswer && patience !== 'waits'
  const typed = useUnsavedInputTracker()
  const [isInUse, setInUse] = useState(false)
  // What opens over it tells it too, though it stands elsewhere. A search is soon typed again.
  const noteUse = ({ target, currentTarget }: SyntheticEvent) => {
    if (!(target instanceof Element) || !currentTarget.contains(target)) return
    if (!target.matches('[type="search"]')) setInUse(true)
  }
  function leave() {
    const close = () => {
      form?.discard()
      rest.onClose()
    }
    if (form?.dirty && !typed.isDirty()) form.confirmDiscard(close, DISCARD)
    else typed.confirmLeave(close, DISCARD)
  }
  const tryToLeave = patience === 'free' ? leave : () => setPatience('is asked')
  function goNow() {
    leave()
    // What is being saved would hold it back once more.
    typed.pendingLeave.leaveNow()
  }
  return (
    <DialogShell
      aria-labelledby={heading}
      {...usePhoneMark(family)}
      {...rest}
      closable={onEscape !== undefined || (closable && closesBy === 'anything')}
      backdropCloses={!onEscape && (backdropCloses ?? !isInUse)}
      onClose={onEscape ?? tryToLeave}
      className={classes('qv-dialog qv-shape-container', className)}
      data-size={size}
      data-family={family}
    >
      <div className="qv-dialog-header" data-qv-panel-header="" data-qv-panel-controls="">
        <div>
          <h2 id={heading}>
            {icon && drawIcon(icon)}
            {title}
          </h2>
          {note}
        </div>
        {actions}
        <IconButton
          icon="close"
          label={closeLabel}
          title="Close"
          disabled={!closable}
          onClick={tryToLeave}
          data-qv-panel-control="close"
          // The browser's Back asks as well, where Escape does nothing.
          data-qv-way-back={closesBy === 'buttons' && !onEscape ? '' : undefined}
          data-qv-header-action=""
          data-qv-shape-preserve=""
        />
      </div>
      <div className="qv-dialog-body" onChange={noteUse} onDrop={noteUse}>
        <UnsavedInputContext value={typed}>{children}</UnsavedInputContext>
      </div>
      <Toasts onGoNow={patience === 'is asked' ? goNow : undefined} />
    </DialogShell>
  )
}

/** How a user gets out of a dialog: work that hangs would else lock the whole app. */
type Patience = 'free' | 'waits' | 'may go' | 'is asked'

function usePatience(busy: boolean) {
  const [patience, setPatience] = useState<Patience>('waits')
  useEffect(() => {
    if (!busy) return undefined
    const timer = setTimeout(() => setPatience('may go'), CAN_LEAVE_AFTER_MS)
    return () => {
      clearTimeout(timer)
      setPatience('waits')
    }
  }, [busy])
  return [busy ? patience : 'free', setPatience] as const
}

const DISCARD = 'Discard unsaved changes?'

/** The buttons at the end of a dialog, within its form if it has one; they stay in view. */
export const DialogFooter = ({ children }: { children: ReactNode }) => (
  <footer className="qv-dialog-footer">{children}</footer>
)
